// What all bars have in common: their place in the frame, their look, and how
// they are dragged.
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/bars/bars.h"
#include "platform/windows/painting/shaded_box.h"

IMPLEMENT_DYNAMIC(CControlBar, CWnd)

BEGIN_MESSAGE_MAP(CControlBar, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_CTLCOLOR()
ON_WM_WINDOWPOSCHANGING()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSEACTIVATE()
ON_MESSAGE(WM_SIZEPARENT, &CControlBar::OnSizeParent)
ON_MESSAGE(WM_IDLEUPDATECMDUI, &CControlBar::OnIdleUpdateCmdUI)
END_MESSAGE_MAP()

CControlBar::CControlBar() = default;

CControlBar::~CControlBar() {
  // While this is still a bar, so that it hears of its window's end.
  if (m_hWnd) {
    m_bAutoDelete = FALSE;
    CWnd::DestroyWindow();
  }
  if (m_pDockSite) m_pDockSite->RemoveControlBar(this);
  if (m_pDockBar) m_pDockBar->RemoveControlBar(this);
}

// ---- Making and ending --------------------------------------------------------------------------

BOOL CControlBar::PreCreateWindow(CREATESTRUCT& description) {
  if (!CWnd::PreCreateWindow(description)) return FALSE;
  description.style |= static_cast<LONG>(WS_CLIPSIBLINGS);
  return TRUE;
}

int CControlBar::OnCreate(LPCREATESTRUCT) {
  if (Default() == -1) return -1;
  if (m_dwStyle & CBRS_TOOLTIPS) EnableToolTips();
  CWnd* const parent = GetParent();
  CFrameWnd* const frame =
      parent && parent->IsFrameWnd() ? static_cast<CFrameWnd*>(parent) : GetParentFrame();
  if (frame) {
    m_pDockSite = frame;
    frame->AddControlBar(this);
  }
  return 0;
}

void CControlBar::OnDestroy() {
  if (m_pDockSite) std::exchange(m_pDockSite, nullptr)->RemoveControlBar(this);
  CWnd::OnDestroy();
}

BOOL CControlBar::DestroyWindow() {
  if (!m_hWnd) return FALSE;
  CFrameWnd* const around = IsFloating() && m_pDockBar && !IsDockBar() ? GetParentFrame() : nullptr;
  return around ? around->DestroyWindow() : CWnd::DestroyWindow();
}

void CControlBar::PostNcDestroy() {
  if (m_pDockBar) std::exchange(m_pDockBar, nullptr)->RemoveControlBar(this);
  if (m_bAutoDelete) delete this;
}

// ---- Styles -------------------------------------------------------------------------------------

void CControlBar::SetBarStyle(DWORD style) {
  const DWORD before = std::exchange(m_dwStyle, style);
  if (before == style || !m_hWnd) return;
  if ((before ^ style) & CBRS_TOOLTIPS) EnableToolTips((style & CBRS_TOOLTIPS) != 0);
  OnBarStyleChange(before, style);
}

void CControlBar::SetBorders(int left, int top, int right, int bottom) {
  m_cxLeftBorder = left;
  m_cyTopBorder = top;
  m_cxRightBorder = right;
  m_cyBottomBorder = bottom;
}

void CControlBar::EnableDocking(DWORD sides) {
  m_dwDockStyle = sides | CBRS_FLOATING;
  if (!m_pDockSite) m_pDockSite = GetParentFrame();
}

CFrameWnd* CControlBar::GetDockingFrame() const { return m_dwDockStyle ? m_pDockSite : nullptr; }

// ---- Shown or hidden ----------------------------------------------------------------------------

BOOL CControlBar::IsVisible() const {
  if (m_nStateFlags & delayHide) return FALSE;
  return (m_nStateFlags & delayShow) || (GetStyle() & WS_VISIBLE);
}

void CControlBar::DelayShow(BOOL show) {
  m_nStateFlags &= ~static_cast<UINT>(delayHide | delayShow);
  const bool visible = (GetStyle() & WS_VISIBLE) != 0;
  if (show && !visible) m_nStateFlags |= delayShow;
  if (!show && visible) m_nStateFlags |= delayHide;
}

BOOL CControlBar::ApplyDelayedShow() {
  const UINT wanted = m_nStateFlags & (delayHide | delayShow);
  if (!wanted) return FALSE;
  m_nStateFlags &= ~static_cast<UINT>(delayHide | delayShow);
  SetWindowPos(nullptr, 0, 0, 0, 0,
               (wanted == delayShow ? SWP_SHOWWINDOW : SWP_HIDEWINDOW) | SWP_NOMOVE | SWP_NOSIZE |
                   SWP_NOZORDER | SWP_NOACTIVATE);
  return TRUE;
}

// ---- Layout -------------------------------------------------------------------------------------

CSize CControlBar::CalcFixedLayout(BOOL stretch, BOOL horizontal) {
  return {stretch && horizontal ? 32767 : 0, stretch && !horizontal ? 32767 : 0};
}

CSize CControlBar::CalcDynamicLayout(int, DWORD mode) {
  return CalcFixedLayout((mode & LM_STRETCH) != 0, (mode & LM_HORZ) != 0);
}

void CControlBar::CalcInsideRect(CRect& rect, BOOL horizontal) const {
  const auto edge = [this](DWORD side) { return m_dwStyle & side ? 1 : 0; };
  rect.left += edge(CBRS_BORDER_LEFT);
  rect.top += edge(CBRS_BORDER_TOP);
  rect.right -= edge(CBRS_BORDER_RIGHT);
  rect.bottom -= edge(CBRS_BORDER_BOTTOM);
  // What was given for a horizontal bar holds for a vertical one turned around.
  if (horizontal)
    rect.DeflateRect(m_cxLeftBorder, m_cyTopBorder, m_cxRightBorder, m_cyBottomBorder);
  else
    rect.DeflateRect(m_cyTopBorder, m_cxLeftBorder, m_cyBottomBorder, m_cxRightBorder);
  if ((m_dwStyle & (CBRS_GRIPPER | CBRS_FLOATING)) == CBRS_GRIPPER)
    (horizontal ? rect.left : rect.top) += 6;
}

LRESULT CControlBar::OnSizeParent(WPARAM, LPARAM lParam) {
  auto& layout = *reinterpret_cast<AFX_SIZEPARENTPARAMS*>(lParam);
  if (layout.hDWP) ApplyDelayedShow();
  const DWORD side = m_dwStyle & CBRS_ALIGN_ANY;
  if (!IsVisible() || !side) return 0;
  const bool horizontal = (side & CBRS_ORIENT_HORZ) != 0;
  DWORD mode = layout.bStretch ? LM_STRETCH : 0;
  mode |= horizontal ? LM_HORZ | LM_HORZDOCK : LM_VERTDOCK;
  CSize size = CalcDynamicLayout(-1, mode);
  CRect place = layout.rect;
  size.cx = std::min<LONG>(size.cx, place.Width());
  size.cy = std::min<LONG>(size.cy, place.Height());
  if (horizontal) {
    layout.sizeTotal.cy += size.cy;
    layout.sizeTotal.cx = std::max(layout.sizeTotal.cx, size.cx);
  } else {
    layout.sizeTotal.cx += size.cx;
    layout.sizeTotal.cy = std::max(layout.sizeTotal.cy, size.cy);
  }
  if (side & CBRS_ALIGN_TOP) {
    layout.rect.top += size.cy;
  } else if (side & CBRS_ALIGN_BOTTOM) {
    place.top = place.bottom - size.cy;
    layout.rect.bottom -= size.cy;
  } else if (side & CBRS_ALIGN_LEFT) {
    layout.rect.left += size.cx;
  } else {
    place.left = place.right - size.cx;
    layout.rect.right -= size.cx;
  }
  place.right = place.left + size.cx;
  place.bottom = place.top + size.cy;
  if (layout.hDWP) AfxRepositionWindow(&layout, m_hWnd, place);
  return 0;
}

void CControlBar::OnWindowPosChanging(WINDOWPOS* position) {
  CWnd::OnWindowPosChanging(position);
  // The borders at the far edges move when the size changes.
  if ((m_dwStyle & CBRS_BORDER_ANY) && !(position->flags & SWP_NOSIZE)) Invalidate();
}

// ---- Look ---------------------------------------------------------------------------------------

void CControlBar::OnPaint() {
  CPaintDC context(this);
  if (IsVisible()) DoPaint(&context);
}

void CControlBar::DoPaint(CDC* context) {
  CRect rect;
  GetClientRect(rect);
  DrawBorders(context, rect);
  DrawGripper(context, rect);
}

void CControlBar::DrawBorders(CDC* context, CRect& rect) {
  const COLORREF dark = GetSysColor(COLOR_3DSHADOW), light = GetSysColor(COLOR_3DHIGHLIGHT);
  const DWORD style = m_dwStyle;
  if (style & CBRS_BORDER_TOP) context->FillSolidRect(rect.left, rect.top, rect.Width(), 1, dark);
  if (style & CBRS_BORDER_BOTTOM)
    context->FillSolidRect(rect.left, rect.bottom - 1, rect.Width(), 1, dark);
  if (style & CBRS_BORDER_LEFT) context->FillSolidRect(rect.left, rect.top, 1, rect.Height(), dark);
  if (style & CBRS_BORDER_RIGHT)
    context->FillSolidRect(rect.right - 1, rect.top, 1, rect.Height(), dark);
  if (style & CBRS_BORDER_LEFT) ++rect.left;
  if (style & CBRS_BORDER_TOP) ++rect.top;
  if (style & CBRS_BORDER_RIGHT) --rect.right;
  if (style & CBRS_BORDER_BOTTOM) --rect.bottom;
  if ((style & CBRS_BORDER_3D) && (style & CBRS_BORDER_TOP))
    context->FillSolidRect(rect.left, rect.top, rect.Width(), 1, light);
}

BOOL CControlBar::DrawGripper(CDC* context, const CRect& rect) {
  if ((m_dwStyle & (CBRS_GRIPPER | CBRS_FLOATING)) != CBRS_GRIPPER) return FALSE;
  CRect grip(rect.left, rect.top, rect.left + 9, rect.bottom);
  if (!(m_dwStyle & CBRS_ORIENT_HORZ)) grip = CRect(rect.left, rect.top, rect.right, rect.top + 9);
  platform::painting::drawGripper(*context, grip);
  return TRUE;
}

void CControlBar::EraseNonClient() {
  CWindowDC context(this);
  CRect client, window;
  GetClientRect(client);
  GetWindowRect(window);
  ScreenToClient(window);
  client.OffsetRect(-window.left, -window.top);
  context.ExcludeClipRect(client);
  window.OffsetRect(-window.left, -window.top);
  context.FillSolidRect(window, GetSysColor(COLOR_3DFACE));
  DrawBorders(&context, window);
  DrawGripper(&context, window);
}

HBRUSH CControlBar::OnCtlColor(CDC* context, CWnd* control, UINT type) {
  LRESULT brush = 0;
  if (control->SendChildNotifyLastMsg(&brush)) return HBRUSH(brush);
  return CWnd::OnCtlColor(context, control, type);
}

// ---- Messages -----------------------------------------------------------------------------------

// A mouse that leaves the bar quickly doesn't tell it so; its text would stay in the message line.
static constexpr UINT_PTR leftTimer = 0xE000;

LRESULT CControlBar::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_TIMER: {
      if (wParam != leftTimer) return CWnd::WindowProc(message, wParam, lParam);
      POINT mouse{};
      GetCursorPos(&mouse);
      const HWND below = ::WindowFromPoint(mouse);
      if (below == m_hWnd || ::IsChild(m_hWnd, below)) return 0;
      KillTimer(leftTimer);
      if (!(m_nStateFlags & statusSet)) return 0;
      m_nStateFlags &= ~static_cast<UINT>(statusSet);
      if (CWnd* const owner = GetOwner())
        owner->SendMessage(WM_POPMESSAGESTRING, AFX_IDS_IDLEMESSAGE);
      return 0;
    }
    case WM_NOTIFY:
    case WM_COMMAND:
    case WM_DRAWITEM:
    case WM_MEASUREITEM:
    case WM_DELETEITEM:
    case WM_COMPAREITEM:
    case WM_VKEYTOITEM:
    case WM_CHARTOITEM: {
      // What the bar doesn't know about its controls its frame does.
      LRESULT result = 0;
      if (OnWndMsg(message, wParam, lParam, &result)) return result;
      CWnd* const owner = GetOwner();
      result = owner ? owner->SendMessage(message, wParam, lParam) : 0;
      if (message == WM_NOTIFY) {
        const auto& tip = *reinterpret_cast<const NMTTDISPINFO*>(lParam);
        // Texts of tips must outlive the answer; they are in the record itself.
        if (tip.hdr.code == TTN_NEEDTEXT && tip.szText[0])
          const_cast<NMTTDISPINFO&>(tip).lpszText = const_cast<char*>(tip.szText);
      }
      return result;
    }
    default:
      return CWnd::WindowProc(message, wParam, lParam);
  }
}

