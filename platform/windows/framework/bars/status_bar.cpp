/*
 * Shows panes of text in the system's status control and keeps its own record of each pane in
 * panes_, where a pane's index is also its part number in the control. SetIndicators fills the
 * record, UpdatePanes turns the widths into part edges, and ShowPane sends one text. The setters
 * change the record first and then redraw one pane or lay out the whole bar, whichever the change
 * needs. Command updates reach the same setters through PaneItem.
 */
#include "platform/kernel/characters.h"
#include "platform/windows/framework/bars/bars.h"

IMPLEMENT_DYNAMIC(CStatusBar, CControlBar)

BEGIN_MESSAGE_MAP(CStatusBar, CControlBar)
ON_WM_PAINT()
ON_WM_SIZE()
ON_WM_ERASEBKGND()
ON_WM_NCHITTEST()
ON_MESSAGE(WM_SETTEXT, &CStatusBar::OnSetText)
ON_MESSAGE(WM_GETTEXT, &CStatusBar::OnGetText)
ON_MESSAGE(WM_GETTEXTLENGTH, &CStatusBar::OnGetTextLength)
END_MESSAGE_MAP()

CStatusBar::CStatusBar() { SetBorders(0, 2, 0, 0); }

BOOL CStatusBar::Create(CWnd* parent, DWORD style, UINT id) {
  return CreateEx(parent, 0, style, id);
}

BOOL CStatusBar::CreateEx(CWnd* parent, DWORD controlStyle, DWORD style, UINT id) {
  m_dwStyle = style & CBRS_ALL;
  style = (style & ~CBRS_ALL) | WS_CHILD | CCS_NOPARENTALIGN | CCS_NOMOVEY | CCS_NODIVIDER |
          CCS_NORESIZE | controlStyle;
  // The corner of a frame that can be sized is a grip.
  if (parent && (parent->GetStyle() & WS_THICKFRAME)) style |= SBARS_SIZEGRIP;
  return CWnd::Create(STATUSCLASSNAME, nullptr, style, CRect(0, 0, 0, 0), parent, id);
}

BOOL CStatusBar::PreCreateWindow(CREATESTRUCT& description) {
  return CControlBar::PreCreateWindow(description);
}

CStatusBarCtrl& CStatusBar::GetStatusBarCtrl() const {
  control_.m_hWnd = m_hWnd;
  return control_;
}

// ---- Panes --------------------------------------------------------------------------------------

namespace {

// Measures in the font that the control uses, or in the default GUI font if it reports none. The
// former font is selected back before the context is released.
int widthOfText(const CWnd& bar, const CString& text) {
  CClientDC context(const_cast<CWnd*>(&bar));
  const HFONT font(bar.SendMessage(WM_GETFONT));
  const HGDIOBJ before =
      context.SelectObject(HGDIOBJ(font ? font : HFONT(::GetStockObject(DEFAULT_GUI_FONT))));
  const int width = context.GetTextExtent(text).cx;
  context.SelectObject(before);
  return width;
}

}  // namespace

BOOL CStatusBar::SetIndicators(const UINT* ids, int count) {
  panes_.assign(static_cast<std::size_t>(count), Pane());
  m_nCount = count;
  for (int i = 0; i < count; ++i) {
    Pane& pane = panes_[static_cast<std::size_t>(i)];
    pane.id = ids ? ids[i] : 0;
    // A pane with a string is as wide as that string. Without one, the first pane becomes the
    // stretching message line, and a later pane gets a quarter of the screen, which is 480 on a
    // screen 1920 wide.
    if (pane.id != 0 && pane.text.LoadString(pane.id)) {
      pane.width = widthOfText(*this, pane.text);
    } else if (i == 0) {
      pane.style = SBPS_STRETCH | SBPS_NOBORDERS;
    } else {
      pane.width = GetSystemMetrics(SM_CXSCREEN) / 4;
    }
  }
  UpdatePanes();
  return TRUE;
}

void CStatusBar::UpdatePanes() {
  if (!m_hWnd || panes_.empty()) return;
  int borders[3] = {0, 2, 2};
  SendMessage(SB_GETBORDERS, 0, reinterpret_cast<LPARAM>(borders));
  CRect area;
  GetClientRect(area);
  CalcInsideRect(area, TRUE);
  constexpr int padding = 6;
  int fixed = 0, stretching = 0;
  for (const Pane& pane : panes_) {
    // The gap that the control puts between parts counts as fixed too. If the panes need more than
    // the area has, nothing is spare and they run past its end.
    fixed += pane.width + padding + borders[2];
    if (pane.style & SBPS_STRETCH) ++stretching;
  }
  int spare = std::max(area.Width() - fixed, 0);
  std::vector<int> edges;
  int right = area.left;
  for (const Pane& pane : panes_) {
    int width = pane.width + padding;
    if ((pane.style & SBPS_STRETCH) && stretching > 0) {
      // Dividing by the panes still to come hands out the rounding rest as well: 101 spare for two
      // panes gives 50, then 51.
      const int part = spare / stretching--;
      width += part;
      spare -= part;
    }
    // The control wants right edges, not widths. From 0, with a gap of 2, panes of 100 and 50 end
    // at 106 and 164, as each has 6 of padding and the second begins at 108.
    right += width;
    edges.push_back(right);
    right += borders[2];
  }
  SendMessage(SB_SETPARTS, edges.size(), reinterpret_cast<LPARAM>(edges.data()));
  // The texts follow the parts, since a text can be set only in a part that exists.
  for (std::size_t i = 0; i < panes_.size(); ++i) ShowPane(i);
}

