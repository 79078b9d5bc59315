/*
 * Keeps a grid of child windows in place and lets the bars between them be dragged, moved by keys
 * or, in a dynamic splitter, made and removed. A pane's row and column are held only in its
 * control ID, which is what GetPane and IsChildPane work from. Wished sizes go into nIdealSize,
 * RecalcLayout turns them into nCurSize, and PaneRect derives from these the places that painting,
 * hit testing and dragging use. A drag runs from StartTracking through OnMouseMove to
 * StopTracking, which stores the new wish and lays out again.
 */
#include "platform/windows/framework/documents/splitter.h"

#include "platform/windows/framework/app.h"
#include "platform/windows/framework/documents/document.h"

IMPLEMENT_DYNCREATE(CSplitterWnd, CWnd)

BEGIN_MESSAGE_MAP(CSplitterWnd, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_CANCELMODE()
ON_WM_KEYDOWN()
ON_WM_SETCURSOR()
END_MESSAGE_MAP()

CSplitterWnd::CSplitterWnd()
    : m_cxSplitter(7),
      m_cySplitter(7),
      m_cxSplitterGap(7),
      m_cySplitterGap(7),
      m_cxBorder(2),
      m_cyBorder(2) {}

// ---- Making ------------------------------------------------------------------------------------

BOOL CSplitterWnd::CreateStatic(CWnd* parent, int rows, int columns, DWORD style, UINT id) {
  // IdFromRowCol gives a row 16 numbers, so a seventeenth column would share its ID with the first
  // pane of the next row.
  if (rows < 1 || columns < 1 || rows > 16 || columns > 16) return FALSE;
  // With the maximum equal to the count, SplitRow and SplitColumn refuse to add anything.
  m_nRows = m_nMaxRows = rows;
  m_nCols = m_nMaxCols = columns;
  return CreateCommon(parent, CSize(0, 0), style, id);
}

BOOL CSplitterWnd::Create(CWnd* parent, int maxRows, int maxColumns, SIZE minimum,
                          CCreateContext* context, DWORD style, UINT id) {
  // Values out of range are pulled in, not refused: 5 becomes 2 and 0 becomes 1.
  m_nMaxRows = std::clamp(maxRows, 1, 2);
  m_nMaxCols = std::clamp(maxColumns, 1, 2);
  m_nRows = m_nCols = 1;
  m_pDynamicViewClass = context ? context->m_pNewViewClass : nullptr;
  // Every pane scrolls by itself.
  if (!CreateCommon(parent, minimum, (style | SPLS_DYNAMIC_SPLIT) & ~(WS_HSCROLL | WS_VSCROLL), id))
    return FALSE;
  // The context is passed on, so CreateView does not send WM_INITIALUPDATE here. Without a view
  // class the splitter starts with no pane at all.
  if (m_pDynamicViewClass && !CreateView(0, 0, m_pDynamicViewClass, CSize(0, 0), context)) {
    DestroyWindow();
    return FALSE;
  }
  return TRUE;
}

BOOL CSplitterWnd::CreateCommon(CWnd* parent, SIZE minimum, DWORD style, UINT id) {
  // The arrays have the size of the maximum, not of the count. A split then only raises the count
  // and finds its entry ready, with the minimum as its first wish.
  m_pColInfo.assign(static_cast<std::size_t>(m_nMaxCols),
                    {static_cast<int>(minimum.cx), static_cast<int>(minimum.cx), 0});
  m_pRowInfo.assign(static_cast<std::size_t>(m_nMaxRows),
                    {static_cast<int>(minimum.cy), static_cast<int>(minimum.cy), 0});
  // A splitter inside another has no border of its own; the outer pane may ask for one.
  const bool inside = dynamic_cast<CSplitterWnd*>(parent) != nullptr;
  if (inside && !(style & WS_BORDER)) m_cxBorder = m_cyBorder = 0;
  const LPCSTR kind = AfxRegisterWndClass(CS_DBLCLKS, ::LoadCursor(nullptr, IDC_ARROW));
  // WS_BORDER is taken out because OnPaint draws the border itself, inside the client area. The
  // empty rectangle is harmless, since OnSize lays the panes out once there is a real size.
  return CWnd::CreateEx(0, kind, nullptr,
                        (style & ~WS_BORDER) | WS_CHILD | WS_CLIPCHILDREN | WS_CLIPSIBLINGS,
                        CRect(0, 0, 0, 0), parent, id);
}

BOOL CSplitterWnd::CreateView(int row, int column, CRuntimeClass* viewClass, SIZE size,
                              CCreateContext* context) {
  // The place must lie inside the present counts and be free. That is why SplitRow and SplitColumn
  // raise their count before they call this.
  if (row < 0 || row >= m_nRows || column < 0 || column >= m_nCols || GetPane(row, column))
    return FALSE;
  CCreateContext fallback;
  if (!context) {
    // The new pane shows what the others show.
    CFrameWnd* const frame = GetParentFrame();
    CView* const view = frame ? frame->GetActiveView() : nullptr;
    fallback.m_pLastView = view;
    fallback.m_pCurrentDoc = view ? view->GetDocument() : nullptr;
    if (fallback.m_pCurrentDoc)
      fallback.m_pNewDocTemplate = fallback.m_pCurrentDoc->GetDocTemplate();
    context = &fallback;
  }
  auto& rowInfo = m_pRowInfo[static_cast<std::size_t>(row)];
  auto& columnInfo = m_pColInfo[static_cast<std::size_t>(column)];
  // A zero leaves the earlier wish alone; the splits pass CSize(0, 0) for this reason.
  if (size.cx) columnInfo.nIdealSize = size.cx;
  if (size.cy) rowInfo.nIdealSize = size.cy;

  // The class may make something that isn't a window. Such an object is deleted again, as nothing
  // else owns it.
  CObject* const made = viewClass->CreateObject();
  auto* const pane = dynamic_cast<CWnd*>(made);
  if (!pane) {
    delete made;
    return FALSE;
  }
  // The ID makes the window a pane, for GetPane finds it by nothing else. A CView turns the
  // WS_BORDER given here into a sunk edge.
  if (!pane->Create(nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_BORDER, CRect(CPoint(0, 0), size),
                    this, static_cast<UINT>(IdFromRowCol(row, column)), context))
    return FALSE;
  // A pane that comes later, when the others have been told, is told now.
  if (context == &fallback) pane->SendMessage(WM_INITIALUPDATE);
  return TRUE;
}

// ---- Panes -------------------------------------------------------------------------------------

int CSplitterWnd::IdFromRowCol(int row, int column) const {
  // Row 1, column 2 gives AFX_IDW_PANE_FIRST + 18, which IsChildPane takes apart again as 18 / 16
  // = 1 and 18 % 16 = 2.
  return static_cast<int>(AFX_IDW_PANE_FIRST) + row * 16 + column;
}
CWnd* CSplitterWnd::GetPane(int row, int column) const {
  return GetDlgItem(IdFromRowCol(row, column));
}

BOOL CSplitterWnd::IsChildPane(CWnd* window, int* row, int* column) const {
  // Climbs from the window to the direct child of this splitter, so a control deep inside a pane
  // counts as that pane. Row and column are written only on success.
  for (HWND each = window ? window->m_hWnd : HWND(); each; each = ::GetParent(each)) {
    if (::GetParent(each) != m_hWnd) continue;
    const int place = ::GetDlgCtrlID(each) - static_cast<int>(AFX_IDW_PANE_FIRST);
    if (place < 0 || place > 0xFF) return FALSE;
    if (row) *row = place / 16;
    if (column) *column = place % 16;
    return TRUE;
  }
  return FALSE;
}

void CSplitterWnd::GetRowInfo(int row, int& size, int& minimum) const {
  const auto& info = m_pRowInfo[static_cast<std::size_t>(row)];
  size = info.nCurSize;
  minimum = info.nMinSize;
}
// Writes the wish, while GetRowInfo reads the size in force. A new value therefore shows up there
// only after RecalcLayout. The row isn't checked and must be below the maximum.
void CSplitterWnd::SetRowInfo(int row, int size, int minimum) {
  auto& info = m_pRowInfo[static_cast<std::size_t>(row)];
  info.nIdealSize = size;
  info.nMinSize = minimum;
}
void CSplitterWnd::GetColumnInfo(int column, int& size, int& minimum) const {
  const auto& info = m_pColInfo[static_cast<std::size_t>(column)];
  size = info.nCurSize;
  minimum = info.nMinSize;
}
// Takes effect with the next RecalcLayout, as in SetRowInfo.
void CSplitterWnd::SetColumnInfo(int column, int size, int minimum) {
  auto& info = m_pColInfo[static_cast<std::size_t>(column)];
  info.nIdealSize = size;
  info.nMinSize = minimum;
}

// The frame's active view comes first; if it lies outside this splitter, the window with the focus
// is tried. What comes back is the window found, which may sit deeper than the pane itself.
CWnd* CSplitterWnd::GetActivePane(int* row, int* column) {
  CFrameWnd* const frame = GetParentFrame();
  CWnd* pane = frame ? frame->GetActiveView() : nullptr;
  if (!pane || !IsChildPane(pane, row, column)) pane = GetFocus();
  return pane && IsChildPane(pane, row, column) ? pane : nullptr;
}

// A view is activated through the frame, so that the frame's active view stays right. Other
// windows just get the focus, and an empty place changes nothing.
void CSplitterWnd::SetActivePane(int row, int column, CWnd* window) {
  CWnd* const pane = window ? window : GetPane(row, column);
  CFrameWnd* const frame = GetParentFrame();
  if (auto* const view = dynamic_cast<CView*>(pane); view && frame)
    frame->SetActiveView(view);
  else if (pane)
    pane->SetFocus();
}

BOOL CSplitterWnd::CanActivateNext(BOOL) {
  return GetActivePane() != nullptr && m_nRows * m_nCols > 1;
}

void CSplitterWnd::ActivateNext(BOOL previous) {
  int row = 0, column = 0;
  if (!GetActivePane(&row, &column)) return;
  const int count = m_nRows * m_nCols;
  // Panes are numbered row by row, and adding count - 1 is a step back without a negative number.
  // In a 2 x 2 grid, back from pane 0 is (0 + 3) % 4 = 3, which is row 1, column 1.
  const int next = (row * m_nCols + column + (previous ? count - 1 : 1)) % count;
  SetActivePane(next / m_nCols, next % m_nCols);
}

// ---- Splitting ---------------------------------------------------------------------------------

namespace {
// Adds a gap after each entry, so the result is where entry number count begins. With a first size
// of 100 and a gap of 7, entry 1 begins at 107. Closed entries still add their gap.
template <class Info>
int sizeUpTo(const std::vector<Info>& info, int count, int gap) {
  int size = 0;
  for (int i = 0; i < count; ++i) size += info[static_cast<std::size_t>(i)].nCurSize + gap;
  return size;
}
}  // namespace

BOOL CSplitterWnd::SplitRow(int top) {
  if (m_nRows >= m_nMaxRows || !m_pDynamicViewClass) return FALSE;
  auto& first = m_pRowInfo[0];
  // Both parts must reach the minimum after the bar has taken its share. With a size of 200, a
  // minimum of 50 and a gap of 7, top may be 50 to 143.
  if (top < first.nMinSize || first.nCurSize - top - m_cySplitterGap < first.nMinSize) return FALSE;
  // The old count is the index of the new row, and the raised one lets CreateView accept it.
  const int row = m_nRows++;
  for (int column = 0; column < m_nCols; ++column) {
    // If one pane fails, those already made in the new row are destroyed and the count goes back,
    // so the grid is never left half split.
    if (CreateView(row, column, m_pDynamicViewClass, CSize(0, 0), nullptr)) continue;
    while (column > 0) DeleteView(row, --column);
    --m_nRows;
    return FALSE;
  }
  // Only the first row needs a wish, because the new one is last and takes the rest.
  first.nIdealSize = top;
  RecalcLayout();
  return TRUE;
}

BOOL CSplitterWnd::SplitColumn(int left) {
  if (m_nCols >= m_nMaxCols || !m_pDynamicViewClass) return FALSE;
  auto& first = m_pColInfo[0];
  if (left < first.nMinSize || first.nCurSize - left - m_cxSplitterGap < first.nMinSize)
    return FALSE;
  const int column = m_nCols++;
  for (int row = 0; row < m_nRows; ++row) {
    // A failure is undone as in SplitRow, here from the row above the failed one upwards.
    if (CreateView(row, column, m_pDynamicViewClass, CSize(0, 0), nullptr)) continue;
    while (row > 0) DeleteView(--row, column);
    --m_nCols;
    return FALSE;
  }
  first.nIdealSize = left;
  RecalcLayout();
  return TRUE;
}

void CSplitterWnd::DeleteView(int row, int column) {
  CWnd* const pane = GetPane(row, column);
  if (!pane) return;
  // Activation moves on while the pane still exists, since ActivateNext needs its place to count
  // from.
  if (GetActivePane() == pane) ActivateNext();
  pane->DestroyWindow();
}

void CSplitterWnd::DeleteRow(int row) {
  // The last remaining row can't be deleted.
  if (m_nRows < 2) return;
  for (int column = 0; column < m_nCols; ++column) {
    // The pane has to go before the later ones are renumbered, or two windows would share an ID
    // for a while and GetPane could find the wrong one.
    DeleteView(row, column);
    for (int next = row + 1; next < m_nRows; ++next)
      if (CWnd* const pane = GetPane(next, column))
        pane->SetDlgCtrlID(IdFromRowCol(next - 1, column));
  }
  // Lowered only after the loop, which needs the old count to reach the last row, as does
  // ActivateNext.
  --m_nRows;
  RecalcLayout();
}

void CSplitterWnd::DeleteColumn(int column) {
  if (m_nCols < 2) return;
  for (int row = 0; row < m_nRows; ++row) {
    DeleteView(row, column);
    for (int next = column + 1; next < m_nCols; ++next)
      if (CWnd* const pane = GetPane(row, next)) pane->SetDlgCtrlID(IdFromRowCol(row, next - 1));
  }
  // The old count is needed up to here, as in DeleteRow.
  --m_nCols;
  RecalcLayout();
}

BOOL CSplitterWnd::DoKeyboardSplit() {
  // Where there is a bar already, it is picked up for the arrow keys to move; with bars in both
  // directions it is their crossing. Otherwise the single pane is halved in each direction that
  // the maximum allows, and a direction that allows none counts as done.
  if (m_nRows > 1 || m_nCols > 1)
    StartTracking(m_nRows > 1 ? (m_nCols > 1 ? static_cast<int>(splitterIntersection1)
                                             : static_cast<int>(vSplitterBar1))
                              : static_cast<int>(hSplitterBar1));
  else if (m_pDynamicViewClass)
    return (m_nMaxRows < 2 || SplitRow(m_pRowInfo[0].nCurSize / 2)) &&
           (m_nMaxCols < 2 || SplitColumn(m_pColInfo[0].nCurSize / 2));
  return m_bTracking;
}

// ---- Layout ------------------------------------------------------------------------------------

void CSplitterWnd::GetInsideRect(CRect& rect) const {
  GetClientRect(rect);
  rect.DeflateRect(m_cxBorder, m_cyBorder);
}

// Each gets its wish while there is room, the last one what is left; what would be smaller than its
// minimum isn't shown. The place of a last one that closes goes to the one before it, so that the
// bar between them stays in reach.
void CSplitterWnd::LayoutRowCol(std::vector<CRowColInfo>& info, int count, int size,
                                int gap) const {
  // Only nCurSize is written, so a wish that doesn't fit now comes back when the window grows.
  // Take a size of 300, a gap of 7 and a minimum of 50. A wish of 100 leaves 193 for the last one.
  // A wish of 260 leaves 33, which is too little, so the first gets 293 and the bar lies at 293 to
  // 300, still inside.
  int left = size;
  for (int i = 0; i < count; ++i) {
    CRowColInfo& each = info[static_cast<std::size_t>(i)];
    const bool last = i == count - 1;
    // The gaps can push left below zero, and std::clamp needs an upper bound that isn't under the
    // lower one.
    each.nCurSize = last ? std::max(left, 0) : std::clamp(each.nIdealSize, 0, std::max(left, 0));
    // A closed entry still uses up its gap below, so its bar remains and can be dragged open
    // again.
    if (!last && each.nCurSize < each.nMinSize) each.nCurSize = 0;
    left -= each.nCurSize + gap;
  }
  CRowColInfo& last = info[static_cast<std::size_t>(count - 1)];
  if (count > 1 && last.nCurSize < last.nMinSize)
    info[static_cast<std::size_t>(count - 2)].nCurSize += std::exchange(last.nCurSize, 0);
}

CRect CSplitterWnd::PaneRect(int row, int column) const {
  // Relies on nCurSize, so it is right only after LayoutRowCol has run for both directions. The
  // bar before a pane ends exactly at the pane's left or top edge.
  CRect inside;
  GetInsideRect(inside);
  const int left = inside.left + sizeUpTo(m_pColInfo, column, m_cxSplitterGap);
  const int top = inside.top + sizeUpTo(m_pRowInfo, row, m_cySplitterGap);
  return {CPoint(left, top), CSize(m_pColInfo[static_cast<std::size_t>(column)].nCurSize,
                                   m_pRowInfo[static_cast<std::size_t>(row)].nCurSize)};
}

void CSplitterWnd::RecalcLayout() {
  // Before the window exists there is no client area to divide.
  if (!m_hWnd || m_nRows == 0 || m_nCols == 0) return;
  CRect inside;
  GetInsideRect(inside);
  // Both directions are worked out before the first pane moves, because PaneRect reads the sizes
  // of both.
  LayoutRowCol(m_pColInfo, m_nCols, inside.Width(), m_cxSplitterGap);
  LayoutRowCol(m_pRowInfo, m_nRows, inside.Height(), m_cySplitterGap);
  for (int row = 0; row < m_nRows; ++row)
    for (int column = 0; column < m_nCols; ++column)
      if (CWnd* const pane = GetPane(row, column)) pane->MoveWindow(PaneRect(row, column));
  // The bars are no windows of their own and must be painted at their new places.
  Invalidate();
}

void CSplitterWnd::OnSize(UINT type, int width, int height) {
  // A minimized or empty window would close the panes for nothing, so the last layout is kept.
  if (type != SIZE_MINIMIZED && width > 0 && height > 0) RecalcLayout();
  CWnd::OnSize(type, width, height);
}

// ---- Look --------------------------------------------------------------------------------------

void CSplitterWnd::OnPaint() {
  CPaintDC context(this);
  CRect area, inside;
  GetClientRect(area);
  GetInsideRect(inside);
  if (m_cxBorder || m_cyBorder) OnDrawSplitter(&context, splitBorder, area);
  for (int column = 1; column < m_nCols; ++column) {
    // PaneRect gives the start of the pane after the bar, and the bar is the gap just before it.
    const int x = PaneRect(0, column).left - m_cxSplitterGap;
    OnDrawSplitter(&context, splitBar, CRect(x, inside.top, x + m_cxSplitterGap, inside.bottom));
  }
  for (int row = 1; row < m_nRows; ++row) {
    const int y = PaneRect(row, 0).top - m_cySplitterGap;
    OnDrawSplitter(&context, splitBar, CRect(inside.left, y, inside.right, y + m_cySplitterGap));
  }
}

void CSplitterWnd::OnDrawSplitter(CDC* context, ESplitType type, const CRect& rect) {
  const COLORREF face = GetSysColor(COLOR_3DFACE);
  if (type == splitBorder) {  // the panes have lines of their own
    // Each call draws a frame one pixel wide, so the two nested ones fill the border of 2.
    context->Draw3dRect(rect, face, face);
    CRect inner = rect;
    inner.DeflateRect(1, 1);
    context->Draw3dRect(inner, face, face);
    return;
  }
  context->FillSolidRect(rect, face);
}

// ---- Dragging a bar ----------------------------------------------------------------------------

int CSplitterWnd::HitTest(CPoint point) const {
  // These hold the index of the pane after the bar that was hit. Zero can mean none, because no
  // bar lies before pane 0.
  int column = 0, row = 0;
  for (int i = 1; i < m_nCols; ++i) {
    const int x = PaneRect(0, i).left - m_cxSplitterGap;
    if (point.x >= x && point.x < x + m_cxSplitterGap) column = i;
  }
  for (int i = 1; i < m_nRows; ++i) {
    const int y = PaneRect(i, 0).top - m_cySplitterGap;
    if (point.y >= y && point.y < y + m_cySplitterGap) row = i;
  }
  // Sixteen panes have at most 15 bars between them, hence the factor. The bars before row 2 and
  // column 3 give 301 + 15 + 2 = 318; StartTracking gets them back as 17 / 15 = 1 and 17 % 15 = 2,
  // counted from zero.
  if (row && column) return splitterIntersection1 + (row - 1) * 15 + column - 1;
  if (row) return vSplitterBar1 + row - 1;
  if (column) return hSplitterBar1 + column - 1;
  return noHit;
}

void CSplitterWnd::SetSplitCursor(int hit) {
  LPCSTR shape = IDC_ARROW;
  // The ranges are tested from the highest down, as a crossing code is also above the starts of
  // the other two.
  if (hit >= splitterIntersection1)
    shape = IDC_SIZEALL;
  else if (hit >= hSplitterBar1)
    shape = IDC_SIZEWE;
  else if (hit >= vSplitterBar1)
    shape = IDC_SIZENS;
  ::SetCursor(::LoadCursor(nullptr, shape));
}

BOOL CSplitterWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message) {
  // During a drag the cursor set by StartTracking stays, even away from the bar. Messages about
  // the panes go on to the base class.
  if (hitTest != HTCLIENT || window != this || m_bTracking)
    return m_bTracking || CWnd::OnSetCursor(window, hitTest, message);
  CPoint point;
  ::GetCursorPos(&point);
  ScreenToClient(&point);
  SetSplitCursor(HitTest(point));
  return TRUE;
}