LRESULT CControlBar::OnIdleUpdateCmdUI(WPARAM disableIfNoHandler, LPARAM) {
  if (!IsVisible()) return 0;
  CWnd* const owner = GetOwner();
  auto* target = owner && owner->IsFrameWnd() ? static_cast<CFrameWnd*>(owner) : GetParentFrame();
  // A floating bar still serves the frame that it came from.
  if (IsFloating() && m_pDockSite) target = m_pDockSite;
  if (target) OnUpdateCmdUI(target, static_cast<BOOL>(disableIfNoHandler));
  return 0;
}

BOOL CControlBar::PreTranslateMessage(MSG* message) {
  if (CWnd::PreTranslateMessage(message)) return TRUE;
  const UINT kind = message->message;
  // While a menu item is looked at, the message line is the menu's.
  CWnd* const owner = GetOwner();
  if ((m_dwStyle & CBRS_FLYBY) && owner &&
      (kind == WM_MOUSEMOVE || kind == WM_NCMOUSEMOVE || kind == WM_LBUTTONUP)) {
    CPoint point = message->pt;
    ScreenToClient(&point);
    const INT_PTR hit = OnToolHitTest(point, nullptr);
    const bool shows = (m_nStateFlags & statusSet) != 0;
    if (hit > 0) {
      if (!shows) SetTimer(leftTimer, 200, nullptr);
      m_nStateFlags |= statusSet;
      owner->SendMessage(WM_SETMESSAGESTRING, static_cast<WPARAM>(hit));
    } else if (shows) {
      m_nStateFlags &= ~static_cast<UINT>(statusSet);
      owner->SendMessage(WM_POPMESSAGESTRING, AFX_IDS_IDLEMESSAGE);
    }
  }
  const CFrameWnd* const top = GetTopLevelFrame();
  if (top && top->m_bHelpMode) return FALSE;
  // The keys of the frames come first. Else the controls in a bar are used like those of a dialog:
  // Enter is the command IDOK, which goes to the frame.
  for (CWnd* window = owner; window; window = window->GetParentFrame())
    if (window->PreTranslateMessage(message)) return TRUE;
  return PreTranslateInput(message);
}

