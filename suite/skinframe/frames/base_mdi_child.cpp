#include "suite/skinframe/frames/base_mdi_child.h"

#include "platform/shell/help.h"
#include "suite/basekit/basekit.h"
#include "suite/mfcplus/mfcplus.h"
#include "suite/pathkit/pathkit.h"
#include "suite/skinframe/frames/base_doc_template.h"
#include "suite/skinframe/frames/base_mdi_frame.h"
#include "suite/skinframe/frames/frame_theme.h"
#include "suite/skinframe/frames/frame_tips.h"
#include "suite/skinframe/shared_strings.h"

IMPLEMENT_DYNCREATE(CBaseMDIChildWnd, CCustomDrawnMDIChildWnd)

BEGIN_MESSAGE_MAP(CBaseMDIChildWnd, CCustomDrawnMDIChildWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_MDIACTIVATE()
ON_WM_MOUSEACTIVATE()
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXT, 0, 0xFFFF, &CBaseMDIChildWnd::OnToolTipText)
ON_UPDATE_COMMAND_UI(ID_FILE_OPEN, &CBaseMDIChildWnd::OnUpdateCommandUIDisableMenuItem)
ON_UPDATE_COMMAND_UI(ID_FILE_SAVE_AS, &CBaseMDIChildWnd::OnUpdateCommandUIDisableMenuItem)
ON_UPDATE_COMMAND_UI(ID_FILE_PRINT, &CBaseMDIChildWnd::OnUpdateCommandUIDisableMenuItem)
ON_UPDATE_COMMAND_UI(viewToolBarCommand, &CBaseMDIChildWnd::OnUpdateCommandUIClientToolbar)
ON_COMMAND(viewToolBarCommand, &CBaseMDIChildWnd::OnViewMDIClientToolBar)
ON_COMMAND(ID_FILE_NEW, &CBaseMDIChildWnd::OnFileNew)
ON_COMMAND(ID_HELP_INDEX, &CBaseMDIChildWnd::OnHelpIndex)
ON_MESSAGE(WM_COMMANDHELP, &CBaseMDIChildWnd::OnCommandHelp)
END_MESSAGE_MAP()

BOOL CBaseMDIChildWnd::m_bShowTooltips = TRUE;
LONG CBaseMDIChildWnd::m_dwNumMDIClientsCreated = 0;

// ---- Making ------------------------------------------------------------------------------------

CBaseMDIChildWnd::CBaseMDIChildWnd() {
  const UINT screen = CDisplayUtility::GetDisplayOrder();
  m_bTextLabels = screen >= 2;
  m_bSmallToolBar = screen <= 2;
  m_bShowTooltips = profileShowsTooltips();
  InterlockedIncrement(&m_dwNumMDIClientsCreated);
}

CBaseMDIChildWnd::~CBaseMDIChildWnd() { InterlockedDecrement(&m_dwNumMDIClientsCreated); }

BOOL CBaseMDIChildWnd::LoadFrame(UINT id, DWORD style, CWnd* parent, CCreateContext* context) {
  m_pDocTemplate = context ? context->m_pNewDocTemplate : nullptr;
  if (m_pDocTemplate) m_pDocTemplate->GetDocString(m_strFrameName, CDocTemplate::windowTitle);
  return CCustomDrawnMDIChildWnd::LoadFrame(id, style, parent, context);
}

BOOL CBaseMDIChildWnd::PreCreateWindow(CREATESTRUCT& description) {
  if (m_rectCreate.IsRectEmpty()) {
    RetrieveWindowState();
    GenerateDefaultWindowPos(m_rectCreate);
  }
  description.x = m_rectCreate.left;
  description.y = m_rectCreate.top;
  description.cx = m_rectCreate.Width();
  description.cy = m_rectCreate.Height();
  const auto* const main = dynamic_cast<const CBaseMDIFrameWnd*>(AfxGetMainWnd());
  if (main && main->IsChildrenMaximized()) description.style |= static_cast<LONG>(WS_MAXIMIZE);
  return CCustomDrawnMDIChildWnd::PreCreateWindow(description);
}

BOOL CBaseMDIChildWnd::GenerateDefaultWindowPos(CRect& rect) {
  GetNextMDIChildDefaultRect(rect);
  return TRUE;
}