void CSplitterWnd::GetHitRect(int hit, CRect& rect) {
  // Starts with the whole inside and narrows it in one direction, so a bar runs the full length.
  // Code 202 is the bar before column 2. A crossing would stay the whole area, so StartTracking
  // asks for its two bars one by one.
  GetInsideRect(rect);
  if (hit >= hSplitterBar1 && hit < splitterIntersection1) {
    rect.left = PaneRect(0, hit - hSplitterBar1 + 1).left - m_cxSplitterGap;
    rect.right = rect.left + m_cxSplitterGap;
  } else if (hit >= vSplitterBar1 && hit < hSplitterBar1) {
    rect.top = PaneRect(hit - vSplitterBar1 + 1, 0).top - m_cySplitterGap;
    rect.bottom = rect.top + m_cySplitterGap;
  }
}

// A crossing of bars is the bar between rows and the one between columns together.
void CSplitterWnd::StartTracking(int hit) {
  if (hit == noHit) return;
  GetInsideRect(m_rectLimit);
  m_bTracking2 = hit >= splitterIntersection1;
  if (m_bTracking2) {
    GetHitRect(vSplitterBar1 + (hit - splitterIntersection1) / 15, m_rectTracker);
    GetHitRect(hSplitterBar1 + (hit - splitterIntersection1) % 15, m_rectTracker2);
  } else {
    GetHitRect(hit, m_rectTracker);
  }
  // The view with the focus may have something to finish before it changes its size.
  if (auto* const view = dynamic_cast<CView*>(GetActivePane()))
    view->OnActivateView(TRUE, view, view);
  // With the capture, moves and the release arrive even from outside the window; with the focus,
  // OnKeyDown gets the arrows, Return and Escape.
  SetCapture();
  SetFocus();
  m_bTracking = TRUE;
  m_htTrack = hit;
  // From here on the tracker is on the screen while m_bTracking is set. Each change must first
  // invert the old place, and StopTracking inverts the last one.
  OnInvertTracker(m_rectTracker);
  if (m_bTracking2) OnInvertTracker(m_rectTracker2);
  SetSplitCursor(hit);
}

