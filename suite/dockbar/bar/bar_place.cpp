// Where the toolbar's window stands: at an edge or floating, and how it is dragged between them.
#include "suite/dockbar/bar/bar_button.h"
#include "suite/dockbar/bar/bar_window.h"
#include "suite/dockbar/resource.h"

namespace {

// Added once to the icon's width and once to its height, so it covers both sides together: a 16
// pixel icon gets a cell of 26.
constexpr int iconBorder = 10;
constexpr int dockingReach = 10;  // besides a button's width
constexpr int hiddenThickness = 2;

bool isHorizontal(int side) { return side == CABarStatus::top || side == CABarStatus::bottom; }

bool isFullWindowDragging() {
  BOOL on = FALSE;
  SystemParametersInfo(SPI_GETDRAGFULLWINDOWS, 0, &on, 0);
  return on != FALSE;
}

// The strip of so many pixels at one side of an area.
CRect stripOf(CRect area, int side, int thickness) {
  switch (side) {
    case CABarStatus::left:
      area.right = area.left + thickness;
      break;
    case CABarStatus::top:
      area.bottom = area.top + thickness;
      break;
    case CABarStatus::right:
      area.left = area.right - thickness;
      break;
    default:
      area.top = area.bottom - thickness;
  }
  return area;
}

// Shifts a rectangle back onto the screen without changing its size. What sticks out at the left
// or top pushes it one way, what sticks out at the right or bottom the other: on a screen from 0
// to 1920, a place from 1900 to 2000 moves by -80, to 1820 to 1920.
CRect movedInto(CRect place, const CRect& screen) {
  place.OffsetRect(
      std::max<int>(0, screen.left - place.left) - std::max<int>(0, place.right - screen.right),
      std::max<int>(0, screen.top - place.top) - std::max<int>(0, place.bottom - screen.bottom));
  return place;
}

CRect workAreaOf(HMONITOR monitor) {
  MONITORINFO info{};
  info.cbSize = sizeof info;
  return GetMonitorInfo(monitor, &info) ? CRect(info.rcWork) : CRect();
}

CPoint mouse() {
  CPoint point;
  GetCursorPos(&point);
  return point;
}

}  // namespace

// --- Sizes ---

CSize CABarWndRoot::GetCellSize() const {
  const BOOL large = m_status.m_bLargeButtons;
  return {GetSystemMetrics(large ? SM_CXICON : SM_CXSMICON) + iconBorder,
          GetSystemMetrics(large ? SM_CYICON : SM_CYSMICON) + iconBorder};
}

// The origin can be negative, when a monitor stands left of or above the primary one, so callers
// must use its left and top and not assume 0.
CRect CABarWndRoot::GetVirtualScreen() const {
  return {CPoint(GetSystemMetrics(SM_XVIRTUALSCREEN), GetSystemMetrics(SM_YVIRTUALSCREEN)),
          CSize(GetSystemMetrics(SM_CXVIRTUALSCREEN), GetSystemMetrics(SM_CYVIRTUALSCREEN))};
}

// An empty rectangle means that the monitor is gone. PlaceDocked relies on that to find another
// one.
CRect CABarWndRoot::GetMonitorRect(HMONITOR monitor) {
  MONITORINFO info{};
  info.cbSize = sizeof info;
  return GetMonitorInfo(monitor, &info) ? CRect(info.rcMonitor) : CRect();
}

