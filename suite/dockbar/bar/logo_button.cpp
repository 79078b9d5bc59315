#include "suite/dockbar/bar/logo_button.h"

#include "suite/dockbar/resource.h"

namespace {

constexpr char name[] = "Quorvanta";
constexpr int margin = 5;

}  // namespace

bool CLogoButton::Create(CWnd& bar) {
  LOGFONT font{};
  SystemParametersInfo(SPI_GETICONTITLELOGFONT, sizeof font, &font, 0);
  font.lfWeight = FW_BOLD;
  m_font.CreateFontIndirect(&font);
  font.lfEscapement = font.lfOrientation = 900;
  m_uprightFont.CreateFontIndirect(&font);
  return CButton::Create("", WS_CHILD | WS_VISIBLE | BS_OWNERDRAW, CRect(0, 0, 10, 10), &bar,
                         IDC_LOGO);
}

void CLogoButton::DrawItem(LPDRAWITEMSTRUCT item) {
  CDC& dc = *CDC::FromHandle(item->hDC);
  CRect place = item->rcItem;
  dc.FillSolidRect(place, GetSysColor(COLOR_BTNFACE));
  const int across = std::min(place.Width(), place.Height());
  const int large = GetSystemMetrics(SM_CXICON), small = GetSystemMetrics(SM_CXSMICON);
  const int size = across >= large + 4 ? large : small;
  const HICON logo(LoadImage(GetModuleHandle(nullptr), MAKEINTRESOURCE(IDI_LOGO), IMAGE_ICON, size,
                             size, LR_SHARED));
  const bool flat = place.Width() > place.Height();
  // A line divides it from the links.
  const CRect line =
      flat ? CRect(place.right - 1, place.top + margin, place.right, place.bottom - margin)
           : CRect(place.left + margin, place.bottom - 1, place.right - margin, place.bottom);
  dc.FillSolidRect(line, GetSysColor(COLOR_3DDKSHADOW));
  CFont* const before = dc.SelectObject(&m_font);
  const CSize text = dc.GetTextExtent(name);
  const int length = std::max(place.Width(), place.Height());
  const bool hasText = size + text.cx + 3 * margin <= length;
  const int start = (length - size - (hasText ? text.cx + margin : 0)) / 2;
  const CPoint icon = flat ? CPoint(start, (place.Height() - size) / 2)
                           : CPoint((place.Width() - size) / 2, length - start - size);
  DrawIconEx(item->hDC, icon.x, icon.y, logo, size, size, 0, nullptr, DI_NORMAL);
  if (hasText) {
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetSysColor(COLOR_BTNTEXT));
    if (!flat) dc.SelectObject(&m_uprightFont);
    const CPoint corner = flat ? CPoint(icon.x + size + margin, (place.Height() - text.cy) / 2)
                               : CPoint((place.Width() - text.cy) / 2, icon.y - margin);
    dc.TextOut(corner.x, corner.y, name);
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
  if (message == WM_LBUTTONDBLCLK) message = WM_LBUTTONDOWN;  // it may be dragged again at once
  return bar->SendMessage(message, wParam, MAKELPARAM(point.x, point.y));
}