void CSplitterWnd::OnInvertTracker(const CRect& rect) {
  // Over the panes, so not through this window's own context.
  CWnd* const around = GetTopLevelParent();
  CRect place = rect;
  // The context belongs to the top-level window, so the rectangle must be in its coordinates.
  MapWindowPoints(around, place);
  const HDC context = ::GetDCEx(around->m_hWnd, nullptr, DCX_CACHE);
  // PATINVERT combines the brush with what is on the screen by XOR. A second call with the same
  // rectangle restores the picture, so nothing has to be saved.
  const HGDIOBJ before = ::SelectObject(context, *CDC::GetHalftoneBrush());
  ::PatBlt(context, place.left, place.top, place.Width(), place.Height(), PATINVERT);
  ::SelectObject(context, before);
  ::ReleaseDC(around->m_hWnd, context);
}

void CSplitterWnd::OnLButtonDown(UINT, CPoint point) {
  if (m_bTracking) return;
  const int hit = HitTest(point);
  if (hit == noHit) return;
  StartTracking(hit);
  // Keeps the distance between pointer and bar, so that the bar doesn't jump. With the bar at 100
  // and the pointer at 103 the offset is -3, and moving the pointer to 153 puts the bar at 150.
  m_ptTrackOffset = CPoint(m_rectTracker.TopLeft() - point);
  // In a crossing the first tracker is the bar between rows and gives y; x comes from the second.
  if (m_bTracking2) m_ptTrackOffset.x = m_rectTracker2.left - point.x;
}