// Some hosts count the strip that the bar itself has reserved, which goes with its edge when the
// screen changes its size, and some tell that late. All else at this edge is a panel of the host.
CRect CABarWndRoot::GetFreeArea(HMONITOR monitor) const {
  const CRect screen = GetMonitorRect(monitor);
  CRect area = m_edge.GetFree(screen);
  const CRect& reserved = m_edge.GetReserved();
  // On another monitor, or with nothing reserved, no strip of the bar's own can be in the measured
  // area.
  if (monitor != m_hMonitor || reserved.IsRectEmpty()) return area;
  // Puts a measured edge back to where it would be without the bar's strip, moved along with the
  // screen. With 1886 to 1920 reserved at the right and the screen shrunk from 1920 to 1600, moved
  // is -320. The host may still tell 1886, or already 1566, and both become 1600. Another value is
  // a panel's edge and stays, except while the panels change: then the bar keeps the distance it
  // had.
  const auto giveBack = [this](LONG& edge, LONG outer, LONG inner, LONG moved) {
    if (m_bPanelsChange || edge == inner || edge == inner + moved) edge = outer + moved;
  };
  switch (m_edge.GetSide()) {
    case CABarStatus::left:
      giveBack(area.left, reserved.left, reserved.right, screen.left - m_rcScreen.left);
      break;
    case CABarStatus::top:
      giveBack(area.top, reserved.top, reserved.bottom, screen.top - m_rcScreen.top);
      break;
    case CABarStatus::right:
      giveBack(area.right, reserved.right, reserved.left, screen.right - m_rcScreen.right);
      break;
    default:
      giveBack(area.bottom, reserved.bottom, reserved.top, screen.bottom - m_rcScreen.bottom);
  }
  return area;
}

// The window rectangle around an empty client area is nothing but the borders, so its size is what
// they add to width and height.
CSize CABarWndRoot::FrameSize() const {
  CRect frame(0, 0, 0, 0);
  AdjustWindowRectEx(frame, GetStyle(), FALSE, GetExStyle());
  return frame.Size();
}

// Works out rows and columns for a side that the bar need not have yet, which lets OnMoving try
// one out during a drag. A floating bar may use the whole virtual screen and follows the stored
// layout. A docked one is limited by the free length of its edge: 1040 pixels without the frame
// hold 40 cells of 26.
BarGrid CABarWndRoot::GridAt(int side, HMONITOR monitor) const {
  const CSize cell = GetCellSize(), frame = FrameSize();
  const bool floats = side == CABarStatus::floating;
  const CSize room = (floats ? GetVirtualScreen() : GetFreeArea(monitor)).Size() - frame;
  // At least one cell each way, even when the frame leaves no room, so that the grid never gets a
  // limit of zero.
  const BarGrid most{std::max(1, room.cx / cell.cx), std::max(1, room.cy / cell.cy)};
  if (floats) return floatingGrid(GetLinkCount(), m_status.m_nLayout, most);
  const bool horizontal = isHorizontal(side);
  return dockedGrid(GetLinkCount(), horizontal, horizontal ? most.columns : most.rows);
}

CRect CABarWndRoot::GetFloatingRect() const {
  const BarGrid grid = GridAt(CABarStatus::floating, m_hMonitor);
  const CSize cell = GetCellSize(), frame = FrameSize();
  return {m_status.m_position,
          CSize(grid.columns * cell.cx + frame.cx, grid.rows * cell.cy + frame.cy)};
}

// The strip runs along the whole free edge however few buttons there are. The grid decides its
// thickness alone: two rows of 26 make 52 pixels and the frame.
CRect CABarWndRoot::GetDockedRect(int side, HMONITOR monitor) const {
  const BarGrid grid = GridAt(side, monitor);
  const CSize cell = GetCellSize(), frame = FrameSize();
  const int thickness =
      isHorizontal(side) ? grid.rows * cell.cy + frame.cy : grid.columns * cell.cx + frame.cx;
  return stripOf(GetFreeArea(monitor), side, thickness);
}

CRect CABarWndRoot::GetButtonRect(int position) const {
  const CSize cell = GetCellSize();
  // A negative position stands for the cell behind the last button.
  const CPoint place = buttonCell(GridAt(m_status.m_nDockSide, m_hMonitor),
                                  position < 0 ? GetButtonCount() : position);
  return {CPoint(place.x * cell.cx, place.y * cell.cy), cell};
}