void CStatusBar::ShowPane(std::size_t index) {
  const Pane& pane = panes_[index];
  const UINT kind = pane.style & (SBPS_NOBORDERS | SBPS_POPOUT | SBPS_OWNERDRAW);
  // A disabled pane is shown empty but keeps its text in panes_, so enabling it brings the text
  // back. The part number and the drawing kind share one parameter.
  const bool hidden = (pane.style & (SBPS_DISABLED | SBPS_OWNERDRAW)) != 0;
  SendMessage(SB_SETTEXT, index | kind, reinterpret_cast<LPARAM>(hidden ? "" : LPCSTR(pane.text)));
}

int CStatusBar::CommandToIndex(UINT id) const {
  const auto pane = std::ranges::find(panes_, id, &Pane::id);
  return pane == panes_.end() ? -1 : static_cast<int>(pane - panes_.begin());
}
// The range check for the calls that take an index: a bad one gives null, which they turn into 0,
// an empty text, FALSE or no action.
const CStatusBar::Pane* CStatusBar::PaneAt(int index) const {
  return index >= 0 && index < static_cast<int>(panes_.size())
             ? &panes_[static_cast<std::size_t>(index)]
             : nullptr;
}
UINT CStatusBar::GetItemID(int index) const {
  const Pane* const pane = PaneAt(index);
  return pane ? pane->id : 0;
}
void CStatusBar::GetItemRect(int index, LPRECT rect) const {
  if (!SendMessage(SB_GETRECT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(rect)))
    ::SetRectEmpty(rect);
}
CString CStatusBar::GetPaneText(int index) const {
  const Pane* const pane = PaneAt(index);
  return pane ? pane->text : CString();
}
BOOL CStatusBar::SetPaneText(int index, LPCSTR text, BOOL update) {
  if (!PaneAt(index)) return FALSE;
  Pane& pane = panes_[static_cast<std::size_t>(index)];
  // Updates may set the same text again and again, and leaving here spares the control a redraw
  // each time.
  if (pane.text == CString(text)) return TRUE;
  pane.text = text;
  if (update && m_hWnd) ShowPane(static_cast<std::size_t>(index));
  return TRUE;
}
void CStatusBar::SetPaneInfo(int index, UINT id, UINT style, int width) {
  if (!PaneAt(index)) return;
  Pane& pane = panes_[static_cast<std::size_t>(index)];
  // The exclusive or finds a change of the stretch bit in either direction. Such a change or a new
  // width moves the edges of other panes, while a change to SBPS_DISABLED alone redraws just this
  // pane.
  const bool moves = pane.width != width || ((pane.style ^ style) & SBPS_STRETCH);
  const bool changes = pane.style != style;
  pane.id = id;
  pane.style = style;
  pane.width = width;
  if (moves)
    UpdatePanes();
  else if (changes && m_hWnd)
    ShowPane(static_cast<std::size_t>(index));
}
UINT CStatusBar::GetPaneStyle(int index) const {
  const Pane* const pane = PaneAt(index);
  return pane ? pane->style : 0;
}
void CStatusBar::SetPaneStyle(int index, UINT style) {
  if (const Pane* const pane = PaneAt(index)) SetPaneInfo(index, pane->id, style, pane->width);
}

// ---- Layout and messages ------------------------------------------------------------------------

CSize CStatusBar::CalcFixedLayout(BOOL, BOOL) {
  TEXTMETRIC metrics{};
  {
    CClientDC context(this);
    const HFONT font(SendMessage(WM_GETFONT));
    const HGDIOBJ before =
        context.SelectObject(HGDIOBJ(font ? font : HFONT(::GetStockObject(DEFAULT_GUI_FONT))));
    context.GetTextMetrics(&metrics);
    context.SelectObject(before);
  }
  int borders[3] = {0, 2, 2};
  SendMessage(SB_GETBORDERS, 0, reinterpret_cast<LPARAM>(borders));
  CRect edges(0, 0, 0, 0);
  CalcInsideRect(edges, TRUE);
  // A font 16 high with 3 of internal leading and a vertical border of 2 gives 16 - 3 + 4 + 5 =
  // 22, before the bar's own borders are added.
  const int height = metrics.tmHeight - metrics.tmInternalLeading + 2 * borders[1] + 5;
  return {32767, height + edges.top - edges.bottom};
}

