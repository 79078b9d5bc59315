#include "suite/enrollwiz/pages/image_link_button.h"

BEGIN_MESSAGE_MAP(CImageLinkButton, CEButton)
ON_WM_SETCURSOR()
END_MESSAGE_MAP()

void CImageLinkButton::InitImage(CWnd& page, int id, HICON image) {
  m_image = image;
  Init(&page, static_cast<UINT>(id), nullptr);
}

void CImageLinkButton::DrawItem(LPDRAWITEMSTRUCT item) {
  CEButton::DrawItem(item);
  constexpr int size = 32;
  const CPoint middle = CRect(item->rcItem).CenterPoint();
  CDC& dc = *CDC::FromHandle(item->hDC);
  dc.DrawState(CPoint(middle.x - size / 2, middle.y - size / 2), CSize(size, size), m_image,
               UINT{item->itemState & ODS_DISABLED ? DSS_DISABLED : DSS_NORMAL}, HBRUSH());
}

BOOL CImageLinkButton::OnSetCursor(CWnd*, UINT, UINT) {
  SetCursor(LoadCursor(nullptr, IDC_HAND));
  return TRUE;
}
