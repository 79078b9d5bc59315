/*
 * Lays out and paints a bar that is docked at a side of its frame or floats, and lets the mouse
 * resize or close it while docked. The title, close button and edge are worked out anew from the
 * client area and the alignment in m_dwStyle, so painting and hit tests agree. A press on the edge
 * or the close button captures the mouse; moves then change m_szDock and have the dock site lay
 * out again. Loss of the capture is what ends either action.
 */
#include "platform/windows/toolkit/control_bar.h"

IMPLEMENT_DYNCREATE(SECControlBar, CControlBar)

BEGIN_MESSAGE_MAP(SECControlBar, CControlBar)
ON_WM_SIZE()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_WM_CAPTURECHANGED()
ON_WM_SETCURSOR()
END_MESSAGE_MAP()

namespace {
constexpr int titleHeight = 16;
constexpr int edgeWidth = 4;
constexpr int smallest = 30;
}  // namespace

SECControlBar::SECControlBar() { SetBorders(2, 2, 2, 2); }

BOOL SECControlBar::Create(CWnd* parent, LPCSTR title, CSize size, UINT id, DWORD style) {
  // The CBRS bits are kept for the bar here and taken out of the style of the window below.
  m_dwStyle = style & CBRS_ALL;
  m_szDock = m_szFloat = size;
  const LPCSTR kind =
      AfxRegisterWndClass(CS_DBLCLKS, ::LoadCursor(nullptr, IDC_ARROW), HBRUSH(COLOR_3DFACE + 1));
  return CWnd::CreateEx(0, kind, title, (style & ~CBRS_ALL) | WS_CHILD | WS_CLIPCHILDREN,
                        CRect(CPoint(0, 0), size), parent, id);
}

// ---- Parts -------------------------------------------------------------------------------------

// Docked the bar has a title, and at the side of the frame's contents an edge that sizes it.
CRect SECControlBar::EdgeRect() const {
  CRect area;
  GetClientRect(area);
  switch (m_dwStyle & CBRS_ALIGN_ANY) {
    case CBRS_ALIGN_LEFT:
      return {area.right - edgeWidth, area.top, area.right, area.bottom};
    case CBRS_ALIGN_RIGHT:
      return {area.left, area.top, area.left + edgeWidth, area.bottom};
    case CBRS_ALIGN_TOP:
      return {area.left, area.bottom - edgeWidth, area.right, area.bottom};
    default:
      return {area.left, area.top, area.right, area.top + edgeWidth};
  }
}

CRect SECControlBar::TitleRect() const {
  CRect area;
  GetClientRect(area);
  if (IsFloating()) return {0, 0, 0, 0};
  CRect rest;
  // Works because the edge spans a whole side: SubtractRect cuts only when what remains is a
  // rectangle.
  rest.SubtractRect(area, EdgeRect());
  rest.DeflateRect(2, 2);
  // In a bar 200 wide docked at the left, the title runs from 2 to 194 across and from 2 to 16
  // down.
  rest.bottom = rest.top + titleHeight - 2;
  return rest;
}

CRect SECControlBar::CloseRect() const {
  const CRect title = TitleRect();
  return {title.right - title.Height(), title.top + 1, title.right - 1, title.bottom - 1};
}

void SECControlBar::GetInsideRect(CRect& rect) const {
  GetClientRect(rect);
  if (!IsFloating()) {
    CRect rest;
    rest.SubtractRect(rect, EdgeRect());
    rest.top += titleHeight;
    rect = rest;
  }
  CalcInsideRect(rect, TRUE);
  // In a bar smaller than its borders the sides could cross; this gives an empty rectangle instead
  // of a negative one.
  rect.right = std::max(rect.right, rect.left);
  rect.bottom = std::max(rect.bottom, rect.top);
}

// ---- Layout ------------------------------------------------------------------------------------

CSize SECControlBar::CalcFixedLayout(BOOL, BOOL horizontal) {
  // Asks for a very great length along the dock side, so that the bar can fill it, and for its own
  // depth across.
  return horizontal ? CSize(32767, m_szDock.cy) : CSize(m_szDock.cx, 32767);
}

CSize SECControlBar::CalcDynamicLayout(int, DWORD mode) {
  if (!(mode & (LM_HORZDOCK | LM_VERTDOCK))) return m_szFloat;
  return CalcFixedLayout(TRUE, (mode & LM_HORZDOCK) != 0);
}

void SECControlBar::OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) {
  UpdateDialogControls(target, disableIfNoHandler);
}

