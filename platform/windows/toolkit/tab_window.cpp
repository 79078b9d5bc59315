#include "platform/windows/toolkit/tab_window.h"

#include "platform/windows/toolkit/tab_look.h"

IMPLEMENT_DYNAMIC(SECTabControlBase, CWnd)
IMPLEMENT_DYNCREATE(SEC3DTabControl, SECTabControlBase)
IMPLEMENT_DYNAMIC(SECTabWndBase, CWnd)
IMPLEMENT_DYNCREATE(SEC3DTabWnd, SECTabWndBase)

// ---- The tabs ----------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(SECTabControlBase, CWnd)
ON_WM_SIZE()
ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

BOOL SECTabControlBase::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
  EnableToolTips();
  return CWnd::CreateEx(0, nullptr, nullptr, style | WS_CHILD, rect, parent, id);
}

SECTab* SECTabControlBase::GetTab(int index) {
  return index >= 0 && index < GetTabCount() ? &tabs_[static_cast<std::size_t>(index)] : nullptr;
}

void SECTabControlBase::InsertTab(int index, const SECTab& tab) {
  tabs_.insert(tabs_.begin() + std::clamp(index, 0, GetTabCount()), tab);
  RefreshTabs();
}
void SECTabControlBase::RemoveTab(int index) {
  if (!GetTab(index)) return;
  tabs_.erase(tabs_.begin() + index);
  RefreshTabs();
}
void SECTabControlBase::RefreshTabs() {
  if (!m_hWnd) return;
  LayoutTabs();
  Invalidate();
}

void SECTabControlBase::SelectTab(int index) {
  for (int i = 0; i < GetTabCount(); ++i) GetTab(i)->m_bSelected = i == index;
  RefreshTabs();
}
int SECTabControlBase::GetSelectedTab() const {
  const auto tab = std::ranges::find_if(tabs_, &SECTab::m_bSelected);
  return tab == tabs_.end() ? -1 : static_cast<int>(tab - tabs_.begin());
}
int SECTabControlBase::HitTest(CPoint point) const {
  const auto tab = std::ranges::find_if(
      tabs_, [point](const SECTab& each) { return each.m_rect.PtInRect(point); });
  return tab == tabs_.end() ? -1 : static_cast<int>(tab - tabs_.begin());
}

void SECTabControlBase::OnSize(UINT type, int width, int height) {
  CWnd::OnSize(type, width, height);
  RefreshTabs();
}

void SECTabControlBase::OnLButtonDown(UINT, CPoint point) {
  const int index = HitTest(point);
  if (index < 0) return;
  SelectTab(index);
  GetParent()->SendMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), static_cast<int>(tabClicked)),
                           static_cast<LPARAM>(m_hWnd.number()));
}

// Without labels the tips say what a tab is.
INT_PTR SECTabControlBase::OnToolHitTest(CPoint point, TOOLINFO* info) const {
  const int index = m_bShowLabels ? -1 : HitTest(point);
  if (index < 0) return -1;
  if (info) {
    const SECTab& tab = tabs_[static_cast<std::size_t>(index)];
    info->hwnd = m_hWnd;
    info->uId = static_cast<UINT_PTR>(index) + 1;
    info->rect = tab.m_rect;
    info->lpszText = const_cast<LPSTR>(LPCSTR(tab.label_));
  }
  return index + 1;
}

BEGIN_MESSAGE_MAP(SEC3DTabControl, SECTabControlBase)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

namespace {
constexpr int iconSize = 16;
constexpr int tabSpace = 6;
}  // namespace

int SEC3DTabControl::GetExtent() const { return iconSize + 8; }

// All side by side; when there is no room, all get the same.
void SEC3DTabControl::LayoutTabs() {
  CRect area;
  GetClientRect(area);
  CClientDC context(this);
  const HGDIOBJ font = context.SelectObject(HGDIOBJ(::GetStockObject(DEFAULT_GUI_FONT)));
  std::vector<int> widths;
  int total = 0;
  for (const SECTab& tab : tabs_) {
    int width = 2 * tabSpace + (tab.m_hIcon ? iconSize : 0);
    const bool labelled = m_bShowLabels || !tab.m_hIcon;
    if (labelled && !tab.label_.IsEmpty())
      width += context.GetTextExtent(tab.label_).cx + (tab.m_hIcon ? 4 : 0);
    widths.push_back(width);
    total += width;
  }
  context.SelectObject(font);
  const int room = area.Width() - 4;
  int left = area.left + 2;
  for (std::size_t i = 0; i < tabs_.size(); ++i) {
    const int width = total > room ? room / GetTabCount() : widths[i];
    tabs_[i].m_rect = CRect(left, area.top, left + width, area.bottom - 2);
    left += width;
  }
}

