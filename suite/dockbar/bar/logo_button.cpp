#include "suite/dockbar/bar/logo_button.h"

#include "suite/dockbar/resource.h"

namespace {

constexpr char name[] = "Quorvanta";
constexpr int margin = 5;

}  // namespace

BOOL CLogoButton::Create(CWnd& bar) {
  LOGFONT font{};
  SystemParametersInfo(SPI_GETICONTITLELOGFONT, sizeof font, &font, 0);
  font.lfWeight = FW_BOLD;
  m_font.CreateFontIndirect(&font);
  return CButton::Create("", WS_CHILD | WS_VISIBLE | BS_OWNERDRAW, CRect(0, 0, 10, 10), &bar,
                         IDC_LOGO);
}

void CLogoButton::DrawItem(LPDRAWITEMSTRUCT item) {
  CDC& dc = *CDC::FromHandle(item->hDC);
  CRect place = item->rcItem;
  dc.FillSolidRect(place, GetSysColor(COLOR_BTNFACE));
  dc.Draw3dRect(place, GetSysColor(COLOR_BTNHIGHLIGHT), GetSysColor(COLOR_3DDKSHADOW));
  const int across = std::min(place.Width(), place.Height());
  const int large = GetSystemMetrics(SM_CXICON), small = GetSystemMetrics(SM_CXSMICON);
  const int size = across >= large + 4 ? large : small;
  const HICON logo(LoadImage(GetModuleHandle(nullptr), MAKEINTRESOURCE(IDI_LOGO), IMAGE_ICON, size,
                             size, LR_SHARED));
  const bool flat = place.Width() > place.Height();
  CPoint corner((place.Width() - size) / 2, (place.Height() - size) / 2);
  CFont* const before = dc.SelectObject(&m_font);
  const int textWidth = dc.GetTextExtent(name).cx;
  const bool hasText = flat && size + textWidth + 3 * margin <= place.Width();
  if (hasText) corner.x = (place.Width() - size - textWidth - margin) / 2;
  DrawIconEx(item->hDC, corner.x, corner.y, logo, size, size, 0, nullptr, DI_NORMAL);
  if (hasText) {
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetSysColor(COLOR_BTNTEXT));
    place.left = corner.x + size + margin;
    dc.DrawText(name, place, DT_LEFT | DT_VCENTER | DT_SINGLELINE);
  }
  dc.SelectObject(before);
}

LRESULT CLogoButton::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
  if (message != WM_LBUTTONDOWN && message != WM_LBUTTONUP && message != WM_RBUTTONDOWN &&
      message != WM_LBUTTONDBLCLK)
    return CButton::WindowProc(message, wParam, lParam);
  CPoint point(lParam);
  CWnd* const bar = GetParent();
  MapWindowPoints(bar, &point, 1);
  return bar->SendMessage(message, wParam, MAKELPARAM(point.x, point.y));
}