int CBaseMDIChildWnd::OnCreate(LPCREATESTRUCT description) {
  if (CCustomDrawnMDIChildWnd::OnCreate(description) == -1) return -1;
  // Without its bars the window still serves.
  if (!m_wndReBar.Create(this, RBS_BANDBORDERS | RBS_VARHEIGHT,
                         WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | CBRS_TOP))
    return 0;
  CreateStatusBar(description);
  CreateToolBar(description);
  LoadOwnMenu();
  ColorReBar();
  return 0;
}

void CBaseMDIChildWnd::LoadOwnMenu() {
  const auto* const kind = dynamic_cast<const CBaseMultiDocTemplate*>(m_pDocTemplate);
  if (!kind || !kind->GetMDISpecificMenuResourceID()) return;
  const LPCSTR name = MAKEINTRESOURCE(static_cast<int>(kind->GetMDISpecificMenuResourceID()));
  if (!::FindResource(kind->GetInstanceHandle(), name, RT_MENU)) return;
  m_pMDIMenu = std::make_unique<CMenu>();
  m_pMDIMenu->LoadMenu(name);
}

// ---- Bars --------------------------------------------------------------------------------------

BOOL CBaseMDIChildWnd::CreateStatusBar(LPCREATESTRUCT) {
  if (!m_pStatusBar) m_pStatusBar = std::make_unique<CCustomStatusBar>();
  if (!m_pStatusBar->Create(this)) return FALSE;
  m_indicators = {ID_SEPARATOR};
  if (!m_pStatusBar->SetIndicators(m_indicators.data(), static_cast<int>(m_indicators.size())))
    return FALSE;
  const UINT style = m_pStatusBar->GetPaneStyle(0);
  m_pStatusBar->SetPaneStyle(0, (style & ~SBPS_NOBORDERS) | SBPS_STRETCH | SBPS_OWNERDRAW);
  return TRUE;
}

BOOL CBaseMDIChildWnd::CreateToolBar(LPCREATESTRUCT) {
  const auto* const kind = dynamic_cast<const CBaseMultiDocTemplate*>(m_pDocTemplate);
  if (!kind) return FALSE;
  const LPCSTR name = MAKEINTRESOURCE(static_cast<int>(kind->GetResourceID()));
  const LPCSTR toolBarType = MAKEINTRESOURCE(241);
  if (!::FindResource(AfxFindResourceHandle(name, toolBarType), name, toolBarType)) return FALSE;
  constexpr DWORD style = WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP | CBRS_TOOLTIPS;
  if (!m_wndToolBar.CreateEx(this, TBSTYLE_FLAT, style) || !m_wndToolBar.LoadToolBar(name))
    return FALSE;
  m_wndReBar.AddBar(&m_wndToolBar, nullptr, nullptr, RBBS_GRIPPERALWAYS | RBBS_FIXEDBMP);
  return FALSE;
}

void CBaseMDIChildWnd::ColorReBar() {
  if (!GetTheme() || !m_wndReBar.m_hWnd) return;
  REBARBANDINFO colors{};
  colors.cbSize = sizeof colors;
  colors.fMask = RBBIM_COLORS;
  colors.clrFore = RGB(0, 0, 0);
  colors.clrBack = themeFaceColor();
  CReBarCtrl& bands = m_wndReBar.GetReBarCtrl();
  for (UINT band = 0; band < bands.GetBandCount(); ++band) bands.SetBandInfo(band, &colors);
}

void CBaseMDIChildWnd::RefreshSkin() {
  ColorReBar();
  if (m_pStatusBar) m_pStatusBar->SetBkColor(themeFaceColor());
  CCustomDrawnMDIChildWnd::RefreshSkin();
}

BOOL CBaseMDIChildWnd::ShowControlBar(UINT barId, BOOL show) {
  CControlBar* const bar = GetControlBar(barId);
  if (bar) CFrameWnd::ShowControlBar(bar, show, FALSE);
  return bar != nullptr;
}

void CBaseMDIChildWnd::ShowToolBar() {
  CReBarCtrl& bands = m_wndReBar.GetReBarCtrl();
  const int band = bands.IDToIndex(toolBarBand);
  if (band >= 0) bands.ShowBand(static_cast<UINT>(band), m_bShowToolBar);
}

void CBaseMDIChildWnd::OnViewMDIClientToolBar() {
  m_bShowToolBar = !m_bShowToolBar;
  ShowToolBar();
}
void CBaseMDIChildWnd::OnUpdateCommandUIClientToolbar(CCmdUI* item) {
  item->SetCheck(m_bShowToolBar);
}
void CBaseMDIChildWnd::OnUpdateCommandUIDisableMenuItem(CCmdUI* item) { item->Enable(FALSE); }