void CStatusBar::CalcInsideRect(CRect& rect, BOOL horizontal) const {
  CControlBar::CalcInsideRect(rect, horizontal);
  const CFrameWnd* const frame = GetParentFrame();
  const bool zoomed = frame && frame->IsZoomed();
  // Keeps the panes clear of the size grip. A maximized frame can't be sized by its corner, so
  // there the panes get the full width.
  if (m_hWnd && (GetStyle() & SBARS_SIZEGRIP) && !zoomed)
    rect.right -= GetSystemMetrics(SM_CXVSCROLL);
}

void CStatusBar::OnSize(UINT type, int width, int height) {
  CControlBar::OnSize(type, width, height);
  UpdatePanes();
}

// The point and the window rectangle are both in screen coordinates. The grip is as wide here as
// the strip that CalcInsideRect leaves free, and the two must stay equal.
LRESULT CStatusBar::OnNcHitTest(CPoint point) {
  // A status bar in the frame's corner sizes the frame.
  if (GetStyle() & SBARS_SIZEGRIP) {
    CRect grip;
    GetWindowRect(grip);
    grip.left = grip.right - GetSystemMetrics(SM_CXVSCROLL);
    CFrameWnd* const frame = GetParentFrame();
    if (grip.PtInRect(point) && frame && !frame->IsZoomed()) return HTBOTTOMRIGHT;
  }
  return HTCLIENT;
}

// The bar's text is that of the message line, its first pane.
LRESULT CStatusBar::OnSetText(WPARAM, LPARAM text) {
  // The message line is the pane with id 0. If there is none, CommandToIndex gives -1 and the
  // maximum makes it the first pane.
  const int line = std::max(CommandToIndex(0), 0);
  return SetPaneText(line, reinterpret_cast<LPCSTR>(text));
}
LRESULT CStatusBar::OnGetText(WPARAM size, LPARAM buffer) {
  const CString text = GetPaneText(std::max(CommandToIndex(0), 0));
  return static_cast<LRESULT>(
      platform::copyToBuffer(text.view(), reinterpret_cast<char*>(buffer), size));
}
LRESULT CStatusBar::OnGetTextLength(WPARAM, LPARAM) {
  return GetPaneText(std::max(CommandToIndex(0), 0)).GetLength();
}

BOOL CStatusBar::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
  // The parent gets WM_DRAWITEM for owner-drawn panes and it is handed back to the bar here. TRUE
  // marks it as handled.
  if (message != WM_DRAWITEM) return CWnd::OnChildNotify(message, wParam, lParam, result);
  DrawItem(reinterpret_cast<LPDRAWITEMSTRUCT>(lParam));
  return TRUE;
}

namespace {

// A pane: its text shows while its command is enabled.
class PaneItem : public CCmdUI {
 public:
  void Enable(BOOL on) override {
    // Tells DoUpdate that a handler has decided on the state, so it doesn't apply its own default.
    m_bEnableChanged = TRUE;
    change(on ? 0 : SBPS_DISABLED, SBPS_DISABLED);
  }
  void SetCheck(int check) override { change(check ? SBPS_POPOUT : 0, SBPS_POPOUT); }
  void SetText(LPCSTR text) override {
    static_cast<CStatusBar*>(m_pOther)->SetPaneText(static_cast<int>(m_nIndex), text);
  }

 private:
  // Changes just the bits in the mask, so that enabling a pane leaves its popped-out or stretching
  // style alone.
  void change(UINT bits, UINT mask) {
    auto& bar = *static_cast<CStatusBar*>(m_pOther);
    const int index = static_cast<int>(m_nIndex);
    bar.SetPaneStyle(index, (bar.GetPaneStyle(index) & ~mask) | bits);
  }
};

}  // namespace

void CStatusBar::OnUpdateCmdUI(CFrameWnd* target, BOOL) {
  PaneItem item;
  item.m_pOther = this;
  item.m_nIndexMax = static_cast<UINT>(panes_.size());
  for (item.m_nIndex = 0; item.m_nIndex < item.m_nIndexMax; ++item.m_nIndex) {
    item.m_nID = panes_[item.m_nIndex].id;
    // The bar's own handlers are asked first and the target only if they decline. Panes with id 0,
    // such as the message line, are skipped, and FALSE leaves a pane without a handler as it is.
    if (item.m_nID && !CWnd::OnCmdMsg(item.m_nID, CN_UPDATE_COMMAND_UI, &item, nullptr))
      item.DoUpdate(target, FALSE);
  }
  UpdateDialogControls(target, FALSE);
}
