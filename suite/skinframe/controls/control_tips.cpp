#include "suite/skinframe/controls/control_tips.h"

#include "suite/profilestore/profile.h"

bool skinframe::showsTips() {
  return CProfile(CProfile::GetDefault()).GetBOOL(CProfile::ShowTooltips);
}

int skinframe::controlOfTip(const NMHDR& notice) {
  const auto& request = reinterpret_cast<const TOOLTIPTEXT&>(notice);
  return request.uFlags & TTF_IDISHWND ? GetDlgCtrlID(HWND(notice.idFrom)) : 0;
}

bool skinframe::giveTip(NMHDR& notice, CString& text) {
  if (text.IsEmpty()) return false;
  constexpr int width = 300;
  const CRect margins(1, 1, 1, 1);
  SendMessage(notice.hwndFrom, TTM_SETMAXTIPWIDTH, 0, width);
  SendMessage(notice.hwndFrom, TTM_SETMARGIN, 0, reinterpret_cast<LPARAM>(&margins));
  reinterpret_cast<TOOLTIPTEXT&>(notice).lpszText = text.GetBuffer();
  return true;
}