INT_PTR CControlBar::OnToolHitTest(CPoint point, TOOLINFO* info) const {
  const HWND child = ::ChildWindowFromPointEx(m_hWnd, point, CWP_SKIPINVISIBLE);
  CWnd* const object = child && child != m_hWnd ? FromHandlePermanent(child) : nullptr;
  if (!object) return CWnd::OnToolHitTest(point, info);
  CPoint inside = point;
  MapWindowPoints(object, &inside, 1);
  const INT_PTR hit = object->OnToolHitTest(inside, info);
  return hit != -1 ? hit : CWnd::OnToolHitTest(point, info);
}

int CControlBar::OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message) {
  // A click on a floating bar leaves the frame active.
  if (IsFloating()) return MA_NOACTIVATE;
  return CWnd::OnMouseActivate(topLevel, hitTest, message);
}

// ---- Dragging -----------------------------------------------------------------------------------

BOOL CControlBar::IsDragArea(CPoint client) const {
  return ::ChildWindowFromPoint(m_hWnd, client) == m_hWnd;
}

void CControlBar::OnLButtonDown(UINT keys, CPoint point) {
  if (!GetDockingFrame() || !m_pDockBar || !IsDragArea(point))
    return CWnd::OnLButtonDown(keys, point);
  CPoint screen = point;
  ClientToScreen(&screen);
  Drag(screen);
}

