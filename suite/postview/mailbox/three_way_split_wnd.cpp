/*
 * Lays out a child window as a left pane beside an upper and a lower one. The outer splitter has
 * two columns, and the inner one, with two rows, fills the right column. Remembered sizes have to
 * be set before the client is created or the layout is reset, since those steps apply them. Later
 * size changes are limited so that the panes keep a least size.
 */
#include "suite/postview/mailbox/three_way_split_wnd.h"

IMPLEMENT_DYNAMIC(CMDI3WaySplitWnd, CToolBarMDIChildWnd)

BEGIN_MESSAGE_MAP(CMDI3WaySplitWnd, CToolBarMDIChildWnd)
ON_WM_WINDOWPOSCHANGING()
ON_WM_SIZE()
END_MESSAGE_MAP()

static constexpr int leastWidth = 50;
static constexpr int leastHeight = 50;
static constexpr int leastOuterHeight = 100;

CWnd* CMDI3WaySplitWnd::GetActivePane() {
  CWnd* const pane = m_outer.GetActivePane();
  // Any other answer of the outer splitter, null included, passes the question on to the inner
  // one.
  return pane && pane == GetLeftPane() ? pane : m_inner.GetActivePane();
}

void CMDI3WaySplitWnd::GetSplitterSizes(int& leftWidth, int& upperHeight) const {
  int minimum = 0;
  m_outer.GetColumnInfo(0, leftWidth, minimum);
  m_inner.GetRowInfo(0, upperHeight, minimum);
}

// Just remembers the sizes; nothing moves until OnCreateClient or ResetLayout uses them.
void CMDI3WaySplitWnd::SetSplitterSizes(int leftWidth, int upperHeight) {
  m_nLeftWidth = leftWidth;
  m_nUpperHeight = upperHeight;
}

BOOL CMDI3WaySplitWnd::OnCreateClient(LPCREATESTRUCT, CCreateContext* context) {
  CRect area;
  GetClientRect(area);
  // The window may have been larger then; the other pane is to be seen as well.
  const auto choose = [](int remembered, int room, int usual) {
    // At most three quarters of the room are accepted: of 800, a remembered 600 is kept, but 700
    // gives way to the usual size.
    return remembered > 0 && remembered <= room * 3 / 4 ? remembered : usual;
  };
  constexpr int folderNames = 170;  // with the numbers of their unread messages
  // A fifth of the width, but at least 170 as long as that is no more than a third. A width of 900
  // gives 180, 600 gives 170, and 300 gives 100.
  const int usualLeft = std::max(area.Width() / 5, std::min(folderNames, area.Width() / 3));
  const int left = choose(m_nLeftWidth, area.Width(), usualLeft);
  const int upper = choose(m_nUpperHeight, area.Height(), area.Height() / 2);

  if (!m_outer.CreateStatic(this, 1, 2) ||
      !m_outer.CreateView(0, 0, m_pLeftClass, CSize(left, area.Height()), context)) {
    return FALSE;
  }
  m_outer.SetColumnInfo(0, left, leastWidth);
  m_outer.SetRowInfo(0, area.Height(), leastOuterHeight);

  const CSize upperSize(area.Width() - left, upper);
  const CSize lowerSize(area.Width() - left, area.Height() - upper);
  // The inner splitter stands in for a view, so it must be a child of the outer one and bear the
  // ID of the cell it fills.
  if (!m_inner.CreateStatic(&m_outer, 2, 1, WS_CHILD | WS_VISIBLE | WS_BORDER,
                            static_cast<UINT>(m_outer.IdFromRowCol(0, 1)))) {
    return FALSE;
  }
  m_outer.SetColumnInfo(1, 0, leastWidth);
  if (!m_inner.CreateView(0, 0, m_pUpperClass, upperSize, context) ||
      !m_inner.CreateView(1, 0, m_pLowerClass, lowerSize, context)) {
    return FALSE;
  }
  m_inner.SetRowInfo(0, upper, leastHeight);
  m_inner.SetRowInfo(1, lowerSize.cy, leastHeight);
  return TRUE;
}

void CMDI3WaySplitWnd::ResetLayout() {
  CRect area;
  GetClientRect(area);
  // The ideal size 0 does no harm: a splitter gives its last column or row whatever room is left.
  m_outer.SetColumnInfo(1, 0, leastWidth);
  m_outer.SetColumnInfo(0, m_nLeftWidth == none ? area.Width() * 3 / 10 : m_nLeftWidth, leastWidth);
  m_inner.SetRowInfo(1, 0, leastHeight);
  m_inner.SetRowInfo(0, m_nUpperHeight == none ? area.Height() / 2 : m_nUpperHeight, leastHeight);
  m_outer.RecalcLayout();
  m_inner.RecalcLayout();
  RedrawWindow();
}

// A window that gets lower takes the room from the upper pane before the lower one is gone.
void CMDI3WaySplitWnd::OnSize(UINT kind, int width, int height) {
  CToolBarMDIChildWnd::OnSize(kind, width, height);
  // Sizes also arrive before the inner splitter has been created, and then there are no rows to
  // ask.
  if (kind == SIZE_MINIMIZED || !m_inner.m_hWnd) return;
  constexpr int leastLower = 90;
  CRect panes;
  m_inner.GetClientRect(panes);
  int upper = 0, minimum = 0;
  m_inner.GetRowInfo(0, upper, minimum);
  // With 300 high panes the upper one may have 210, so 250 is cut to that. With 120 the difference
  // of 30 is too little and leastHeight, 50, counts.
  const int room = std::max(panes.Height() - leastLower, leastHeight);
  if (panes.Height() <= 0 || upper <= room) return;
  m_inner.SetRowInfo(0, room, leastHeight);
  m_inner.RecalcLayout();
}

// Not smaller than its panes. The edge that isn't being dragged stays where it is.
void CMDI3WaySplitWnd::OnWindowPosChanging(WINDOWPOS* position) {
  CToolBarMDIChildWnd::OnWindowPosChanging(position);
  if ((position->flags & SWP_NOSIZE) || IsIconic() || !m_inner.m_hWnd) return;
  CRect now, frame(0, 0, 0, 0);
  GetWindowRect(now);
  // A child window's new position is given in its parent's coordinates, so the present one is
  // converted before they are compared.
  GetParent()->ScreenToClient(now);
  // Starting from an empty rectangle, this leaves the size of the borders and caption alone.
  CalcWindowRect(frame);
  const int width = frame.Width() + m_outer.GetMinimumSize().cx;
  CRect area, panes;
  GetClientRect(area);
  m_outer.GetWindowRect(panes);
  // What the client area has beyond the outer splitter is taken up by bars and has to be added to
  // the least height.
  const int bars = std::max(area.Height() - panes.Height(), 0);
  const int height = frame.Height() + m_inner.GetMinimumSize().cy + bars;
  if (position->cx < width) {
    // A changed left side means the left edge is dragged. With a least width of 300, a window from
    // 100 to 450 dragged to x 250 and width 200 gets x 150 and width 300, so its right edge stays
    // at 450.
    if (position->x > now.left) position->x -= width - position->cx;
    position->cx = width;
  }
  if (position->cy < height) {
    if (position->y > now.top) position->y -= height - position->cy;
    position->cy = height;
  }
}
