// The sides of a frame where bars are docked, and the frames around floating
// bars.
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/bars/bars.h"
#include "platform/windows/framework/thread_state.h"

// Keeps control bars in rows along one side of a frame, or inside a small floating frame, and
// turns those rows into window positions. Docking goes through Adopt, which takes the bar out of
// its former dock bar before the caller puts it into rows_. CalcFixedLayout then walks rows_,
// moves the bars and returns the space they need. A floating frame wraps itself around that size,
// and its mouse handlers rely on rows_ holding no empty row.
IMPLEMENT_DYNAMIC(CDockBar, CControlBar)
IMPLEMENT_DYNCREATE(CMiniFrameWnd, CFrameWnd)
IMPLEMENT_DYNCREATE(CMiniDockFrameWnd, CMiniFrameWnd)

BEGIN_MESSAGE_MAP(CDockBar, CControlBar)
ON_MESSAGE(WM_SIZEPARENT, &CDockBar::OnSizeParent)
END_MESSAGE_MAP()

BOOL CDockBar::Create(CWnd* parent, DWORD style, UINT id) {
  m_dwStyle = style & CBRS_ALL;
  SetBorders();
  return CWnd::Create(nullptr, nullptr,
                      (style & ~CBRS_ALL) | WS_CHILD | WS_CLIPCHILDREN | WS_CLIPSIBLINGS,
                      CRect(0, 0, 0, 0), parent, id);
}

// ---- Which bars ---------------------------------------------------------------------------------

void CDockBar::Adopt(CControlBar* bar) {
  // The floating frame that the bar leaves is noted here but destroyed last, when the bar's window
  // has its new parent. Sooner, the bar's window would end with it as a child further down.
  CMiniDockFrameWnd* left = nullptr;
  if (bar->m_pDockBar && bar->m_pDockBar != this) {
    if (bar->m_pDockBar->m_bFloating)
      left = dynamic_cast<CMiniDockFrameWnd*>(bar->m_pDockBar->GetParentFrame());
    else
      bar->lastDockBar_ = bar->m_pDockBar;
  }
  // Needed for a move within this dock bar too, or the bar would be listed twice. It clears
  // m_pDockBar, so the new value is set after it.
  if (bar->m_pDockBar) bar->m_pDockBar->RemoveControlBar(bar);
  bar->m_pDockBar = this;
  // Its commands still go to the frame that it was made for.
  if (!bar->m_hWndOwner && bar->m_pDockSite) bar->SetOwner(bar->m_pDockSite);
  if (bar->GetParent() != this) bar->SetParent(this);
  // The side comes from the dock bar: a bar that moves from the top to the left loses its top bit
  // and gets the left one.
  DWORD style = bar->GetBarStyle() & ~(CBRS_ALIGN_ANY | CBRS_FLOATING);
  style |= m_bFloating ? CBRS_FLOATING | CBRS_ALIGN_TOP : m_dwStyle & CBRS_ALIGN_ANY;
  bar->SetBarStyle(style);
  if (left && left->GetDockBar().GetRows().empty()) left->DestroyWindow();
}

// A row goes with its last bar and the rows behind it move up: without A, the rows {A}, {B, C}
// become {B, C} alone. Row indexes taken before this call may be stale after it.
void CDockBar::RemoveControlBar(CControlBar* bar) {
  for (auto& row : rows_) std::erase(row, bar);
  std::erase_if(rows_, [](const auto& row) { return row.empty(); });
  if (bar->m_pDockBar == this) bar->m_pDockBar = nullptr;
}

void CDockBar::DockInRow(CControlBar* bar, BOOL lastRow) {
  // Adopt comes first because it can take away the last row, if the bar stood there alone. The
  // test for an empty rows_ must see that.
  Adopt(bar);
  if (!lastRow || rows_.empty()) rows_.emplace_back();
  rows_.back().push_back(bar);
}

