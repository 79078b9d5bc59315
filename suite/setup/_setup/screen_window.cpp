/*
 * Covers the screen with one window that stays black until ShowPicture is called, and then paints
 * either a picture or a coloured ground with logo and title. Create must come before ShowPicture,
 * which needs the window for its device context and redraws it at once. WindowProc also answers a
 * registered message with the setup program's progress object and keeps the user from closing the
 * window.
 */
#include "suite/setup/_setup/screen_window.h"

#include "suite/setup/_setup/app.h"
#include "suite/setup/_setup/resource.h"

static constexpr COLORREF usualGround = 0x00660000;

CScreenWnd::CScreenWnd(const CString& title, const CString& logo)
    : m_strTitle(title), m_nIcon(IDI_SETUP_LOGO) {
  m_bHasLogo = !logo.IsEmpty() && m_logo.Load(logo);
  // Other screens keep the header's smaller margins and 30 points.
  if (!isWideScreen()) return;
  m_textOrigin = CPoint(20, 20);
  m_logoMargin = CSize(15, 20);
  m_nPoints = 34;
}

CScreenWnd::CScreenWnd(const CString& picture) : m_strPicture(picture), m_nIcon(IDI_SETUP) {}

BOOL CScreenWnd::Create() {
  // Every program that registers this text gets the same number, so another process can send the
  // message here.
  m_nInitCOM = RegisterWindowMessage("QuorvantaSetupInitCOM");
  const LPCSTR windowClass =
      AfxRegisterWndClass(0, AfxGetApp()->LoadStandardCursor(IDC_ARROW),
                          HBRUSH(GetStockObject(BLACK_BRUSH)), AfxGetApp()->LoadIcon(m_nIcon));
  CRect screen;
  ::GetWindowRect(::GetDesktopWindow(), &screen);
  return CreateEx(0, windowClass, CString(MAKEINTRESOURCE(IDS_CAPTION)),
                  WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN | WS_SYSMENU, screen, nullptr, 0);
}

void CScreenWnd::ShowPicture() {
  m_bBlank = false;
  auto picture = std::make_unique<CDib>();
  if (!m_strPicture.IsEmpty() && picture->Load(m_strPicture)) {
    CClientDC screen(this);
    CDC memory;
    memory.CreateCompatibleDC(&screen);
    CBitmap* const former = memory.SelectObject(static_cast<CBitmap*>(picture.get()));
    // The pixel at the left edge, halfway down, gives the colour of the ground.
    const COLORREF ground = memory.GetPixel(0, picture->GetHeight() / 2);
    memory.SelectObject(former);
    m_ground.CreateSolidBrush(ground);
    m_pPicture = std::move(picture);
  }
  // Paints before returning, so the picture shows even if the caller doesn't get back to its
  // message loop for a while.
  RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_UPDATENOW);
}

LRESULT CScreenWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
  constexpr WPARAM commandBits = 0xFFF0;
  // The number is 0 until Create has registered it, and 0 is also WM_NULL; the second test keeps
  // such messages out.
  if (message == m_nInitCOM && m_nInitCOM) return C_SetupApp::Instance().ServeProgress();
  switch (message) {
    case WM_PAINT: {
      CPaintDC dc(this);
      Paint(dc);
      return 0;
    }
    case WM_ERASEBKGND:
      return TRUE;  // all is painted
    case WM_KEYDOWN:
      if (wParam == VK_ESCAPE) CloseClip();
      break;
    case WM_SYSCOMMAND:
      // Windows uses the low four bits itself, so 0xF063 must count as SC_CLOSE, 0xF060. Returning
      // here swallows Alt+F4.
      if ((wParam & commandBits) == SC_CLOSE) return 0;
      break;
    case WM_SYSCOLORCHANGE:
      Invalidate();
      break;
    default:
      break;
  }
  return CWnd::WindowProc(message, wParam, lParam);
}

void CScreenWnd::CloseClip() {
  constexpr UINT stopClip = 0x808;
  // Takes the topmost child for the clip; without a child, Escape does nothing here.
  CWnd* const clip = GetWindow(GW_CHILD);
  if (!clip) return;
  clip->SendMessage(stopClip);
  clip->SendMessage(WM_CLOSE);
}

void CScreenWnd::Paint(CDC& dc) {
  CRect area;
  GetClientRect(area);
  if (m_bBlank) return dc.FillSolidRect(area, RGB(0, 0, 0));
  if (m_pPicture) {
    m_pPicture->Draw(dc, &area);
    return;
  }
  // Made at the first painting and kept, because CreateSolidBrush may not be called on a brush
  // that already has a handle.
  if (!m_ground.m_hObject) m_ground.CreateSolidBrush(usualGround);
  dc.FillRect(area, &m_ground);
  if (m_bHasLogo)
    m_logo.DrawTransparent(dc, area.Width() - m_logo.GetWidth() - m_logoMargin.cx, m_logoMargin.cy,
                           CEBitmap::cornerColor);
  if (!m_strTitle.IsEmpty()) DrawTitle(dc, area);
}

// With its shadow, in memory first: it is large and would flicker.
void CScreenWnd::DrawTitle(CDC& dc, const CRect& area) {
  constexpr int pointsOfInch = 72;
  CDC memory;
  memory.CreateCompatibleDC(&dc);
  CBitmap copy;
  copy.CreateCompatibleBitmap(&dc, area.Width(), area.Height());
  CBitmap* const formerBitmap = memory.SelectObject(&copy);
  // Starts from what is painted already, since the whole area is copied back at the end.
  memory.BitBlt(0, 0, area.Width(), area.Height(), &dc, 0, 0, SRCCOPY);
  CFont font;
  // A negative height means the characters without their internal leading: 30 points at 96 dots
  // per inch give -30 * 96 / 72 = -40.
  font.CreateFont(-m_nPoints * dc.GetDeviceCaps(LOGPIXELSY) / pointsOfInch, 0, 0, 0, FW_BOLD, TRUE,
                  FALSE, FALSE, ANSI_CHARSET, OUT_DEFAULT_PRECIS, CLIP_DEFAULT_PRECIS,
                  DEFAULT_QUALITY, DEFAULT_PITCH, "Arial");
  CFont* const formerFont = memory.SelectObject(&font);
  memory.SetBkMode(TRANSPARENT);
  CRect text(m_textOrigin.x, m_textOrigin.y, area.right, area.bottom);
  if (m_bHasLogo) text.right -= m_logo.GetWidth() + m_logoMargin.cx;
  // Both sizes in use give 6 pixels: 3.0 + 0.5 and 3.4 + 0.5 are each cut to 3, plus 3.
  const int shadow = static_cast<int>(m_nPoints / 10.0 + 0.5) + 3;
  CRect below = text;
  below.OffsetRect(shadow, shadow);
  memory.SetTextColor(RGB(0, 0, 0));
  memory.DrawText(m_strTitle, below, DT_WORDBREAK);
  memory.SetTextColor(RGB(255, 255, 255));
  memory.DrawText(m_strTitle, text, DT_WORDBREAK);
  dc.BitBlt(0, 0, area.Width(), area.Height(), &memory, 0, 0, SRCCOPY);
  // The font and the bitmap are destroyed before the memory context, and GDI objects should not be
  // deleted while selected.
  memory.SelectObject(formerFont);
  memory.SelectObject(formerBitmap);
}
