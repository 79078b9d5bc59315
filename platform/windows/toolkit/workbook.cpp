#include "platform/windows/toolkit/workbook.h"

#include "platform/windows/toolkit/menu_bar.h"
#include "platform/windows/toolkit/tab_look.h"

IMPLEMENT_DYNCREATE(SECWorkbookClient, CWnd)
IMPLEMENT_DYNCREATE(SECWorkbook, CMDIFrameWnd)
IMPLEMENT_DYNCREATE(SECWorksheet, CMDIChildWnd)

// ---- The area of the children, with its tabs ---------------------------------------------------

BEGIN_MESSAGE_MAP(SECWorkbookClient, CWnd)
ON_WM_NCCALCSIZE()
ON_WM_NCPAINT()
ON_WM_NCHITTEST()
ON_WM_NCLBUTTONDOWN()
END_MESSAGE_MAP()

SECWorkbook* SECWorkbookClient::GetWorkbook() const {
  return dynamic_cast<SECWorkbook*>(FromHandlePermanent(::GetParent(m_hWnd)));
}

void SECWorkbookClient::OnNcCalcSize(BOOL calculate, NCCALCSIZE_PARAMS* area) {
  CWnd::OnNcCalcSize(calculate, area);
  const SECWorkbook* const workbook = GetWorkbook();
  RECT& rect = area->rgrc[0];
  if (workbook && workbook->IsWorkbookMode() && rect.bottom - rect.top > tabHeight)
    rect.bottom -= tabHeight;
}

namespace {

// As the kind of its document calls it.
CString kindOf(CWnd& child) {
  CString kind;
  auto* const frame = dynamic_cast<CFrameWnd*>(&child);
  CDocument* const document = frame ? frame->GetActiveDocument() : nullptr;
  if (const CDocTemplate* const source = document ? document->GetDocTemplate() : nullptr)
    source->GetDocString(kind, CDocTemplate::windowTitle);
  return kind;
}

// "Kind - Document" or "Document - Kind": of many tabs each would show little more than the kind.
CString withoutKind(const CString& title, const CString& kind) {
  const CString before = kind + " - ", after = " - " + kind;
  if (kind.IsEmpty()) return title;
  if (title.Left(before.GetLength()) == before) return title.Mid(before.GetLength());
  return title.Right(after.GetLength()) == after
             ? title.Left(title.GetLength() - after.GetLength())
             : title;
}

}  // namespace

// In window coordinates, in the order in which the children came.
std::vector<SECWorkbookClient::Tab> SECWorkbookClient::Tabs() const {
  SECWorkbook* const workbook = GetWorkbook();
  std::vector<Tab> tabs;
  if (!workbook || !workbook->IsWorkbookMode()) return tabs;
  for (HWND child = ::GetTopWindow(m_hWnd); child; child = ::GetWindow(child, GW_HWNDNEXT)) {
    if (!(::GetWindowLong(child, GWL_STYLE) & static_cast<LONG>(WS_VISIBLE))) continue;
    Tab tab;
    tab.child = child;
    FromHandle(child)->GetWindowText(tab.title);
    tabs.push_back(tab);
  }
  std::ranges::sort(tabs, {}, [](const Tab& tab) { return ::GetDlgCtrlID(tab.child); });

  CRect client, window;
  GetClientRect(client);
  ClientToScreen(client);
  GetWindowRect(window);
  client.OffsetRect(-window.left, -window.top);
  CClientDC context(nullptr);
  const HGDIOBJ font = context.SelectObject(HGDIOBJ(HFONT(workbook->m_font)));
  constexpr int sideSpace = 10, widest = 160;
  int left = client.left + 4;
  const int fits = tabs.empty() ? 0 : (client.Width() - 8) / static_cast<int>(tabs.size());
  for (Tab& tab : tabs) {
    tab.label = fits < widest ? withoutKind(tab.title, kindOf(*FromHandle(tab.child))) : tab.title;
    const int width = std::min(
        {static_cast<int>(context.GetTextExtent(tab.label).cx) + 2 * sideSpace, widest, fits});
    tab.rect = CRect(left, client.bottom + 1, left + width, client.bottom + tabHeight - 5);
    left += width;
  }
  context.SelectObject(font);
  return tabs;
}