// The place is in this window's client coordinates, as the other bars' rectangles are converted to
// these before they are compared. A null rect, or a place outside the rows, makes a new last row.
void CDockBar::DockControlBar(CControlBar* bar, LPCRECT rect) {
  const bool horizontal = (m_dwStyle & CBRS_ORIENT_HORZ) != 0;
  // The row under the place, and there behind the bars that begin before it.
  const auto rowAt = [&]() -> std::size_t {
    if (!rect) return rows_.size();
    // The middle of the bar picks the row: a bar from 20 to 46 has its middle at 33 and lands in a
    // row from 26 to 52. Where two rows meet, the point belongs to the second.
    const int across = horizontal ? (rect->top + rect->bottom) / 2 : (rect->left + rect->right) / 2;
    for (std::size_t i = 0; i < rows_.size(); ++i)
      for (const CControlBar* const other : rows_[i]) {
        CRect place;
        other->GetWindowRect(place);
        ScreenToClient(place);
        if (across >= (horizontal ? place.top : place.left) &&
            across < (horizontal ? place.bottom : place.right))
          return i;
      }
    return rows_.size();
  };
  const std::size_t row = rowAt();
  const bool alone = row < rows_.size() && rows_[row].size() == 1 && rows_[row].front() == bar;
  if (alone && bar->m_pDockBar == this) return;
  // Counts the other bars that begin before the place. With bars at 0, 100 and 200 and a place at
  // 150 the column is 2, so the bar goes between the second and the third.
  std::size_t column = 0;
  if (row < rows_.size())
    for (const CControlBar* const other : rows_[row]) {
      if (other == bar) continue;
      CRect place;
      other->GetWindowRect(place);
      ScreenToClient(place);
      if ((horizontal ? place.left : place.top) < (horizontal ? rect->left : rect->top)) ++column;
    }
  // The row is remembered by one of its other bars and not by its index, which shifts when Adopt
  // drops a row in front of it.
  CControlBar* const neighbour =
      row < rows_.size() ? *std::ranges::find_if(rows_[row], [&](auto* b) { return b != bar; })
                         : nullptr;
  Adopt(bar);  // may take a row away
  auto target = std::ranges::find_if(
      rows_, [&](const auto& each) { return std::ranges::count(each, neighbour) != 0; });
  if (!neighbour || target == rows_.end()) {
    rows_.push_back({bar});
  } else {
    column = std::min(column, target->size());
    target->insert(target->begin() + static_cast<std::ptrdiff_t>(column), bar);
  }
}

// ---- Layout -------------------------------------------------------------------------------------

LRESULT CDockBar::OnSizeParent(WPARAM wParam, LPARAM lParam) {
  const auto& layout = *reinterpret_cast<const AFX_SIZEPARENTPARAMS*>(lParam);
  available_ = CRect(layout.rect).Size();
  return CControlBar::OnSizeParent(wParam, lParam);
}

// Places the bars of one row behind `across`, which grows by the row.
void CDockBar::ArrangeRow(const std::vector<CControlBar*>& row, BOOL horizontal, int& across,
                          int& longest) {
  constexpr int greedy = 32767;  // a bar that takes what it can get
  // LM_MRUWIDTH without LM_HORZDOCK makes a floating CToolBar wrap at m_nMRUWidth, while one
  // docked at a horizontal side stays in one line. LM_COMMIT is in each mode, so the bars keep the
  // shape found here.
  const DWORD mode = m_bFloating  ? LM_HORZ | LM_MRUWIDTH | LM_COMMIT
                     : horizontal ? LM_HORZ | LM_HORZDOCK | LM_COMMIT
                                  : LM_VERTDOCK | LM_COMMIT;
  struct Item {
    CControlBar* bar;
    CSize size;
  };
  std::vector<Item> items;
  int fixed = 0, greedyCount = 0, thickness = 0;
  // The first pass just measures, because the share of the greedy bars depends on the sum of the
  // fixed lengths. Hidden bars stay in the row but take no room.
  for (CControlBar* const bar : row) {
    bar->ApplyDelayedShow();
    if (!bar->IsVisible()) continue;
    const CSize size = bar->CalcDynamicLayout(-1, mode);
    items.push_back({bar, size});
    const int length = horizontal ? size.cx : size.cy;
    length >= greedy ? ++greedyCount : fixed += length;
    thickness = std::max<int>(thickness, horizontal ? size.cy : size.cx);
  }
  if (items.empty()) return;
  const int room = horizontal ? available_.cx : available_.cy;
  int along = 0;
  for (Item& item : items) {
    int length = horizontal ? item.size.cx : item.size.cy;
    // Greedy bars split what the others leave: with 800 of room, 200 fixed and two greedy bars,
    // each gets 300. The next line cuts what passes the end, so a bar of 250 that starts at 700
    // gets 100.
    if (length >= greedy) length = std::max((room - fixed) / greedyCount, 0);
    length = std::min(length, std::max(room - along, 0));
    // In a row with bars that can be sized all are as thick as the thickest.
    const int thick = greedyCount ? thickness : (horizontal ? item.size.cy : item.size.cx);
    const CRect place = horizontal ? CRect(CPoint(along, across), CSize(length, thick))
                                   : CRect(CPoint(across, along), CSize(thick, length));
    AfxRepositionWindow(nullptr, item.bar->m_hWnd, place);
    along += length;
  }
  across += thickness;
  longest = std::max(longest, along);
}