void CSplitterWnd::OnMouseMove(UINT, CPoint point) {
  if (!m_bTracking) return SetSplitCursor(HitTest(point));
  // If another window has taken the capture, the release would never arrive here, so the drag is
  // dropped.
  if (::GetCapture() != m_hWnd) return StopTracking(FALSE);
  // Inverts the old place, moves, and inverts the new one. The bar stays wholly within the limit:
  // between 2 and 298 with a width of 7, its left edge goes from 2 to 291.
  const auto follow = [this](CRect& tracker, CPoint to, bool column) {
    OnInvertTracker(tracker);
    if (column)
      tracker.OffsetRect(
          std::clamp<int>(to.x, m_rectLimit.left, m_rectLimit.right - tracker.Width()) -
              tracker.left,
          0);
    else
      tracker.OffsetRect(
          0, std::clamp<int>(to.y, m_rectLimit.top, m_rectLimit.bottom - tracker.Height()) -
                 tracker.top);
    OnInvertTracker(tracker);
  };
  const CPoint to = point + m_ptTrackOffset;
  // False for a crossing too, whose first tracker moves up and down.
  const bool column = m_htTrack >= hSplitterBar1 && m_htTrack < splitterIntersection1;
  follow(m_rectTracker, to, column);
  if (m_bTracking2) follow(m_rectTracker2, to, true);
}

