/*
 * Keeps the panes of a splitter at their minimum sizes in two ways: a drag gets narrower limits as
 * soon as it starts, and a resize of the whole window is raised to the sum of the minimums. The
 * focus is noted before the drag and given back after it.
 */
#include "suite/postview/widgets/focused_splitter_wnd.h"

#include <numeric>

BEGIN_MESSAGE_MAP(CFocusedSplitterWnd, CSplitterWnd)
ON_WM_WINDOWPOSCHANGING()
END_MESSAGE_MAP()

CSize CFocusedSplitterWnd::GetMinimumSize() const {
  // Starts at -gap because n panes have only n - 1 gaps: three panes of 50 with a gap of 7 give -7
  // + 3 * 57 = 164.
  const auto sum = [](const std::vector<CRowColInfo>& panes, int gap) {
    return std::accumulate(panes.begin(), panes.end(), -gap, [gap](int size, const auto& pane) {
      return size + pane.nMinSize + gap;
    });
  };
  return {sum(m_pColInfo, m_cxSplitterGap) + 2 * m_cxBorder,
          sum(m_pRowInfo, m_cySplitterGap) + 2 * m_cyBorder};
}

// In client coordinates, like m_rectLimit.
CRect CFocusedSplitterWnd::PaneArea(int row, int column) const {
  CRect area(0, 0, 0, 0);
  if (const CWnd* const pane = GetPane(row, column)) pane->GetWindowRect(area);
  ScreenToClient(area);
  return area;
}

void CFocusedSplitterWnd::StartTracking(int hit) {
  // Read before the base class runs, which takes the focus for the drag and also sets the
  // m_rectLimit that LimitTracking then narrows.
  m_hFocus = ::GetFocus();
  CSplitterWnd::StartTracking(hit);
  if (IsTracking()) LimitTracking(hit);
}

void CFocusedSplitterWnd::LimitTracking(int hit) {
  // Intersections are numbered 15 to a row: splitterIntersection1 + 17 is row 1, column 2, and
  // moves both bars.
  const bool both = hit >= splitterIntersection1;
  const auto minimum = [](const std::vector<CRowColInfo>& panes, int index) {
    return panes[static_cast<std::size_t>(index)].nMinSize;
  };
  if (both || hit < hSplitterBar1) {
    const int row = both ? (hit - splitterIntersection1) / 15 : hit - vSplitterBar1;
    m_rectLimit.top = PaneArea(row, 0).top + minimum(m_pRowInfo, row);
    m_rectLimit.bottom = PaneArea(row + 1, 0).bottom - minimum(m_pRowInfo, row + 1);
  }
  if (both || hit >= hSplitterBar1) {
    const int column = both ? (hit - splitterIntersection1) % 15 : hit - hSplitterBar1;
    m_rectLimit.left = PaneArea(0, column).left + minimum(m_pColInfo, column);
    m_rectLimit.right = PaneArea(0, column + 1).right - minimum(m_pColInfo, column + 1);
  }
  // In a window that is too small for all panes the bar can't move at all.
  m_rectLimit.bottom = std::max(m_rectLimit.bottom, m_rectLimit.top + m_rectTracker.Height());
  m_rectLimit.right = std::max(m_rectLimit.right, m_rectLimit.left + m_rectTracker.Width());
}

void CFocusedSplitterWnd::StopTracking(BOOL accept) {
  if (!IsTracking()) return;
  CSplitterWnd::StopTracking(accept);
  // The window may have been destroyed during the drag or lie outside this splitter; then the
  // focus stays where it is.
  if (::IsWindow(m_hFocus) && ::IsChild(m_hWnd, m_hFocus)) ::SetFocus(m_hFocus);
  m_hFocus = {};
}

void CFocusedSplitterWnd::OnWindowPosChanging(WINDOWPOS* position) {
  CSplitterWnd::OnWindowPosChanging(position);
  // Without a change of size cx and cy mean nothing.
  if (position->flags & SWP_NOSIZE) return;
  const CSize least = GetMinimumSize();
  position->cx = std::max<int>(position->cx, least.cx);
  position->cy = std::max<int>(position->cy, least.cy);
}