// More than a calculation: ArrangeRow moves the bars' windows while the rows are added up. The
// loop walks a copy, so it holds even if a bar's layout changes rows_.
CSize CDockBar::CalcFixedLayout(BOOL stretch, BOOL horizontal) {
  int across = 0, longest = 0;
  for (const auto& row : std::vector<std::vector<CControlBar*>>(rows_))
    ArrangeRow(row, horizontal, across, longest);
  // Without a visible bar both values stay 0, so an empty side takes no room even when it is
  // stretched.
  if (across > 0 && stretch) longest = 32767;
  return horizontal ? CSize(longest, across) : CSize(across, longest);
}

void CDockBar::OnPaint() {
  CPaintDC context(this);
  CRect area;
  GetClientRect(area);
  context.FillSolidRect(area, GetSysColor(COLOR_3DFACE));
}

// ---- Small frames -------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CMiniFrameWnd, CFrameWnd)
ON_MESSAGE(WM_FLOATSTATUS, &CMiniFrameWnd::OnFloatStatus)
END_MESSAGE_MAP()

BOOL CMiniFrameWnd::PreCreateWindow(CREATESTRUCT& description) {
  if (!CFrameWnd::PreCreateWindow(description)) return FALSE;
  description.dwExStyle |= WS_EX_TOOLWINDOW;
  return TRUE;
}

BOOL CMiniFrameWnd::Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect,
                           CWnd* parent, UINT id) {
  return CreateEx(0, className, text, style, rect, parent, id);
}

BOOL CMiniFrameWnd::CreateEx(DWORD exStyle, LPCSTR className, LPCSTR text, DWORD style,
                             const RECT& rect, CWnd* parent, UINT id) {
  m_strTitle = text;
  return CWnd::CreateEx(exStyle, className, text, style, rect.left, rect.top,
                        rect.right - rect.left, rect.bottom - rect.top,
                        parent ? parent->m_hWnd : HWND(), HMENU(id));
}

void CMiniFrameWnd::CalcWindowRect(LPRECT client, UINT) {
  ::AdjustWindowRectEx(client, GetStyle(), FALSE, GetExStyle());
}

BOOL CMiniFrameWnd::OnNcActivate(BOOL active) {
  // With MFS_SYNCACTIVE the caption stays drawn as active while m_bActive is set, even if this
  // window itself loses the activation.
  if (GetStyle() & MFS_SYNCACTIVE) active = m_bActive || active;
  return static_cast<BOOL>(DefWindowProc(WM_NCACTIVATE, static_cast<WPARAM>(active), 0));
}

LRESULT CMiniFrameWnd::OnFloatStatus(WPARAM flags, LPARAM) {
  if (flags & (FS_ENABLE | FS_DISABLE)) EnableWindow((flags & FS_ENABLE) != 0);
  if ((flags & (FS_ACTIVATE | FS_DEACTIVATE)) && (GetStyle() & MFS_SYNCACTIVE)) {
    // Stored before the message goes out, because OnNcActivate reads it. With the old value a
    // deactivation would still be drawn as active.
    m_bActive = (flags & FS_ACTIVATE) != 0;
    SendMessage(WM_NCACTIVATE, static_cast<WPARAM>(m_bActive));
  }
  return (GetStyle() & MFS_SYNCACTIVE) != 0;
}

// ---- Around a floating bar ----------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CMiniDockFrameWnd, CMiniFrameWnd)
ON_WM_CLOSE()
ON_WM_SIZE()
ON_WM_NCLBUTTONDOWN()
ON_WM_NCLBUTTONDBLCLK()
END_MESSAGE_MAP()

