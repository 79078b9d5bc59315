#include "suite/dialprefs/numbers/round_button.h"

void CRoundButton::Attach(CWnd& page, int id, CECtrlImg::Image image) {
  Init(&page, static_cast<UINT>(id), nullptr);
  SetImage(image);
  CECtrlImg* const picture = GetskinframeData()->GetImage(image);
  if (!picture) return;
  picture->SetFlags(CECtrlImg::singleRow | CECtrlImg::unstretched);
  CRect place;
  GetWindowRect(&place);
  page.ScreenToClient(&place);
  const CSize size = picture->GetSize();
  const CPoint middle = place.CenterPoint();
  MoveWindow(CRect(CPoint(middle.x - size.cx / 2, middle.y - size.cy / 2), size));
}

void CRoundButton::DrawItem(LPDRAWITEMSTRUCT item) {
  CEButton::DrawItem(item);
  if (!(item->itemState & ODS_FOCUS)) return;
  constexpr int insideEdge = 5;
  CDC& dc = *CDC::FromHandle(item->hDC);
  CRect focus = item->rcItem;
  focus.DeflateRect(insideEdge, insideEdge);
  dc.SetTextColor(GetSysColor(COLOR_GRAYTEXT));
  dc.DrawFocusRect(&focus);
}