void SECControlBar::OnSize(UINT type, int width, int height) {
  CControlBar::OnSize(type, width, height);
  Invalidate();
}

// ---- Look --------------------------------------------------------------------------------------

void SECControlBar::DoPaint(CDC* context) {
  CRect area;
  GetClientRect(area);
  context->FillSolidRect(area, GetSysColor(COLOR_3DFACE));
  if (IsFloating()) return;

  CRect title = TitleRect();
  CString text;
  GetWindowText(text);
  const CRect close = CloseRect();
  const HGDIOBJ font = context->SelectObject(HGDIOBJ(::GetStockObject(DEFAULT_GUI_FONT)));
  context->SetBkMode(TRANSPARENT);
  context->SetTextColor(GetSysColor(COLOR_BTNTEXT));
  if (!text.IsEmpty()) {
    CRect words = title;
    words.right = close.left - 2;
    context->DrawText(text, words, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
  }
  context->SelectObject(font);
  CRect button = close;
  context->DrawFrameControl(button, DFC_CAPTION,
                            DFCS_CAPTIONCLOSE | (closing_ ? DFCS_PUSHED : DFCS_FLAT));
}

// ---- Mouse -------------------------------------------------------------------------------------

BOOL SECControlBar::IsDragArea(CPoint client) const {
  // A floating bar has an empty title, which contains no point, so the result is then false.
  return TitleRect().PtInRect(client) && !CloseRect().PtInRect(client);
}

BOOL SECControlBar::OnSetCursor(CWnd* window, UINT hitTest, UINT message) {
  CPoint point;
  ::GetCursorPos(&point);
  ScreenToClient(&point);
  if (window != this || hitTest != HTCLIENT || IsFloating() || !EdgeRect().PtInRect(point))
    return CControlBar::OnSetCursor(window, hitTest, message);
  const bool upright = (m_dwStyle & CBRS_ORIENT_VERT) != 0;
  ::SetCursor(::LoadCursor(nullptr, upright ? IDC_SIZEWE : IDC_SIZENS));
  return TRUE;
}

void SECControlBar::OnLButtonDown(UINT keys, CPoint point) {
  if (!IsFloating() && EdgeRect().PtInRect(point)) {
    sizing_ = true;
    start_ = point;
    // Kept in screen coordinates, because the bar itself moves under the mouse when it is docked
    // at the right or the bottom.
    ClientToScreen(&start_);
    startSize_ = m_szDock;
    SetCapture();
  } else if (!IsFloating() && CloseRect().PtInRect(point)) {
    closing_ = true;
    SetCapture();
    Invalidate();
  } else {
    CControlBar::OnLButtonDown(keys, point);
  }
}

void SECControlBar::OnMouseMove(UINT keys, CPoint point) {
  if (!sizing_) return CControlBar::OnMouseMove(keys, point);
  ClientToScreen(&point);
  const CSize by = point - start_;
  // Counts from the size at the press, so a drag past the limit and back loses nothing. From 100,
  // a change of -90 gives 30 and not 10.
  const auto grown = [](int size, int change) { return std::max(size + change, smallest); };
  switch (m_dwStyle & CBRS_ALIGN_ANY) {
    case CBRS_ALIGN_LEFT:
      m_szDock.cx = grown(startSize_.cx, by.cx);
      break;
    case CBRS_ALIGN_RIGHT:
      // The free edge is at the left here, so moving the mouse by -20 makes the bar 20 wider.
      m_szDock.cx = grown(startSize_.cx, -by.cx);
      break;
    case CBRS_ALIGN_TOP:
      m_szDock.cy = grown(startSize_.cy, by.cy);
      break;
    default:
      m_szDock.cy = grown(startSize_.cy, -by.cy);
      break;
  }
  if (m_pDockSite) m_pDockSite->RecalcLayout();
}

void SECControlBar::OnLButtonUp(UINT keys, CPoint point) {
  // Must be worked out before ReleaseCapture, which leads to OnCaptureChanged at once and so
  // clears closing_.
  const bool closes = closing_ && CloseRect().PtInRect(point);
  if (sizing_ || closing_) {
    ::ReleaseCapture();
    if (closes && m_pDockSite) m_pDockSite->ShowControlBar(this, FALSE, FALSE);
    return;
  }
  CControlBar::OnLButtonUp(keys, point);
}

// Serves a normal release and a capture taken by another window alike. Repaints only if the close
// button was shown as pushed.
void SECControlBar::OnCaptureChanged(CWnd*) {
  sizing_ = false;
  if (std::exchange(closing_, false)) Invalidate();
}