void CSplitterWnd::OnLButtonUp(UINT, CPoint) { StopTracking(TRUE); }
void CSplitterWnd::OnCancelMode() { StopTracking(FALSE); }

void CSplitterWnd::OnKeyDown(UINT key, UINT repeat, UINT flags) {
  if (!m_bTracking) return CWnd::OnKeyDown(key, repeat, flags);
  CPoint point;
  ::GetCursorPos(&point);
  // The arrows move the pointer itself, and the mouse move that follows takes the bar along
  // through OnMouseMove.
  constexpr int step = 8;
  switch (key) {
    case VK_ESCAPE:
      return StopTracking(FALSE);
    case VK_RETURN:
      return StopTracking(TRUE);
    case VK_LEFT:
      point.x -= step;
      break;
    case VK_RIGHT:
      point.x += step;
      break;
    case VK_UP:
      point.y -= step;
      break;
    case VK_DOWN:
      point.y += step;
      break;
    default:
      return;
  }
  ::SetCursorPos(point.x, point.y);
}

void CSplitterWnd::OnLButtonDblClk(UINT, CPoint point) {
  const int hit = HitTest(point);
  StopTracking(FALSE);
  // A bar that the person put there goes away again.
  if (!(GetStyle() & SPLS_DYNAMIC_SPLIT) || hit == noHit) return;
  const bool both = hit >= splitterIntersection1;
  // A dynamic splitter has at most two rows and two columns, so its bar lies before number 1, and
  // the first pane is the one that stays.
  if (both || hit < hSplitterBar1) DeleteRow(1);
  if (both || hit >= hSplitterBar1) DeleteColumn(1);
}