CWnd* SECWorkbookClient::GetTabAt(CPoint point) const {
  for (const Tab& tab : Tabs())
    if (tab.rect.PtInRect(point)) return FromHandle(tab.child);
  return nullptr;
}

void SECWorkbookClient::OnNcPaint() {
  CWnd::OnNcPaint();
  SECWorkbook* const workbook = GetWorkbook();
  if (!workbook || !workbook->IsWorkbookMode()) return;
  CWindowDC context(this);
  CRect client, window;
  GetClientRect(client);
  ClientToScreen(client);
  GetWindowRect(window);
  client.OffsetRect(-window.left, -window.top);
  context.FillSolidRect(client.left, client.bottom, client.Width(), tabHeight,
                        GetSysColor(COLOR_3DFACE));
  const HGDIOBJ font = context.SelectObject(HGDIOBJ(HFONT(workbook->m_font)));
  context.SetBkMode(TRANSPARENT);
  context.SetTextColor(GetSysColor(COLOR_BTNTEXT));
  drawTabLine(context, client.left, client.bottom + 1, client.Width());
  const CWnd* const active = workbook->MDIGetActive();
  for (const Tab& tab : Tabs()) {
    drawTab(context, tab.rect, active && active->m_hWnd == tab.child);
    CRect words = tab.rect;
    words.DeflateRect(5, 0);
    context.DrawText(tab.label, words,
                     DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
  }
  context.SelectObject(font);
}

LRESULT SECWorkbookClient::OnNcHitTest(CPoint point) {
  CRect window;
  GetWindowRect(window);
  return GetTabAt(CPoint(point - window.TopLeft())) ? HTOBJECT : CWnd::OnNcHitTest(point);
}

void SECWorkbookClient::OnNcLButtonDown(UINT hitTest, CPoint point) {
  CRect window;
  GetWindowRect(window);
  CWnd* const child = GetTabAt(CPoint(point - window.TopLeft()));
  if (!child) return CWnd::OnNcLButtonDown(hitTest, point);
  if (child->IsIconic()) child->ShowWindow(SW_RESTORE);
  GetWorkbook()->MDIActivate(child);
}

// What doesn't fit into a tab.
INT_PTR SECWorkbookClient::OnToolHitTest(CPoint point, TOOLINFO* info) const {
  CRect window;
  GetWindowRect(window);
  ScreenToClient(window);
  const std::vector<Tab> tabs = Tabs();
  const auto tab = std::ranges::find_if(
      tabs, [&](const Tab& each) { return each.rect.PtInRect(CPoint(point - window.TopLeft())); });
  if (tab == tabs.end()) return -1;
  const auto number = static_cast<INT_PTR>(tab->child.number());
  if (info) {
    m_tip = tab->title;
    info->hwnd = m_hWnd;
    info->uId = static_cast<UINT_PTR>(number);
    info->rect = tab->rect + window.TopLeft();
    info->lpszText = const_cast<LPSTR>(LPCSTR(m_tip));
  }
  return number;
}

// ---- The frame ---------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(SECWorkbook, CMDIFrameWnd)
END_MESSAGE_MAP()

SECWorkbook::~SECWorkbook() { delete m_pWndClient; }

BOOL SECWorkbook::CreateClient(LPCREATESTRUCT description, CMenu* windowMenu) {
  if (!CMDIFrameWnd::CreateClient(description, windowMenu)) return FALSE;
  if (!m_pWndClient) m_pWndClient = new SECWorkbookClient;
  if (!m_pWndClient->SubclassWindow(m_hWndMDIClient)) return TRUE;
  LOGFONT font{};
  ::GetObject(::GetStockObject(DEFAULT_GUI_FONT), sizeof font, &font);
  m_font.CreateFontIndirect(&font);
  m_pWndClient->EnableToolTips();
  return TRUE;
}

void SECWorkbook::SetWorkbookMode(BOOL on) {
  if (std::exchange(m_bWorkbookMode, on) == on || !m_hWndMDIClient) return;
  ::SetWindowPos(m_hWndMDIClient, nullptr, 0, 0, 0, 0,
                 SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void SECWorkbook::ChildrenChanged() {
  if (m_bWorkbookMode && ::IsWindow(m_hWndMDIClient))
    ::RedrawWindow(m_hWndMDIClient, nullptr, nullptr, RDW_FRAME | RDW_INVALIDATE | RDW_NOCHILDREN);
  if (m_pMenuBar) m_pMenuBar->UpdateCaptionBtns();
}

void SECWorkbook::OnDestroy() {
  // The window takes its menu along, as any other does.
  m_pMenuBar = nullptr;
  m_hMainMenu = nullptr;
  CMDIFrameWnd::OnDestroy();
}

// ---- Menus -------------------------------------------------------------------------------------

void SECWorkbook::SetMenuBar(SECMDIMenuBar* bar) {
  m_pMenuBar = bar;
  const HMENU menu = ::GetMenu(m_hWnd);
  if (!bar || !menu) return;
  m_hMainMenu = m_hMenuDefault = menu;
  ::SetMenu(m_hWnd, nullptr);
}

void SECWorkbook::ShowMenu(HMENU menu) {
  if (!m_pMenuBar) return CMDIFrameWnd::ShowMenu(menu);
  m_hMainMenu = menu;
  // Only the list of children moves; the frame stays without a menu of its own.
  ::SendMessage(m_hWndMDIClient, WM_MDISETMENU, 0,
                static_cast<LPARAM>(GetWindowMenuPopup(menu).number()));
  m_pMenuBar->Invalidate();
}

void SECWorkbook::OnMenuSelect(UINT id, UINT flags, HMENU menu) {
  if (m_pMenuBar) m_pMenuBar->NoteSelection(flags, menu);
  CMDIFrameWnd::OnMenuSelect(id, flags, menu);
}

void SECWorkbook::OnSysCommand(UINT id, LPARAM lParam) {
  // Alt and a letter open the menu bar, Alt and the space bar the system menu.
  if (m_pMenuBar && (id & 0xFFF0) == SC_KEYMENU && lParam != ' ' &&
      m_pMenuBar->OpenMenuByKey(static_cast<char>(lParam)))
    return;
  CMDIFrameWnd::OnSysCommand(id, lParam);
}

// ---- A child -----------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(SECWorksheet, CMDIChildWnd)
ON_WM_SHOWWINDOW()
ON_MESSAGE(WM_SETTEXT, &SECWorksheet::OnSetText)
END_MESSAGE_MAP()

void SECWorksheet::TellWorkbook() {
  if (auto* const workbook = dynamic_cast<SECWorkbook*>(GetMDIFrame())) workbook->ChildrenChanged();
}

void SECWorksheet::OnDestroy() {
  CMDIChildWnd::OnDestroy();
  TellWorkbook();
}
void SECWorksheet::OnSize(UINT type, int width, int height) {
  CMDIChildWnd::OnSize(type, width, height);
  TellWorkbook();
}
void SECWorksheet::OnMDIActivate(BOOL activate, CWnd* activated, CWnd* deactivated) {
  CMDIChildWnd::OnMDIActivate(activate, activated, deactivated);
  TellWorkbook();
}
void SECWorksheet::OnShowWindow(BOOL show, UINT status) {
  CMDIChildWnd::OnShowWindow(show, status);
  TellWorkbook();
}
LRESULT SECWorksheet::OnSetText(WPARAM, LPARAM) {
  const LRESULT result = Default();
  TellWorkbook();
  return result;
}