CRect CABarWndRoot::GetStaticRect() const {
  constexpr int height = 16;
  const CSize cell = GetCellSize();
  // In a bar at the left or right the text stands in the column, from the fourth cell to the
  // twelfth. Otherwise it lies beside the logo, 16 pixels high and centred: in a cell of 26 it
  // goes from 5 to 21.
  if (IsDocked() && !isHorizontal(m_status.m_nDockSide))
    return {0, 4 * cell.cy, cell.cx, 12 * cell.cy};
  const int top = (cell.cy - height) / 2;
  return {logoCells * cell.cx, top, emptyBarColumns * cell.cx, top + height};
}

// --- Arranging ---

void CABarWndRoot::Resize() {
  // Comes first, because the grid is worked out from the links while ArrangeButtons walks through
  // the buttons: both counts should agree by then.
  MatchButtons();
  if (m_status.m_bHidden) return;  // it takes no room meanwhile
  if (IsDocked()) {
    PlaceDocked();
  } else {
    PlaceFloating();
  }
  RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

void CABarWndRoot::ResizeAll() {
  Resize();
  if (m_subfolder.IsWindowVisible()) m_subfolder.Resize();
}

// The grid comes from the caller and need not be the one for the current side. The logo takes its
// cells side by side or on top of each other, as the grid says.
void CABarWndRoot::ArrangeButtons(const BarGrid& grid) {
  const CSize cell = GetCellSize();
  m_logo.MoveWindow(0, 0, cell.cx * (grid.hasFlatLogo() ? logoCells : 1),
                    cell.cy * (grid.hasFlatLogo() ? 1 : logoCells));
  for (int i = 0; i < GetButtonCount(); ++i) {
    const CPoint place = buttonCell(grid, i);
    GetButton(i)->MoveWindow(place.x * cell.cx, place.y * cell.cy, cell.cx, cell.cy);
  }
}

// WM_WINDOWPOSCHANGING is left out, so OnWindowPosChanging can't take the bar's own move for the
// end of a drag. OnWindowPosChanged still hears of it.
void CABarWndRoot::PlaceAt(const CRect& place) {
  SetWindowPos(nullptr, place.left, place.top, place.Width(), place.Height(),
               SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOSENDCHANGING);
}

void CABarWndRoot::PlaceFloating() {
  ArrangeButtons(GridAt(CABarStatus::floating, m_hMonitor));
  const CRect place = movedInto(GetFloatingRect(), GetVirtualScreen());
  // A place that isn't known yet stays so, instead of being replaced by wherever the window was
  // put.
  if (m_status.IsPlaceKnown()) m_status.m_position = place.TopLeft();
  TakePlace(place);
}

void CABarWndRoot::TakePlace(const CRect& place) {
  m_nRequestsLeft = mostRequests;
  PlaceAt(place);
  SetTimer(settleTimer, settleTime);
}

// A docked bar must stand exactly at its strip. A floating one may be anywhere the user likes, so
// its size alone is compared. While it is hidden, dragged or out of sight, no place counts as
// wrong.
bool CABarWndRoot::IsMisplaced() const {
  if (!m_bShown || m_bMoving || !IsWindowVisible()) return false;
  CRect place;
  GetWindowRect(&place);
  return IsDocked() ? place != m_rcDocked : place.Size() != GetFloatingRect().Size();
}

void CABarWndRoot::InsistOnPlace() {
  if (!IsMisplaced() || m_nRequestsLeft == 0) return;
  // Counts down before asking. PlaceAt leads to OnWindowPosChanged, which sets the timer again if
  // the place is still wrong, and without this count a host that insists as well would keep both
  // busy for ever.
  --m_nRequestsLeft;
  PlaceAt(IsDocked() ? m_rcDocked : GetFloatingRect());
}

// Finds the monitor, reserves the strip and then moves the window into it. It may run again at any
// time, as OnEdgeNotice and LookAtPanels do.
void CABarWndRoot::PlaceDocked() {
  const int side = m_status.m_nDockSide;
  if (GetMonitorRect(m_hMonitor).IsRectEmpty()) {  // it was unplugged
    // The old strip tells which of the remaining monitors is nearest. What was reserved belonged
    // to the lost screen and must not be given back on this one.
    m_hMonitor = MonitorFromRect(m_rcDocked, MONITOR_DEFAULTTONEAREST);
    m_edge.ForgetReserved();
  }
  m_edge.Register(m_hWnd);
  const BOOL hides = m_status.m_bAutoHide && m_edge.HideAt(side);
  // GetDockedRect still needs the former m_rcScreen to see how far the edge has moved, so the new
  // screen is stored after it. If the screen differs when read again, the strip may mix two sizes,
  // and neither is kept.
  const CRect screen = GetMonitorRect(m_hMonitor), docked = GetDockedRect(side, m_hMonitor);
  if (screen != GetMonitorRect(m_hMonitor)) return;  // it changes right now, and that is told next
  m_rcDocked = docked;
  m_rcScreen = screen;
  // A bar that hides itself reserves just a thin strip, while m_rcDocked keeps the full one for
  // when it is out. Otherwise the strip that was granted becomes the bar's place, which may differ
  // from the wish.
  const CRect wish = hides ? stripOf(m_rcDocked, side, hiddenThickness) : m_rcDocked;
  if (!m_edge.IsRegistered() || m_edge.GetReserved() != wish) {
    const CRect granted = m_edge.Reserve(side, wish);
    if (!hides) m_rcDocked = granted;
  }
  ArrangeButtons(GridAt(side, m_hMonitor));
  TakePlace(m_rcDocked);
  if (!hides) return;
  m_bShown = TRUE;
  WatchMouse();
}

void CABarWndRoot::Dock(BOOL whereMouseIs) {
  if (!IsDocked()) return;
  // Docking measures the edge anew: with the flag still set, GetFreeArea would keep the old
  // distance.
  m_bPanelsChange = FALSE;
  if (whereMouseIs || !m_hMonitor) m_hMonitor = MonitorFromPoint(mouse(), MONITOR_DEFAULTTONEAREST);
  Resize();
  SetAlwaysOnTop();
}

void CABarWndRoot::Float() {
  // The side changes first, since Resize and SetAlwaysOnTop go by it. A bar that was hidden at its
  // edge counts as out from here on, or IsMisplaced would pass over it.
  m_status.m_nDockSide = CABarStatus::floating;
  m_edge.Unregister();
  m_bShown = TRUE;
  Resize();
  SetAlwaysOnTop();
}

void CABarWndRoot::ShowAtStart(bool toFront) {
  if (IsDocked()) {
    Dock(TRUE);
  } else {
    const CRect screen = GetVirtualScreen(), size = GetFloatingRect();
    // Without a known place it starts near the lower right corner: on a screen of 1920 by 1080, a
    // bar of 300 by 40 gets its left at 1580 and its top at 1000. A bar too wide for that starts
    // at the left edge.
    if (!m_status.IsPlaceKnown())
      m_status.m_position = {
          std::max<int>(screen.left, screen.right - size.Height() - size.Width()),
          screen.bottom - 2 * size.Height()};
    Resize();
  }
  if (m_status.m_bHidden) {
    HideToTray();
  } else {
    // Without the keyboard, one that floats may lie behind the window in front.
    ShowWindow(toFront && !IsDocked() ? SW_SHOW : SW_SHOWNA);
  }
}

// --- Dragging ---

// With the mouse on the screen, one of its edges or CABarStatus::floating.
int CABarWndRoot::GetDockingSide(CPoint point) const {
  const CRect area = workAreaOf(MonitorFromPoint(point, MONITOR_DEFAULTTONEAREST));
  const int reach = GetCellSize().cx + dockingReach;
  // The order decides in the corners: top goes before left and right, and these before bottom.
  // With cells of 26 the reach is 36, so in a work area of 1920 by 1040 the point (10, 20) gives
  // top and (1900, 1030) gives right.
  if (point.y < area.top + reach) return CABarStatus::top;
  if (point.x < area.left + reach) return CABarStatus::left;
  if (point.x > area.right - reach) return CABarStatus::right;
  if (point.y > area.bottom - reach) return CABarStatus::bottom;
  return CABarStatus::floating;
}

void CABarWndRoot::OnLButtonDown(UINT, CPoint point) {
  m_subfolder.Hide();
  // Set before the system's move loop starts, as the handlers that run inside it ask for this
  // flag.
  m_bMoving = TRUE;
  ClientToScreen(&point);
  // Pretends that the title bar was pressed, which lets the system drag a window that has none.
  // The call returns when the drag is over, so the keys below are read at its end.
  SendMessage(WM_NCLBUTTONDOWN, HTCAPTION, MAKELPARAM(point.x, point.y));
  m_bMoving = FALSE;
  const auto isHeld = [](int key) { return GetKeyState(key) < 0; };
  if (isHeld(VK_CONTROL) && isHeld(VK_MENU) && isHeld(VK_SHIFT)) ShutDownManager();
}

void CABarWndRoot::OnLButtonUp(UINT, CPoint) {
  m_subfolder.Hide();
  m_bMoving = FALSE;
  SetCursor(LoadCursor(nullptr, IDC_ARROW));
}

LRESULT CABarWndRoot::OnNcHitTest(CPoint point) {
  if (m_edge.HidesItself() && !m_bShown) WatchMouse();
  // A docked bar offers no border to pull at. A floating one can be sized at its left and right
  // alone, because its height follows from its width; corners count as the side they belong to.
  if (IsDocked()) return HTCLIENT;
  switch (CWndBtnHolder::OnNcHitTest(point)) {
    case HTLEFT:
    case HTTOPLEFT:
    case HTBOTTOMLEFT:
      return HTLEFT;
    case HTRIGHT:
    case HTTOPRIGHT:
    case HTBOTTOMRIGHT:
      return HTRIGHT;
    default:
      return HTCLIENT;
  }
}

void CABarWndRoot::OnMoving(UINT edge, LPRECT place) {
  CWndBtnHolder::OnMoving(edge, place);
  if (!m_status.m_bDockable) return;
  const CPoint point = mouse();
  const int side = GetDockingSide(point);
  const HMONITOR monitor = MonitorFromPoint(point, MONITOR_DEFAULTTONEAREST);
  CRect next = place;
  if (side != CABarStatus::floating) {
    next = GetDockedRect(side, monitor);
  } else if (IsDocked() || next.Size() != GetFloatingRect().Size()) {
    next = CRect(point, GetFloatingRect().Size());
  }
  // With outlines the window itself doesn't change until the drag ends, so its buttons must stay
  // as they are.
  if (isFullWindowDragging()) ArrangeButtons(GridAt(side, monitor));
  *place = movedInto(next, GetVirtualScreen());
}

void CABarWndRoot::OnSizing(UINT edge, LPRECT place) {
  const CSize cell = GetCellSize();
  const int width = place->right - place->left - FrameSize().cx;
  // Rounds to the nearest whole column, from one up to a single row with all links and the logo.
  // With cells of 26, a width of 120 gives (120 + 13) / 26 = 5 columns, and 116 gives 4.
  m_status.m_nLayout = std::clamp((width + cell.cx / 2) / cell.cx, 1, GetLinkCount() + logoCells);
  const CSize size = GetFloatingRect().Size();
  // The side that isn't pulled stays where it is.
  if (edge == WMSZ_LEFT) {
    place->left = place->right - size.cx;
  } else {
    place->right = place->left + size.cx;
  }
  place->bottom = place->top + size.cy;
  m_bSized = TRUE;
}

// Less than its frame is left of a bar that hides itself.
void CABarWndRoot::OnGetMinMaxInfo(MINMAXINFO* limits) {
  CWndBtnHolder::OnGetMinMaxInfo(limits);
  limits->ptMinTrackSize = {hiddenThickness, hiddenThickness};
}

// At the end of a drag the bar changes its side.
void CABarWndRoot::OnWindowPosChanging(WINDOWPOS* position) {
  CWndBtnHolder::OnWindowPosChanging(position);
  if (!m_status.m_bDockable || !m_bMoving) return;
  const bool isHeld = GetKeyState(VK_LBUTTON) < 0;
  const int side = GetDockingSide(mouse());
  // When whole windows are dragged, this arrives with each move, and the drag lasts until the
  // button is released. With outlines it comes at the end.
  if (isFullWindowDragging() && isHeld) return;
  // Cleared before the bar is placed: IsMisplaced and KeepFloatingPlace do nothing while it is
  // set.
  m_bMoving = FALSE;
  // It floated before and still does, so the system's move goes through unchanged.
  if (side == CABarStatus::floating && !IsDocked()) return;
  if (side == CABarStatus::floating) {
    m_status.m_position = CPoint(position->x, position->y);
    Float();
  } else {
    m_status.m_nDockSide = side;
    Dock(TRUE);
  }
  position->flags |= SWP_NOMOVE | SWP_NOSIZE;  // the place is taken
}

void CABarWndRoot::OnWindowPosChanged(WINDOWPOS* position) {
  CWndBtnHolder::OnWindowPosChanged(position);
  if (IsMisplaced()) SetTimer(settleTimer, settleTime);
  if (IsDocked()) {
    m_edge.PositionChanged();
    return;
  }
  // After sizing, the buttons are arranged once the window has its new size, and the flag is
  // cleared so that plain moves don't arrange them again.
  if (std::exchange(m_bSized, FALSE)) ArrangeButtons(GridAt(CABarStatus::floating, m_hMonitor));
  KeepFloatingPlace();
}

void CABarWndRoot::KeepFloatingPlace() {
  // During a drag the rectangle may be that of an edge being tried out, which must not be stored
  // as the floating place.
  if (!IsWindowVisible() || m_bMoving) return;
  CRect place;
  GetWindowRect(&place);
  m_status.m_position = place.TopLeft();
}

// The computer may be switched off before the toolbar ends.
LRESULT CABarWndRoot::OnExitSizeMove(WPARAM, LPARAM) {
  // KeepFloatingPlace returns early while this is set.
  m_bMoving = FALSE;
  if (!IsDocked()) KeepFloatingPlace();
  m_status.Save();
  return 0;
}

// While a screen changes its size, hosts tell for a moment of strips that aren't there. A bar that
// left them free would cover them with its own strip, and nobody could see any more that they went.
void CABarWndRoot::WaitForPanels() {
  m_bPanelsChange = TRUE;
  // No real area equals an empty one, so LookAtPanels needs at least two looks before it believes
  // the host.
  m_rcTold.SetRectEmpty();
  SetTimer(panelTimer, panelTime);
}

void CABarWndRoot::LookAtPanels() {
  const CRect told = m_edge.GetFree(GetMonitorRect(m_hMonitor));
  // The area counts as settled when two looks in a row agree. Until then the timer goes on and the
  // bar keeps its distance.
  if (told != std::exchange(m_rcTold, told)) return;
  KillTimer(panelTimer);
  m_bPanelsChange = FALSE;
  if (IsDocked()) PlaceDocked();
}

LRESULT CABarWndRoot::OnEdgeNotice(WPARAM notice, LPARAM data) {
  if (notice == ABN_FULLSCREENAPP) {
    FollowFullScreenWindow(data != 0);
  } else if ((notice == ABN_STATECHANGE || notice == ABN_POSCHANGED) && IsDocked()) {
    // Comes before PlaceDocked, which then keeps the bar's distance instead of trusting what the
    // host tells at this moment.
    WaitForPanels();
    PlaceDocked();
  }
  return 0;
}
