/*
 * Hands Tab and the loss of focus to the parent, which moves between the fields; the control names
 * itself by its window handle in lParam.
 */
#include "suite/postview/message/header_edit_ctrl.h"

#include "suite/postview/message/header_rows.h"

BEGIN_MESSAGE_MAP(CMailHeaderEditCtrl, CEdit)
ON_WM_GETDLGCODE()
ON_WM_CHAR()
ON_WM_KILLFOCUS()
END_MESSAGE_MAP()

bool CMailHeaderEditCtrl::CanCopy() const {
  int start = 0, end = 0;
  GetSel(start, end);
  return start != end;
}

void CMailHeaderEditCtrl::SelectAll() { SetSel(0, -1); }

// Without this flag a dialog's key handling would keep Tab, and OnChar wouldn't see it.
UINT CMailHeaderEditCtrl::OnGetDlgCode() { return CEdit::OnGetDlgCode() | DLGC_WANTTAB; }

void CMailHeaderEditCtrl::OnChar(UINT character, UINT repeat, UINT flags) {
  if (character != VK_TAB) return CEdit::OnChar(character, repeat, flags);
  GetParent()->SendMessage(WM_HEADER_FIELD_TAB, GetKeyState(VK_SHIFT) < 0 ? 1 : 0, m_hWnd.number());
}

void CMailHeaderEditCtrl::OnKillFocus(CWnd* next) {
  CEdit::OnKillFocus(next);
  // Posted, so that it is handled after the change of focus is over.
  GetParent()->PostMessage(WM_HEADER_FIELD_LEFT, 0, m_hWnd.number());
}