void CSplitterWnd::StopTracking(BOOL accept) {
  // OnLButtonUp, OnCancelMode and OnLButtonDblClk call this without asking whether a drag is on.
  if (!m_bTracking) return;
  ::ReleaseCapture();
  OnInvertTracker(m_rectTracker);
  if (m_bTracking2) OnInvertTracker(m_rectTracker2);
  const bool both = std::exchange(m_bTracking2, FALSE);
  m_bTracking = FALSE;
  // The focus goes back to where it was.
  if (CFrameWnd* const frame = GetParentFrame())
    if (CView* const view = frame->GetActiveView()) view->SetFocus();
  // Until now only the tracker has moved, so a cancelled drag has no sizes to put back.
  if (!accept) return;
  const int hit = m_htTrack;
  if (both) {
    TrackRowSize(m_rectTracker.top, (hit - splitterIntersection1) / 15);
    TrackColumnSize(m_rectTracker2.left, (hit - splitterIntersection1) % 15);
  } else if (hit >= hSplitterBar1) {
    TrackColumnSize(m_rectTracker.left, hit - hSplitterBar1);
  } else {
    TrackRowSize(m_rectTracker.top, hit - vSplitterBar1);
  }
  RecalcLayout();
}

// The row or column before the bar ends at the new place. Below its minimum it closes.
void CSplitterWnd::TrackRowSize(int y, int row) {
  auto& info = m_pRowInfo[static_cast<std::size_t>(row)];
  // With the row starting at 2 and the bar let go at 152, the wish is 150. A bar pulled past the
  // start of the row gives 0.
  info.nIdealSize = std::max<int>(y - PaneRect(row, 0).top, 0);
  // Only the row before the bar is tested. If the one after it gets too small, LayoutRowCol closes
  // it.
  if (info.nIdealSize >= info.nMinSize) return;
  if (GetStyle() & SPLS_DYNAMIC_SPLIT) return DeleteRow(row);
  // A fixed splitter keeps the pane and only closes it, so the bar can open it again.
  info.nIdealSize = 0;
}
void CSplitterWnd::TrackColumnSize(int x, int column) {
  auto& info = m_pColInfo[static_cast<std::size_t>(column)];
  info.nIdealSize = std::max<int>(x - PaneRect(0, column).left, 0);
  if (info.nIdealSize >= info.nMinSize) return;
  if (GetStyle() & SPLS_DYNAMIC_SPLIT) return DeleteColumn(column);
  info.nIdealSize = 0;
}

// ---- What panes that are controls tell their parent goes on to the frame -----------------------

BOOL CSplitterWnd::OnCommand(WPARAM wParam, LPARAM lParam) {
  if (CWnd::OnCommand(wParam, lParam)) return TRUE;
  CWnd* const parent = GetParent();
  // Zero from the parent means not handled, and the caller is told so.
  return parent && parent->SendMessage(WM_COMMAND, wParam, lParam) != 0;
}

BOOL CSplitterWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) {
  if (CWnd::OnNotify(wParam, lParam, result)) return TRUE;
  CWnd* const parent = GetParent();
  // The parent's answer goes back through result, since the sender of a notification may depend on
  // its value.
  if (parent) *result = parent->SendMessage(WM_NOTIFY, wParam, lParam);
  return TRUE;
}