BOOL CMiniDockFrameWnd::Create(CWnd* parent, DWORD barStyle) {
  DWORD style = WS_POPUP | WS_CAPTION | WS_SYSMENU | MFS_SYNCACTIVE;
  if (barStyle & CBRS_SIZE_DYNAMIC) style |= WS_THICKFRAME;
  if (!CMiniFrameWnd::CreateEx(0, nullptr, "", style, CRect(0, 0, 0, 0), parent)) return FALSE;
  m_bActive = ::GetActiveWindow() == parent->m_hWnd;
  if (!m_wndDockBar.Create(this, WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP | CBRS_FLOATING,
                           AFX_IDW_DOCKBAR_FLOAT))
    return FALSE;
  m_wndDockBar.SetOwner(parent);  // the commands of its bars are the parent's
  SendMessage(WM_NCACTIVATE, static_cast<WPARAM>(m_bActive));
  return TRUE;
}

void CMiniDockFrameWnd::RecalcLayout(BOOL) {
  if (m_bInRecalcLayout || !m_wndDockBar.m_hWnd || m_wndDockBar.GetRows().empty()) return;
  // SetWindowPos brings OnSize in before it returns. The flag tells it that this size is the
  // frame's own and not a pull at the edge.
  m_bInRecalcLayout = TRUE;
  const CSize size = m_wndDockBar.CalcFixedLayout(FALSE, TRUE);
  CRect rect(CPoint(0, 0), size);
  CalcWindowRect(rect);
  SetWindowPos(nullptr, 0, 0, rect.Width(), rect.Height(),
               SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
  m_wndDockBar.MoveWindow(0, 0, size.cx, size.cy);
  m_bInRecalcLayout = FALSE;
}

void CMiniDockFrameWnd::OnSize(UINT type, int width, int height) {
  CWnd::OnSize(type, width, height);
  if (m_bInRecalcLayout || type == SIZE_MINIMIZED || m_wndDockBar.GetRows().empty()) return;
  // Pulled by its edge: the bar takes the width and says how high it is then.
  for (const auto& row : m_wndDockBar.GetRows())
    for (CControlBar* const bar : row) bar->SizeFloating(CSize(width, height));
  RecalcLayout();
}

// Closing hides the bars through their dock site and leaves out the base class, so this handler
// doesn't destroy the window. The loop walks a copy in case hiding a bar changes the rows.
void CMiniDockFrameWnd::OnClose() {
  for (const auto& row : std::vector<std::vector<CControlBar*>>(m_wndDockBar.GetRows()))
    for (CControlBar* const bar : row)
      if (bar->m_pDockSite) bar->m_pDockSite->ShowControlBar(bar, FALSE, FALSE);
}

void CMiniDockFrameWnd::OnNcLButtonDown(UINT hitTest, CPoint point) {
  if (hitTest != HTCAPTION || m_wndDockBar.GetRows().empty())
    return CMiniFrameWnd::OnNcLButtonDown(hitTest, point);
  // The base class isn't called, so the system's own move of the window doesn't start and the
  // first bar runs the drag.
  m_wndDockBar.GetRows().front().front()->Drag(point);
}

void CMiniDockFrameWnd::OnNcLButtonDblClk(UINT hitTest, CPoint point) {
  if (hitTest != HTCAPTION || m_wndDockBar.GetRows().empty())
    return CMiniFrameWnd::OnNcLButtonDblClk(hitTest, point);
  // If this docks the last bar, Adopt destroys this frame, so no member may be touched after the
  // call.
  m_wndDockBar.GetRows().front().front()->ToggleDocking();
}

// The owner is looked up through m_hWnd, so this must happen while the window still exists.
void CMiniDockFrameWnd::OnDestroy() {
  // The bar's window ends with this one, its object stays the frame's.
  if (CFrameWnd* const owner = GetOwnerFrame()) owner->ForgetFloating(this);
  CMiniFrameWnd::OnDestroy();
}

CFrameWnd* CMiniDockFrameWnd::GetOwnerFrame() const {
  return dynamic_cast<CFrameWnd*>(FromHandlePermanent(::GetWindow(m_hWnd, GW_OWNER)));
}

void CMiniDockFrameWnd::OnActivate(UINT state, CWnd* other, BOOL minimized) {
  CMiniFrameWnd::OnActivate(state, other, minimized);
  CFrameWnd* const owner = GetOwnerFrame();
  if (!owner || other == owner) return;  // the owner hears of it itself
  // The owner keeps its active look while the activation passes to another of its floating frames:
  // the state is WA_INACTIVE then, but HasFloating is true. If a window of some other kind takes
  // over, the owner and its floating frames turn inactive together.
  const bool active = state != WA_INACTIVE || owner->HasFloating(other);
  owner->SendMessage(WM_NCACTIVATE, active);
  owner->ShowFloatingActive(active);
}
