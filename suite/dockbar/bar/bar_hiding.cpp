// How a docked toolbar slides out of sight and back, and makes way for a window that fills the
// screen.
#include "suite/dockbar/bar/bar_window.h"

namespace {

// The first shows a hidden bar once the mouse rests at the edge; the second watches a bar that
// nobody uses, the third one that somebody has left open.
constexpr UINT_PTR edgeTimer = 1, leftTimer = 2, idleTimer = 3;
constexpr UINT edgeTime = 50, watchTime = 500;
constexpr int ticksUntilHidden = 11;
constexpr DWORD slideIn = 200, slideOut = 400;

}  // namespace

void CABarWndRoot::WatchMouse() {
  if (!m_bShown) {
    SetTimer(edgeTimer, edgeTime);
    return;
  }
  m_nTicksOutside = 0;
  SetTimer(leftTimer, watchTime);
  SetTimer(idleTimer, watchTime);
}

// Above the bar, or between it and its edge.
bool CABarWndRoot::IsMouseNear() const {
  CRect zone;
  GetWindowRect(&zone);
  const CRect screen = GetMonitorRect(m_hMonitor);
  switch (m_status.m_nDockSide) {
    case CABarStatus::left:
      zone.left = screen.left;
      break;
    case CABarStatus::top:
      zone.top = screen.top;
      break;
    case CABarStatus::right:
      zone.right = screen.right + 1;
      break;
    default:
      zone.bottom = screen.bottom + 1;
  }
  CPoint point;
  GetCursorPos(&point);
  return zone.PtInRect(point) != FALSE;
}

bool CABarWndRoot::IsInUse() const {
  return m_nDialogs > 0 || m_subfolder.IsWindowVisible() || IsMouseNear();
}

void CABarWndRoot::OnTimer(UINT_PTR id) {
  if (id == settleTimer) {
    KillTimer(id);
    InsistOnPlace();
    return;
  }
  if (id == panelTimer) return LookAtPanels();
  if (id == edgeTimer) KillTimer(edgeTimer);
  if (!m_edge.HidesItself()) {
    KillTimer(id);
    return;
  }
  if (!m_bShown) {
    if (id != leftTimer && IsMouseNear()) ShowUp();
    return;
  }
  if (IsInUse()) {
    m_nTicksOutside = 0;
    return;
  }
  const HWND front = ::GetForegroundWindow();
  const bool isInFront = front == m_hWnd || ::IsChild(m_hWnd, front);
  if (id == leftTimer && front && !isInFront) HideOut();
  if (id == idleTimer && ++m_nTicksOutside >= ticksUntilHidden) HideOut();
}

void CABarWndRoot::ShowUp() {
  Slide(m_rcDocked);
  WatchMouse();
}

void CABarWndRoot::HideOut() {
  KillTimer(leftTimer);
  m_nTicksOutside = 0;
  Slide(m_edge.GetReserved());
}

// The window moves as a whole, past the edge of the screen.
void CABarWndRoot::Slide(const CRect& target) {
  CRect start;
  GetWindowRect(&start);
  const bool grows = target.Width() > start.Width() || target.Height() > start.Height();
  const CSize way(target.left + target.right - start.left - start.right,
                  target.top + target.bottom - start.top - start.bottom);
  if (grows) {
    start = target - CPoint(way);
    PlaceAt(start);
  }
  const DWORD duration = grows ? slideIn : slideOut, began = GetTickCount();
  for (DWORD passed = 0; passed < duration; passed = GetTickCount() - began) {
    const auto part = [&](int length) {
      return static_cast<int>(passed) * length / static_cast<int>(duration);
    };
    PlaceAt(start + CPoint(part(way.cx), part(way.cy)));
    UpdateWindow();
    Sleep(10);
  }
  PlaceAt(target);
  m_bShown = grows;
}

void CABarWndRoot::FollowFullScreenWindow(bool opened) {
  constexpr UINT onlyOrder = SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE;
  if (opened) {
    m_windowAbove = ::GetWindow(m_hWnd, GW_HWNDPREV);
    SetWindowPos(&wndBottom, 0, 0, 0, 0, onlyOrder);
  } else if (m_status.m_bAlwaysOnTop || m_edge.HidesItself()) {
    SetWindowPos(&wndTopMost, 0, 0, 0, 0, onlyOrder);
  } else if (::IsWindow(m_windowAbove)) {
    ::SetWindowPos(m_hWnd, m_windowAbove, 0, 0, 0, 0, onlyOrder);
  }
  if (!opened) m_windowAbove = nullptr;
}