void CControlBar::OnLButtonDblClk(UINT keys, CPoint point) {
  CFrameWnd* const frame = GetDockingFrame();
  if (!frame || !m_pDockBar || !IsDragArea(point)) return CWnd::OnLButtonDblClk(keys, point);
  ToggleDocking();
}

void CControlBar::ToggleDocking() {
  CFrameWnd* const frame = GetDockingFrame();
  if (!frame) return;
  if (IsFloating()) {
    frame->DockControlBar(this, lastDockBar_);
    return;
  }
  CRect place;
  GetWindowRect(place);
  frame->FloatControlBar(this, place.TopLeft() + CSize(20, 20));
}

// Follows the mouse until the button goes up: docked where a side is near, else
// floating.
void CControlBar::Drag(CPoint start) {
  CFrameWnd* const frame = GetDockingFrame();
  if (!frame) return;
  CRect before;
  (IsFloating() ? static_cast<CWnd*>(GetParentFrame()) : this)->GetWindowRect(before);
  // Far from the bar's corner the mouse would leave a bar that became smaller.
  const CSize grip(std::min<int>(start.x - before.left, 60),
                   std::min<int>(start.y - before.top, 10));
  const CSize slack(GetSystemMetrics(SM_CXDRAG), GetSystemMetrics(SM_CYDRAG));
  const HWND window = m_hWnd;
  bool moving = false;
  frame->SetCapture();
  MSG message;
  while (::GetCapture() == frame->m_hWnd && ::GetMessage(&message, nullptr, 0, 0) > 0) {
    if (message.message == WM_LBUTTONUP ||
        (message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE))
      break;
    if (message.message != WM_MOUSEMOVE) {
      ::TranslateMessage(&message);
      ::DispatchMessage(&message);
      if (!::IsWindow(window) || !::IsWindow(frame->m_hWnd)) return;
      continue;
    }
    const CPoint now = message.pt;
    moving |= std::abs(now.x - start.x) > slack.cx || std::abs(now.y - start.y) > slack.cy;
    if (!moving) continue;
    CDockBar* side = nullptr;
    const CRect tip(now - CSize(1, 1), CSize(2, 2));
    if (::GetKeyState(VK_CONTROL) >= 0 && frame->CanDock(tip, m_dwDockStyle, &side)) {
      CRect place(now - grip, CSize(1, 1));
      side->ScreenToClient(place);
      frame->DockControlBar(this, side, place);
    } else {
      frame->FloatControlBar(this, now - grip);
    }
  }
  if (::GetCapture() == frame->m_hWnd) ::ReleaseCapture();
}
