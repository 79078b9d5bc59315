// The bars of a frame: which there are, where they are docked, and how that is
// remembered.
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/bars/bars.h"
#include "platform/windows/framework/frames/frame.h"

// Keeps a frame's list of bars, places them at its sides or in floating frames, and turns that
// arrangement into settings and back. EnableDocking must first make a dock bar for a side before a
// bar can dock there. Saving goes from the bars through GetDockState into a CDockState and on to
// the profile; loading takes the same way back and ends in SetDockState, which docks or floats the
// bars again. Bars are matched by their control ids, so these must stay the same from one run to
// the next.
void CFrameWnd::AddControlBar(CControlBar* bar) {
  if (std::ranges::count(m_listControlBars, bar)) return;
  m_listControlBars.push_back(bar);
  if (bar->IsDockBar()) return;
  // Bars with a fixed place lie outside those that are docked, whichever came first.
  for (const CControlBar* const other : m_listControlBars)
    if (other->IsDockBar() && other->m_hWnd)
      ::SetWindowPos(other->m_hWnd, HWND_BOTTOM, 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}
void CFrameWnd::RemoveControlBar(CControlBar* bar) { std::erase(m_listControlBars, bar); }

CControlBar* CFrameWnd::GetControlBar(UINT id) const {
  if (id == 0) return nullptr;
  // Only the low 16 bits are compared, because an id may come back sign-extended: -6144 and 0xE800
  // are the same bar. Bars without a window are passed over.
  for (CControlBar* const bar : m_listControlBars)
    if (bar->m_hWnd && LOWORD(static_cast<DWORD>(bar->GetDlgCtrlID())) == id) return bar;
  return nullptr;
}

void CFrameWnd::ShowControlBar(CControlBar* bar, BOOL show, BOOL delay) {
  // A floating bar is shown with its frame.
  CFrameWnd* const floating = bar->IsFloating() ? bar->GetParentFrame() : nullptr;
  bar->DelayShow(show);
  // The wish stays with the bar from DelayShow, and only the layout is marked as due.
  if (delay) {
    DelayRecalcLayout();
    return;
  }
  // Must come before the layouts below, so that they work with the new visibility.
  bar->ApplyDelayedShow();
  if (floating) {
    floating->RecalcLayout();
    // SW_SHOWNA shows the small frame without activating it, so the keyboard stays where it was.
    floating->ShowWindow(show ? SW_SHOWNA : SW_HIDE);
  }
  RecalcLayout();
}

// ---- Docking ------------------------------------------------------------------------------------

namespace {
struct Side {
  UINT id;
  DWORD align;
};
// The order is a ranking: where several sides would do, DockControlBar and CanDock take the first,
// so top wins over bottom, then left, then right.
constexpr Side sides[] = {{AFX_IDW_DOCKBAR_TOP, CBRS_ALIGN_TOP},
                          {AFX_IDW_DOCKBAR_BOTTOM, CBRS_ALIGN_BOTTOM},
                          {AFX_IDW_DOCKBAR_LEFT, CBRS_ALIGN_LEFT},
                          {AFX_IDW_DOCKBAR_RIGHT, CBRS_ALIGN_RIGHT}};
}  // namespace

void CFrameWnd::EnableDocking(DWORD wanted) {
  for (const Side& side : sides) {
    // A side that already has its dock bar is skipped, so calling this again with more sides only
    // adds the new ones.
    if (!(wanted & side.align) || GetControlBar(side.id)) continue;
    auto* const bar = new CDockBar;
    // No pointer is kept for deleting the bar later, so it has to free itself.
    bar->m_bAutoDelete = TRUE;
    bar->Create(this, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | side.align,
                side.id);
  }
}

void CFrameWnd::DockControlBar(CControlBar* bar, UINT dockBarId, LPCRECT place) {
  if (!dockBarId) {
    // The first side that both allow.
    for (const Side& side : sides)
      if (!dockBarId && (bar->GetDockStyle() & side.align) && GetControlBar(side.id))
        dockBarId = side.id;
  }
  // If no side was found the id is still 0, GetControlBar gives null and nothing happens. The same
  // goes for an id that belongs to a bar of another kind.
  DockControlBar(bar, dynamic_cast<CDockBar*>(GetControlBar(dockBarId)), place);
}

void CFrameWnd::DockControlBar(CControlBar* bar, CDockBar* dockBar, LPCRECT place) {
  if (!dockBar) return;
  dockBar->DockControlBar(bar, place);
  RecalcLayout();
}

CMiniDockFrameWnd* CFrameWnd::CreateFloatingFrame(DWORD style) {
  auto* const frame = m_pFloatingFrameClass
                          ? dynamic_cast<CMiniDockFrameWnd*>(m_pFloatingFrameClass->CreateObject())
                          : new CMiniDockFrameWnd;
  if (!frame || !frame->Create(this, style)) return nullptr;  // it frees itself
  // Listed only once its window exists, since the owner sends activation and enabling messages to
  // the entries.
  floating_.push_back(frame);
  return frame;
}

void CFrameWnd::FloatControlBar(CControlBar* bar, CPoint place, DWORD style) {
  // A bar that floats already keeps its frame, which is then only moved.
  auto* frame =
      bar->IsFloating() ? dynamic_cast<CMiniDockFrameWnd*>(bar->GetParentFrame()) : nullptr;
  if (!frame) {
    frame =
        CreateFloatingFrame((style & CBRS_ALIGN_ANY) | (bar->GetBarStyle() & CBRS_SIZE_DYNAMIC));
    if (!frame) return;
    CString title;
    bar->GetWindowText(title);
    // Both are needed: SetTitle stores the text for later title updates, SetWindowText shows it
    // now.
    frame->SetTitle(title);
    frame->SetWindowText(title);
    frame->GetDockBar().DockControlBar(bar);
  }
  frame->SetWindowPos(nullptr, place.x, place.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
  frame->RecalcLayout();
  if (bar->IsVisible()) frame->ShowWindow(SW_SHOWNA);
  // The side that the bar has left must close the gap.
  RecalcLayout();
}

DWORD CFrameWnd::CanDock(CRect place, DWORD wanted, CDockBar** dockBar) {
  // An empty top side at y = 100 reaches from 88 to 112 after inflating. A bar dragged to a top of
  // 105 overlaps it and would dock; one whose top is at 112 doesn't.
  constexpr int reach = 12;  // also beside an empty side
  for (const Side& side : sides) {
    auto* const bar = dynamic_cast<CDockBar*>(GetControlBar(side.id));
    if (!bar || !(wanted & side.align)) continue;
    CRect area;
    bar->GetWindowRect(area);
    // An empty side has no extent; it still reaches along its edge of the
    // frame.
    area.InflateRect(reach, reach);
    if ((area & place).IsRectEmpty()) continue;
    // Written only on a hit, so after a result of 0 the caller's pointer is as it was.
    if (dockBar) *dockBar = bar;
    return side.align;
  }
  return 0;
}

// ---- Remembering --------------------------------------------------------------------------------

IMPLEMENT_DYNAMIC(CDockState, CObject)

namespace {

// Section "Main" and index 2 give "Main-Bar2"; the number of bars stands in "Main-Summary".
CString sectionOf(LPCSTR section, std::size_t index) {
  CString name;
  name.Format("%s-Bar%d", section, static_cast<int>(index));
  return name;
}

// Ties the name of an entry to reading and writing one field, so that SaveState and LoadState work
// from one table and can't drift apart.
struct Number {
  LPCSTR entry;
  int (*get)(const CDockState::Bar& bar);
  void (*set)(CDockState::Bar& bar, int value);
};
// The lambdas capture nothing, which lets them turn into plain function pointers. The cast through
// decltype brings the stored int back to the field's own type.
#define NUMBER(entry, field)                                                       \
  Number {                                                                         \
    entry, [](const CDockState::Bar& bar) { return static_cast<int>(bar.field); }, \
        [](CDockState::Bar& bar, int value) {                                      \
          bar.field = static_cast<decltype(bar.field)>(value);                     \
        }                                                                          \
  }
// These names are the stored format: after renaming one, values saved earlier are no longer found.
const Number numbers[] = {
    NUMBER("BarID", id),        NUMBER("Visible", visible),  NUMBER("Floating", floating),
    NUMBER("DockBar", dockBar), NUMBER("Row", row),          NUMBER("Column", column),
    NUMBER("XPos", place.x),    NUMBER("YPos", place.y),     NUMBER("Width", size.cx),
    NUMBER("Height", size.cy),  NUMBER("MRUWidth", mruWidth)};
#undef NUMBER

}  // namespace

void CDockState::SaveState(LPCSTR section) const {
  CWinApp* const app = AfxGetApp();
  if (!app) return;
  const int before = static_cast<int>(app->GetProfileInt(CString(section) + "-Summary", "Bars", 0));
  for (std::size_t i = 0; i < bars_.size(); ++i) {
    const CString name = sectionOf(section, i);
    app->WriteProfileString(name, "WindowName", bars_[i].title);
    for (const Number& number : numbers)
      app->WriteProfileInt(name, number.entry, number.get(bars_[i]));
  }
  // Removes sections left from a longer list: with 5 bars before and 3 now, 3 and 4 are deleted,
  // as a null entry drops the whole section. The max keeps a negative count from turning into a
  // huge unsigned one.
  for (std::size_t i = bars_.size(); i < static_cast<std::size_t>(std::max(before, 0)); ++i)
    app->WriteProfileString(sectionOf(section, i), nullptr, nullptr);
  app->WriteProfileInt(CString(section) + "-Summary", "Bars", static_cast<int>(bars_.size()));
}

void CDockState::LoadState(LPCSTR section) {
  bars_.clear();
  CWinApp* const app = AfxGetApp();
  if (!app) return;
  constexpr int most = 256;
  // The count comes from stored settings and may be anything: -1 reads no bars, 100000 reads 256.
  const int count = std::clamp(
      static_cast<int>(app->GetProfileInt(CString(section) + "-Summary", "Bars", 0)), 0, most);
  for (int i = 0; i < count; ++i) {
    const CString name = sectionOf(section, static_cast<std::size_t>(i));
    Bar bar;
    bar.title = app->GetProfileString(name, "WindowName");
    // The default is the value the new Bar already has, so a missing entry leaves its field
    // unchanged.
    for (const Number& number : numbers)
      number.set(bar, static_cast<int>(app->GetProfileInt(name, number.entry, number.get(bar))));
    bars_.push_back(bar);
  }
}

void CFrameWnd::GetDockState(CDockState& state) const {
  state.Clear();
  for (CControlBar* const bar : m_listControlBars) {
    // Dock bars are made by EnableDocking and aren't part of the state.
    if (bar->IsDockBar() || !bar->m_hWnd) continue;
    CDockState::Bar entry;
    entry.id = LOWORD(static_cast<DWORD>(bar->GetDlgCtrlID()));
    bar->GetWindowText(entry.title);
    entry.visible = bar->IsVisible();
    entry.floating = bar->IsFloating();
    entry.mruWidth = bar->m_nMRUWidth;
    entry.size = bar->GetStateSize();
    if (entry.floating) {
      CRect place;
      // The place is that of the floating frame and not of the bar in it, because FloatControlBar
      // moves the frame.
      bar->GetParentFrame()->GetWindowRect(place);
      entry.place = place.TopLeft();
    } else if (bar->m_pDockBar) {
      entry.dockBar = LOWORD(static_cast<DWORD>(bar->m_pDockBar->GetDlgCtrlID()));
      const auto& rows = bar->m_pDockBar->GetRows();
      for (std::size_t row = 0; row < rows.size(); ++row)
        for (std::size_t column = 0; column < rows[row].size(); ++column)
          if (rows[row][column] == bar) {
            entry.row = static_cast<int>(row);
            entry.column = static_cast<int>(column);
          }
    }
    state.bars_.push_back(entry);
  }
}

void CFrameWnd::SetDockState(const CDockState& state) {
  // Row by row, so that each bar finds its neighbours there.
  std::vector<CDockState::Bar> bars = state.bars_;
  // The sides are sorted together; lastRow below keeps them apart again.
  std::ranges::stable_sort(bars, [](const auto& a, const auto& b) {
    return std::tie(a.row, a.column) < std::tie(b.row, b.column);
  });
  std::map<UINT, int> lastRow;
  for (const CDockState::Bar& entry : bars) {
    CControlBar* const bar = GetControlBar(entry.id);
    // A bar that was saved but no longer exists in this frame is skipped.
    if (!bar) continue;
    bar->m_nMRUWidth = entry.mruWidth;
    // Done before docking, so that the bar is placed with its restored size; an empty saved size
    // is ignored.
    if (entry.size.cx > 0 && entry.size.cy > 0) bar->SetStateSize(entry.size);
    if (entry.floating && bar->GetDockingFrame()) {
      FloatControlBar(bar, entry.place);
    } else if (auto* const side = dynamic_cast<CDockBar*>(GetControlBar(entry.dockBar))) {
      const auto known = lastRow.find(entry.dockBar);
      // Tells the side whether the bar joins the row of the one before it. For saved rows 0, 0 and
      // 1 on one side the flag is false, true, false, giving two bars in the first row and one in
      // the next.
      side->DockInRow(bar, known != lastRow.end() && known->second == entry.row);
      lastRow[entry.dockBar] = entry.row;
    }
    ShowControlBar(bar, entry.visible, FALSE);
  }
  RecalcLayout();
}

void CFrameWnd::SaveBarState(LPCSTR section) const {
  CDockState state;
  GetDockState(state);
  state.SaveState(section);
}

void CFrameWnd::LoadBarState(LPCSTR section) {
  CDockState state;
  state.LoadState(section);
  SetDockState(state);
}
