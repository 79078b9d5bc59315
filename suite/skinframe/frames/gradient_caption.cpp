#include "suite/skinframe/frames/gradient_caption.h"

#include <map>

#include "suite/basekit/basekit.h"

namespace {

constexpr char iconProperty[] = "GradientIcon";

// Whom the messages of these windows went to before. All belong to the program's main thread.
std::map<HWND, WNDPROC>& procedures() {
  static std::map<HWND, WNDPROC> before;
  return before;
}

LRESULT passOn(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  return CallWindowProc(procedures().at(window), window, message, wParam, lParam);
}

int property(HWND window, const char* name) {
  return static_cast<int>(GetProp(window, name).number());
}

void fillGradient(CDC& dc, const CRect& area, COLORREF color) {
  constexpr int steps = 50;
  for (int i = 1; i <= steps; ++i) {
    const auto shade = [&](int part) { return i == steps ? part : part * (i - 1) / steps; };
    dc.FillSolidRect(
        CRect(area.left + area.Width() * (i - 1) / steps, area.top,
              area.left + area.Width() * i / steps, area.bottom),
        RGB(shade(GetRValue(color)), shade(GetGValue(color)), shade(GetBValue(color))));
  }
}

}  // namespace

void GradientCaption::AddTo(HWND window, HICON icon) {
  if (procedures().contains(window)) return;
  SetProp(window, iconProperty, HANDLE(icon.number()));
  procedures()[window] = reinterpret_cast<WNDPROC>(
      SetWindowLongPtr(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(Procedure)));
}

LRESULT CALLBACK GradientCaption::Procedure(HWND window, UINT message, WPARAM wParam,
                                            LPARAM lParam) {
  const bool inFront = GetForegroundWindow() == window;
  switch (message) {
    case WM_MOVE:
      GradientCaption(window).Paint(inFront);
      break;
    case WM_ACTIVATE:
      passOn(window, message, wParam, lParam);
      if (!HIWORD(wParam)) GradientCaption(window).Paint(LOWORD(wParam) != WA_INACTIVE);
      return 0;
    case WM_SETTEXT:
      if (IsIconic(window)) {
        passOn(window, message, wParam, lParam);
        return 1;
      }
      LockWindowUpdate(window);
      passOn(window, message, wParam, lParam);
      LockWindowUpdate(nullptr);
      GradientCaption(window).Paint(inFront);
      return 1;
    case WM_NCPAINT:
      if (IsIconic(window)) break;
      GradientCaption(window).Paint(inFront);
      return 0;
    case WM_NCACTIVATE:
      passOn(window, message, wParam, 0);
      if (!IsIconic(window)) GradientCaption(window).Paint(wParam != 0);
      return TRUE;
    case WM_NCDESTROY: {
      const WNDPROC before = procedures()[window];
      procedures().erase(window);
      RemoveProp(window, iconProperty);
      SetWindowLongPtr(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(before));
      return CallWindowProc(before, window, message, wParam, lParam);
    }
  }
  return passOn(window, message, wParam, lParam);
}

GradientCaption::GradientCaption(HWND window) : m_window(window) {
  GetWindowRect(window, &m_area);
  const bool sizable = GetWindowLong(window, GWL_STYLE) & static_cast<LONG>(WS_THICKFRAME);
  m_caption = m_area;
  m_caption.DeflateRect(GetSystemMetrics(sizable ? SM_CXFRAME : SM_CXDLGFRAME),
                        GetSystemMetrics(sizable ? SM_CYFRAME : SM_CYDLGFRAME));
  m_caption.bottom = m_caption.top + GetSystemMetrics(SM_CYCAPTION);
  const int helpButton = property(window, "HelpButtonLeft");
  m_caption.right = m_caption.left + (helpButton ? helpButton : m_caption.Width() * 4 / 5);
}

void GradientCaption::Paint(bool active) const {
  LetSystemPaintRest();
  CWindowDC target(CWnd::FromHandle(m_window));
  CDC picture;
  picture.CreateCompatibleDC(&target);
  CBitmap bitmap;
  bitmap.CreateCompatibleBitmap(&target, m_caption.Width(), m_caption.Height());
  CBitmap* const previous = picture.SelectObject(&bitmap);
  const CRect area({0, 0}, m_caption.Size());
  fillGradient(picture, area, GetSysColor(active ? COLOR_ACTIVECAPTION : COLOR_INACTIVECAPTION));
  PaintText(picture, area, active);
  target.BitBlt(m_caption.left - m_area.left, m_caption.top - m_area.top, area.Width(),
                area.Height(), &picture, 0, 0, SRCCOPY);
  picture.SelectObject(previous);
}

void GradientCaption::PaintText(CDC& dc, CRect area, bool active) const {
  const int edge = GetSystemMetrics(SM_CXEDGE), iconWidth = GetSystemMetrics(SM_CXSMICON);
  HICON icon(SendMessage(m_window, WM_GETICON, ICON_SMALL, 0));
  if (!icon) icon = HICON(GetProp(m_window, iconProperty).number());
  area.DeflateRect(edge, 0);
  if (icon) {
    DrawIconEx(dc, edge, 1, icon, iconWidth, GetSystemMetrics(SM_CYSMICON), 0, nullptr, DI_NORMAL);
    area.left += iconWidth + edge;
  }

  COLORREF color = GetSysColor(active ? COLOR_CAPTIONTEXT : COLOR_INACTIVECAPTIONTEXT);
  if (color == 0) color = active ? RGB(255, 255, 255) : RGB(127, 127, 127);
  NONCLIENTMETRICS metrics{};
  metrics.cbSize = sizeof metrics;
  SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
  CFont font;
  font.CreateFontIndirect(&metrics.lfCaptionFont);
  CFont* const previous = dc.SelectObject(&font);
  char text[80] = "";
  GetWindowText(m_window, text, sizeof text);
  dc.SetBkMode(TRANSPARENT);
  dc.SetTextColor(color);
  dc.DrawText(CString(text), &area, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS);
  dc.SelectObject(previous);
}

void GradientCaption::LetSystemPaintRest() const {
  CRgn rest, caption, helpButton;
  rest.CreateRectRgnIndirect(&m_area);
  caption.CreateRectRgnIndirect(&m_caption);
  helpButton.CreateRectRgn(m_area.left + property(m_window, "HelpButtonLeft"),
                           m_area.top + property(m_window, "HelpButtonTop"),
                           m_area.left + property(m_window, "HelpButtonRight"),
                           m_area.top + property(m_window, "HelpButtonBottom"));
  rest.CombineRgn(&rest, &caption, RGN_DIFF);
  rest.CombineRgn(&rest, &helpButton, RGN_DIFF);
  passOn(m_window, WM_NCPAINT, HRGN(rest).number(), 0);
}