// ---- Menus -------------------------------------------------------------------------------------

namespace {

// Null when `frame` itself is the main window.
CMenu* mainMenuFor(const CWnd& frame) {
  CWnd* const main = AfxGetMainWnd();
  if (!main || main == &frame) return nullptr;
  const auto* const shell = dynamic_cast<const CBaseMDIFrameWnd*>(main);
  return shell ? shell->GetMainMenu() : main->GetMenu();
}

}  // namespace

void CBaseMDIChildWnd::OnMDIActivate(BOOL activate, CWnd* activated, CWnd* deactivated) {
  InsertMDISpecificPopupMenu(activate);
  ModifyMDISpecificMenu(activate);
  ModifyToolBarMenu(activate);
  CBaseMDIFrameWnd::RefreshWindowMenu();
  // A page may still ask for its window while the main one is closing.
  auto* const main = dynamic_cast<CBaseMDIFrameWnd*>(AfxGetMainWnd());
  if (main && main->GetMainMenu()) main->RebuildMenuBar();
  CCustomDrawnMDIChildWnd::OnMDIActivate(activate, activated, deactivated);
}

BOOL CBaseMDIChildWnd::InsertMDISpecificPopupMenu(BOOL insert) {
  if (!m_pMDIMenu) return FALSE;
  CMenu* const main = mainMenuFor(*this);
  if (!main) return TRUE;
  if (!insert) return UnMergeMenus(main, m_pMDIMenu.get());
  if (main->GetMenuItemCount() < 2) m_nMenuInsertPos = 0;
  return MergeMenus(main, m_pMDIMenu.get(), m_nMenuInsertPos);
}

BOOL CBaseMDIChildWnd::MergeMenus(CMenu* mainMenu, CMenu* popups, int position) {
  const int first = std::max(0, static_cast<int>(mainMenu->GetMenuItemCount()) + position);
  const int count = static_cast<int>(popups->GetMenuItemCount());
  for (int i = 0; i < count; ++i) {
    CString text;
    popups->GetMenuString(static_cast<UINT>(i), text, MF_BYPOSITION);
    mainMenu->InsertMenu(static_cast<UINT>(first + i), MF_BYPOSITION | MF_POPUP,
                         ::GetSubMenu(*popups, i), text);
  }
  return TRUE;
}

// By text: what the program or another component did to the menu meanwhile doesn't matter.
BOOL CBaseMDIChildWnd::UnMergeMenus(CMenu* mainMenu, CMenu* popups) {
  const auto textAt = [](CMenu* menu, UINT position) {
    CString text;
    menu->GetMenuString(position, text, MF_BYPOSITION);
    return text;
  };
  for (UINT i = 0; i < popups->GetMenuItemCount(); ++i) {
    const CString text = textAt(popups, i);
    if (text.IsEmpty()) continue;
    UINT place = 0;
    while (place < mainMenu->GetMenuItemCount() && textAt(mainMenu, place).CompareNoCase(text) != 0)
      ++place;
    if (place < mainMenu->GetMenuItemCount()) mainMenu->RemoveMenu(place, MF_BYPOSITION);
  }
  return TRUE;
}

BOOL CBaseMDIChildWnd::ModifyToolBarMenu(BOOL activate) {
  const CString title = activate ? GetToolbarTitle() : CString();
  CMenu* const main = title.IsEmpty() ? nullptr : mainMenuFor(*this);
  if (!main) return TRUE;
  CString format, text, viewMenu;
  format.LoadString(IDS_NAMED_TOOLBAR);
  text.Format(format, title);
  viewMenu.LoadString(IDS_MENU_VIEW);
  CEMenu menu;
  menu.Attach(*main);
  if (CMenu* const view = menu.FindSubMenu(viewMenu))
    view->ModifyMenu(viewToolBarCommand, MF_BYCOMMAND | MF_STRING, viewToolBarCommand, text);
  menu.Detach();
  return TRUE;
}

CString CBaseMDIChildWnd::GetToolbarTitle() {
  CString title = m_strFrameName;
  if (const CDocTemplate* const kind = GetDocTemplate())
    kind->GetDocString(title, CDocTemplate::windowTitle);
  return title;
}