void SEC3DTabControl::OnPaint() {
  CPaintDC context(this);
  CRect area;
  GetClientRect(area);
  context.FillSolidRect(area, GetSysColor(COLOR_3DFACE));
  drawTabLine(context, area.left, area.top, area.Width());
  const HGDIOBJ font = context.SelectObject(HGDIOBJ(::GetStockObject(DEFAULT_GUI_FONT)));
  for (const SECTab& tab : tabs_) {
    const CRect& rect = tab.m_rect;
    drawTab(context, rect, tab.m_bSelected != FALSE);
    int left = rect.left + tabSpace;
    if (tab.m_hIcon) {
      ::DrawIconEx(context.m_hDC, left, rect.top + (rect.Height() - iconSize) / 2, tab.m_hIcon,
                   iconSize, iconSize, 0, nullptr, DI_NORMAL);
      left += iconSize + 4;
    }
    if (tab.m_hIcon && !m_bShowLabels) continue;
    CRect words(left, rect.top, rect.right - 3, rect.bottom);
    context.SetBkMode(TRANSPARENT);
    context.SetTextColor(GetSysColor(COLOR_BTNTEXT));
    context.DrawText(tab.label_, words, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
  }
  context.SelectObject(font);
}

// ---- The window around -------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(SECTabWndBase, CWnd)
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

SECTabWndBase::~SECTabWndBase() {
  if (m_hWnd) DestroyWindow();
  delete m_pTabControl;
  for (const HICON icon : icons_) ::DestroyIcon(icon);
}

BOOL SECTabWndBase::Create(CWnd* parent, DWORD style, UINT id) {
  constexpr DWORD own =
      TWS_TABS_ON_TOP | TWS_TABS_ON_BOTTOM | TWS_TABS_ON_LEFT | TWS_TABS_ON_RIGHT | TWS_SIZABLE;
  m_dwTabStyle = style & own;
  if (!CWnd::CreateEx(0, nullptr, nullptr, (style & ~own) | WS_CHILD | WS_CLIPCHILDREN,
                      CRect(0, 0, 0, 0), parent, id))
    return FALSE;
  return CreateTabCtrl(style, AFX_IDW_PANE_LAST);
}

BOOL SEC3DTabWnd::CreateTabCtrl(DWORD, UINT id) {
  m_pTabControl = new SEC3DTabControl;
  return m_pTabControl->Create(m_dwTabCtrlStyle | WS_VISIBLE, CRect(0, 0, 0, 0), this, id);
}

// ---- Tabs and windows --------------------------------------------------------------------------

int SECTabWndBase::GetTabCount() const { return m_pTabControl ? m_pTabControl->GetTabCount() : 0; }

CWnd* SECTabWndBase::AddTab(CRuntimeClass* viewClass, LPCSTR label, CCreateContext* context,
                            UINT id) {
  return InsertTab(viewClass, GetTabCount(), label, context, id);
}

CWnd* SECTabWndBase::InsertTab(CRuntimeClass* viewClass, int index, LPCSTR label,
                               CCreateContext* context, UINT id) {
  CObject* const made = viewClass->CreateObject();
  auto* const window = dynamic_cast<CWnd*>(made);
  if (!window) {
    delete made;
    return nullptr;
  }
  CCreateContext own;
  own.m_pNewViewClass = viewClass;
  if (!id || id == static_cast<UINT>(-1)) id = nextId_++;
  if (!window->Create(nullptr, nullptr, WS_CHILD, CRect(0, 0, 0, 0), this, id,
                      context ? context : &own))
    return nullptr;
  InsertTab(window, index, label);
  window->SendMessage(WM_INITIALUPDATE);
  return window;
}

void SECTabWndBase::AddTab(CWnd* window, LPCSTR label) { InsertTab(window, GetTabCount(), label); }

void SECTabWndBase::InsertTab(CWnd* window, int index, LPCSTR label) {
  if (!m_pTabControl) return;
  SECTab tab;
  tab.label_ = label;
  tab.m_pClient = window;
  window->ShowWindow(SW_HIDE);
  m_pTabControl->InsertTab(index, tab);
  RecalcLayout();
}

void SECTabWndBase::RemoveTab(int index) {
  const SECTab* const tab = m_pTabControl ? m_pTabControl->GetTab(index) : nullptr;
  if (!tab) return;
  const BOOL wasActive = tab->m_bSelected;
  if (tab->m_pClient->m_hWnd) tab->m_pClient->ShowWindow(SW_HIDE);
  m_pTabControl->RemoveTab(index);
  if (wasActive && GetTabCount() > 0) ActivateTab(std::min(index, GetTabCount() - 1));
}
void SECTabWndBase::RemoveTab(CWnd* window) {
  int index = 0;
  if (FindTab(window, index)) RemoveTab(index);
}

void SECTabWndBase::ActivateTab(int index) {
  if (!m_pTabControl || !m_pTabControl->GetTab(index)) return;
  m_pTabControl->SelectTab(index);
  RecalcLayout();
  CWnd* const front = m_pTabControl->GetTab(index)->m_pClient;
  front->ShowWindow(SW_SHOW);
  const HWND focus = ::GetFocus();
  const bool hadFocus = focus && ::IsChild(m_hWnd, focus);
  for (int i = 0; i < GetTabCount(); ++i)
    if (i != index) m_pTabControl->GetTab(i)->m_pClient->ShowWindow(SW_HIDE);
  if (hadFocus) front->SetFocus();
}
void SECTabWndBase::ActivateTab(CWnd* window) {
  int index = 0;
  if (FindTab(window, index)) ActivateTab(index);
}

BOOL SECTabWndBase::GetActiveTab(int& index) const {
  index = m_pTabControl ? m_pTabControl->GetSelectedTab() : -1;
  return index >= 0;
}
BOOL SECTabWndBase::GetActiveTab(CWnd*& window) const {
  int index = 0;
  window = GetActiveTab(index) ? m_pTabControl->GetTab(index)->m_pClient : nullptr;
  return window != nullptr;
}

BOOL SECTabWndBase::GetTabInfo(int index, LPCSTR& label, BOOL& selected, CWnd*& window,
                               void*& extra) const {
  const SECTab* const tab = m_pTabControl ? m_pTabControl->GetTab(index) : nullptr;
  if (!tab) return FALSE;
  label = tab->label_;
  selected = tab->m_bSelected;
  window = tab->m_pClient;
  extra = tab->m_pExtra;
  return TRUE;
}

BOOL SECTabWndBase::FindTab(const CWnd* window, int& index) const {
  for (index = 0; index < GetTabCount(); ++index)
    if (m_pTabControl->GetTab(index)->m_pClient == window) return TRUE;
  return FALSE;
}

void SECTabWndBase::SetTabIcon(int index, HICON icon) {
  SECTab* const tab = m_pTabControl ? m_pTabControl->GetTab(index) : nullptr;
  if (!tab) return;
  tab->m_hIcon = icon;
  m_pTabControl->RefreshTabs();
}
void SECTabWndBase::SetTabIcon(int index, UINT iconId, int width, int height) {
  const LPCSTR name = MAKEINTRESOURCE(static_cast<int>(iconId));
  const HICON icon(
      ::LoadImage(AfxFindResourceHandle(name, RT_GROUP_ICON), name, IMAGE_ICON, width, height, 0));
  if (!icon) return;
  icons_.push_back(icon);
  SetTabIcon(index, icon);
}

// ---- Layout and messages -----------------------------------------------------------------------

void SECTabWndBase::RecalcLayout() {
  if (!m_hWnd || !m_pTabControl || !m_pTabControl->m_hWnd) return;
  CRect area;
  GetClientRect(area);
  const int extent = std::min(m_pTabControl->GetExtent(), area.Height());
  CRect tabs = area;
  if (m_dwTabStyle & TWS_TABS_ON_TOP)
    area.top = tabs.bottom = tabs.top + extent;
  else
    area.bottom = tabs.top = tabs.bottom - extent;
  m_pTabControl->MoveWindow(tabs);
  for (int i = 0; i < GetTabCount(); ++i) m_pTabControl->GetTab(i)->m_pClient->MoveWindow(area);
}

void SECTabWndBase::OnSize(UINT type, int width, int height) {
  CWnd::OnSize(type, width, height);
  RecalcLayout();
}

void SECTabWndBase::OnSetFocus(CWnd* before) {
  CWnd* front = nullptr;
  if (GetActiveTab(front))
    front->SetFocus();
  else
    CWnd::OnSetFocus(before);
}

BOOL SECTabWndBase::OnEraseBkgnd(CDC* context) {
  CRect area;
  GetClientRect(area);
  context->FillSolidRect(area, GetSysColor(COLOR_3DFACE));
  return TRUE;
}

BOOL SECTabWndBase::OnCommand(WPARAM wParam, LPARAM lParam) {
  if (m_pTabControl && HWND(lParam) == m_pTabControl->m_hWnd) {
    ActivateTab(m_pTabControl->GetSelectedTab());
    return TRUE;
  }
  return CWnd::OnCommand(wParam, lParam);
}

// Commands reach the window in front too.
BOOL SECTabWndBase::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler) {
  CWnd* front = nullptr;
  if (GetActiveTab(front) && front->OnCmdMsg(id, code, extra, handler)) return TRUE;
  return CWnd::OnCmdMsg(id, code, extra, handler);
}