CDocTemplate* CBaseMDIChildWnd::GetDocTemplate() {
  const CDocument* const document = GetActiveDocument();
  return document ? document->GetDocTemplate() : nullptr;
}

// ---- What is remembered ------------------------------------------------------------------------

namespace {
constexpr char positionsSection[] = "Positions";
CString labelsEntry(const CString& frame) { return frame + " Text Labels"; }
CString smallEntry(const CString& frame) { return frame + " Small ToolBar"; }
}  // namespace

void CBaseMDIChildWnd::RetrieveWindowState() {
  m_bPositionRestored = GetWindowPosition(m_strFrameName, nullptr);
  CProfileReg settings;
  const auto read = [&settings](const CString& entry, BOOL now) {
    return settings.GetProfileInt(positionsSection, entry, static_cast<DWORD>(now)) != 0;
  };
  m_bTextLabels = read(labelsEntry(m_strFrameName), m_bTextLabels);
  m_bSmallToolBar = read(smallEntry(m_strFrameName), m_bSmallToolBar);
}

void CBaseMDIChildWnd::SaveWindowState() {
  m_bMaximized = IsZoomed();
  m_bMinimized = !m_bMaximized && IsIconic();
  if (!m_bMaximized && !m_bMinimized) {
    GetWindowRect(m_rectWindow);
    if (const CWnd* const main = AfxGetMainWnd()) main->ScreenToClient(m_rectWindow);
  }
  SaveWindowPosition(m_strFrameName);
  CProfileReg settings;
  settings.WriteProfileInt(positionsSection, labelsEntry(m_strFrameName),
                           static_cast<DWORD>(m_bTextLabels));
  settings.WriteProfileInt(positionsSection, smallEntry(m_strFrameName),
                           static_cast<DWORD>(m_bSmallToolBar));
}

void CBaseMDIChildWnd::OnDestroy() {
  SaveWindowState();
  if (m_wndToolBar.m_hWnd) {
    CToolBarCtrl& buttons = m_wndToolBar.GetToolBarCtrl();
    for (CImageList* const images :
         {buttons.GetHotImageList(), buttons.GetImageList(), buttons.GetDisabledImageList()})
      if (images) images->DeleteImageList();
  }
  CCustomDrawnMDIChildWnd::OnDestroy();
}

// ---- The window --------------------------------------------------------------------------------

void CBaseMDIChildWnd::ActivateFrame(int command) {
  if (command == -1) {
    const CMDIFrameWnd* const frame = GetMDIFrame();
    BOOL maximized = FALSE;
    if (frame) frame->MDIGetActive(&maximized);
    if (maximized || (GetStyle() & WS_MAXIMIZE))
      command = SW_SHOWMAXIMIZED;
    else if (GetStyle() & WS_MINIMIZE)
      command = SW_SHOWNORMAL;
  }
  CCustomDrawnMDIChildWnd::ActivateFrame(command);
}

int CBaseMDIChildWnd::OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message) {
  const int answer = CCustomDrawnMDIChildWnd::OnMouseActivate(topLevel, hitTest, message);
  if (IsIconic() && hitTest != HTCAPTION) ShowWindow(SW_SHOWNORMAL);
  return answer;
}

void CBaseMDIChildWnd::ScreenToWindow(CPoint& point) const {
  ScreenToClient(&point);
  if (!IsIconic()) point.y += GetSystemMetrics(SM_CYCAPTION);
}

// ---- Tips and help -----------------------------------------------------------------------------

BOOL CBaseMDIChildWnd::OnToolTipText(UINT id, NMHDR* header, LRESULT* result) {
  if (!m_bShowTooltips) return TRUE;
  prepareFrameTip(*header);
  return CCustomDrawnMDIChildWnd::OnToolTipText(id, header, result);
}

void CBaseMDIChildWnd::OnHelpIndex() {
  CString file = GetHelpFile();
  if (file.IsEmpty()) file = AfxGetApp()->m_pszHelpFilePath;
  ::WinHelp(m_hWnd, file, HELP_CONTENTS, 0);
}

// A window with a help file of its own opens it, unless a menu item is asked about.
LRESULT CBaseMDIChildWnd::OnCommandHelp(WPARAM wParam, LPARAM topic) {
  if (topic || IsTracking() || GetHelpFile().IsEmpty())
    return CCustomDrawnMDIChildWnd::OnCommandHelp(wParam, topic);
  OnHelpIndex();
  return TRUE;
}
