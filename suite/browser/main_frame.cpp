// The shell's main window: how it is made, its menu and its bars, and how they are remembered.
#include "suite/browser/main_frame.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/basekit/tips.h"
#include "suite/browser/app.h"
#include "suite/browser/background_window.h"
#include "suite/browser/resource.h"
#include "suite/connclient/connclient.h"
#include "suite/mfcplus/mfcplus.h"
#include "suite/pathkit/pathkit.h"
#include "suite/profilestore/profilestore.h"
#include "suite/skinframe/frames/base_mdi_child.h"
#include "suite/skinframe/shared_strings.h"

namespace {

// Names of what is remembered in the default profile
constexpr char positionsSection[] = "Positions";
constexpr char frameName[] = "Quorvanta 5.0";
constexpr char labelsEntry[] = "Quorvanta 5.0 Text Labels";
constexpr char smallEntry[] = "Quorvanta 5.0 Small ToolBar";
constexpr char toolBarEntry[] = "Quorvanta 5.0 View Toolbar";
constexpr char tabsEntry[] = "Workbook Mode";
constexpr char maximizedEntry[] = "Children Maximized";

constexpr UINT reBarId = AFX_IDW_TOOLBAR;
constexpr UINT menuBarId = AFX_IDW_CONTROLBAR_LAST;
constexpr UINT sideBarId = 0xE810;

CString stringOf(UINT id) {
  CString text;
  text.LoadString(id);
  return text;
}

// The first time a window stands beside the toolbar, not over it.
void leaveOutToolBar(CRect& place) {
  constexpr int gap = 8;
  HWND bar;
  do {
    bar = FindWindowEx(nullptr, bar, nullptr, "Quorvanta ToolBar");
  } while (bar && !IsWindowVisible(bar));
  CRect taken;
  if (!bar || !GetWindowRect(bar, &taken) || (taken & place).IsRectEmpty()) return;
  // The middle is that of the place before it is cut. With a place from 0 to 600 and a bar from 0
  // to 60, the top becomes 68; with a bar from 560 to 600, the bottom becomes 552. A bar that
  // reaches across the middle, such as one along the side, changes nothing.
  const int middle = place.CenterPoint().y;
  if (taken.bottom < middle) place.top = taken.bottom + gap;
  if (taken.top > middle) place.bottom = taken.top - gap;
}

// Windows that the web page control opens name another program.
BOOL CALLBACK retitle(HWND window, LPARAM icon) {
  char text[512] = "";
  GetWindowText(window, text, sizeof text);
  CString title(text);
  // The longer name has to be tried first: the shorter one is part of it, and replacing that would
  // leave "Microsoft" standing in the title. Windows with neither name keep their title and icon.
  // TRUE lets the enumeration go on to the next window.
  if (title.Replace("Microsoft Internet Explorer", stringOf(IDS_SHELL)) == 0 &&
      title.Replace("Internet Explorer", stringOf(IDS_SHELL)) == 0)
    return TRUE;
  SetWindowText(window, title);
  SendMessage(window, WM_SETICON, ICON_SMALL, icon);
  return TRUE;
}

}  // namespace

IMPLEMENT_DYNAMIC(CMainFrame, CBaseMDIFrameWnd)

const CDocumentComponents& CMainFrame::Components() { return shellApp().GetComponents(); }

// ---- Making ------------------------------------------------------------------------------------

BOOL CMainFrame::PreCreateWindow(CREATESTRUCT& description) {
  // The class is registered under a fixed name, and only if it isn't there yet, since MFC can call
  // this more than once for one window. DefWindowProc is enough as its procedure because MFC puts
  // its own in place while the window is created.
  WNDCLASS frameClass{};
  const HINSTANCE instance = AfxGetInstanceHandle();
  if (!GetClassInfo(instance, className, &frameClass)) {
    frameClass.style = CS_VREDRAW | CS_HREDRAW | CS_DBLCLKS | CS_BYTEALIGNWINDOW;
    frameClass.lpfnWndProc = ::DefWindowProc;
    frameClass.hInstance = instance;
    frameClass.hIcon = AfxGetApp()->LoadIcon(IDR_SHELL);
    frameClass.hCursor = LoadCursor(nullptr, IDC_ARROW);
    frameClass.lpszClassName = className;
    AfxRegisterClass(&frameClass);
  }
  // The base class goes first, so that the class name and the place set below are the ones that
  // stand. The rectangle has been read by RetrieveLayout in the constructor, before there is a
  // window.
  if (!CBaseMDIFrameWnd::PreCreateWindow(description)) return FALSE;
  description.lpszClass = className;
  description.x = m_rectWindow.left;
  description.y = m_rectWindow.top;
  description.cx = m_rectWindow.Width();
  description.cy = m_rectWindow.Height();
  description.dwExStyle |= WS_EX_APPWINDOW;  // its owner lies outside the screen
  return TRUE;
}

// Builds the bars in an order that later steps depend on: menu and tool bar, then side bar, then
// the stored state of them all, then the side bar's tabs. A return of -1 makes the creation of the
// window fail; a side bar that can't be made doesn't.
int CMainFrame::OnCreate(LPCREATESTRUCT description) {
  if (CBaseMDIFrameWnd::OnCreate(description) == -1) return -1;
  // The frame isn't shown here. The show command is left with the application for the moment when
  // the window appears, and if both flags were set, minimized would win.
  if (m_bMaximized) AfxGetApp()->m_nCmdShow = SW_SHOWMAXIMIZED;
  if (m_bMinimized) AfxGetApp()->m_nCmdShow = SW_SHOWMINIMIZED;
  SetWorkbookMode(m_bTabs);
  EnableDocking(CBRS_ALIGN_ANY);
  if (!m_wndReBar.Create(this, RBS_BANDBORDERS,
                         WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | CBRS_TOP,
                         reBarId) ||
      !CreateMenuBar())
    return -1;
  // The components get this palette with each palette message, in OnQueryNewPalette and
  // OnPaletteChanged, so it has to live as long as the frame.
  m_pCommonPalette = std::make_unique<CPalette>();
  CWindowDC screen(nullptr);
  m_pCommonPalette->CreateHalftonePalette(&screen);
  if (!CreateToolBar()) return -1;
  CreateSideBar();
  // The menu stands above the buttons.
  m_wndReBar.SetWindowPos(&m_wndMenuBar, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
  // The state is matched to the bars by their control IDs, so they must exist by now. It also
  // restores whether they are visible; the two calls after it overrule that for the menu, which is
  // to be there at all times, and for the rebar, which follows the user's own entry.
  LoadBarState(BarStateSection());
  ShowControlBar(&m_wndMenuBar, TRUE, FALSE);
  ShowControlBar(&m_wndReBar, m_bShowToolBar, FALSE);
  // Comes after the bar state, as the components are told whether the side bar is visible.
  FillSideBar(m_wndSideBar.IsVisible());
  ReadProfileSettings();
  // No tips when the command line asks for the mailbox. It is put in lower case first, so
  // "/O:Mailbox" counts too.
  if (CString(AfxGetApp()->m_lpCmdLine).MakeLower().Find("/o:mailbox") < 0)
    basekit::showTips(m_hWnd, "QuorvantaBrowser");
  return 0;
}

void CMainFrame::CreateMDIBackgroundWindow() { m_pWndClient = new CBrambleMDIBackgroundWnd; }

// Read when the frame is made, and again after the settings dialog and after a change of the
// profile. The tooltip flag goes to both the frame's and the child windows' base class, which each
// keep their own.
void CMainFrame::ReadProfileSettings() {
  const CProfile profile(CProfile::GetDefault());
  m_bConfigureLocked = profile.GetBOOL(CProfile::RestrictCfg);
  CBaseMDIFrameWnd::m_bShowTooltips = CBaseMDIChildWnd::m_bShowTooltips =
      profile.GetBOOL(CProfile::ShowTooltips);
}

void CMainFrame::OnDestroy() {
  basekit::endTips(m_hWnd);
  CBaseMDIFrameWnd::OnDestroy();
}

// ---- Menu --------------------------------------------------------------------------------------

bool CMainFrame::CreateMenuBar() {
  // The menu is filled once, before the bar first takes it. RebuildMenuBar later hands over the
  // same menu without filling it again, so the components' items don't appear twice.
  if (!m_wndMenuBar.Create(this, WS_CHILD | WS_VISIBLE | CBRS_TOP, menuBarId)) return false;
  FillMenu(*GetMainMenu());
  RebuildMenuBar();
  return true;
}

void CMainFrame::RebuildMenuBar() { m_wndMenuBar.SetDynamicMenuInfo(IDR_SHELL, *GetMainMenu()); }

void CMainFrame::FillMenu(CMenu& main) const {
  // The components add their items first. Only then do the placeholders go, which stand in the two
  // submenus of the file menu until there is something else in them.
  Components().CallAll(COMPONENT_FUNCTION(ModifyStaticMenu), HMENU(main));
  CEMenu menu;
  const auto popupOf = [&menu](HMENU parent, UINT name) {
    // The object only borrows the handle for the search. Without Detach its destructor would
    // destroy a menu that belongs to the frame, and the next Attach would find it still in use.
    menu.Attach(parent);
    CMenu* const popup = menu.FindSubMenu(stringOf(name));
    menu.Detach();
    return popup;
  };
  if (CMenu* const file = popupOf(main, IDS_MENU_FILE))
    for (const UINT name : {IDS_NEW_MENU, IDS_MENU_IMPORT})
      if (CMenu* const popup = popupOf(*file, name))
        popup->RemoveMenu(ID_PLACEHOLDER, MF_BYCOMMAND);
  CMenu* const tools = popupOf(main, IDS_MENU_TOOLS);
  if (tools && !m_strChatProgram.IsEmpty())
    tools->AppendMenu(MF_STRING, ID_SHELL_CHAT, stringOf(IDS_CHAT_ITEM));
}

// ---- Tool bar ----------------------------------------------------------------------------------

bool CMainFrame::CreateToolBar() {
  if (!m_wndToolBar.Create(this, Components(), !m_strChatProgram.IsEmpty())) return false;
  // FALSE is passed to both questions. The kind of line matters only while there is a connection,
  // so without one the flag is false at once.
  m_bDialup = CConnectionHelper::IsConnectedToNetwork(FALSE) &&
              CConnectionHelper::IsDialupConnection(FALSE);
  m_bComponentsOnline = IsOnline();
  ShowSignOnButton(m_bComponentsOnline);
  // The look is set before the bar joins the rebar, which takes the height of the new band from
  // it. A later change has to go through SizeToolBar.
  m_wndToolBar.SetLook(m_bSmallToolBar, m_bTextLabels);
  return m_wndReBar.AddBar(&m_wndToolBar, nullptr, nullptr, RBBS_GRIPPERALWAYS | RBBS_FIXEDBMP);
}

// A rebar band doesn't follow its child when that grows or shrinks. So the new height is worked
// out from the tool bar and given to band 0, the one CreateToolBar added, and then the frame lays
// out its bars and client area anew.
void CMainFrame::SizeToolBar() {
  m_wndToolBar.SetLook(m_bSmallToolBar, m_bTextLabels);
  REBARBANDINFO band{};
  band.cbSize = sizeof band;
  band.fMask = RBBIM_CHILDSIZE;
  band.cyMinChild = static_cast<UINT>(m_wndToolBar.CalcFixedLayout(FALSE, TRUE).cy);
  m_wndReBar.GetReBarCtrl().SetBandInfo(0, &band);
  RecalcLayout();
}

void CMainFrame::OnTextLabels() {
  m_bTextLabels = !m_bTextLabels;
  SizeToolBar();
}

void CMainFrame::OnToolBarSize(UINT id) {
  // Serves both size commands: the ID says which one was chosen, so choosing the same size twice
  // changes nothing.
  m_bSmallToolBar = id == ID_SHELL_SMALL_TOOL_BAR;
  SizeToolBar();
}

// ---- Side bar ----------------------------------------------------------------------------------

void CMainFrame::CreateSideBar() {
  // The width is a quarter of the client area within these limits: 1024 gives 256, 640 would give
  // 160 and gets 190, 1600 would give 400 and gets 260. The height leaves the edge free: 400 gives
  // 350, 700 gets the greatest height of 440, and a client area without height still gets 100.
  constexpr int leastWidth = 190, mostWidth = 260, mostHeight = 440, edge = 50;
  CRect client;
  GetClientRect(client);
  // On a small screen most of it is for what the person reads.
  const int width = std::clamp(client.Width() / 4, leastWidth, mostWidth);
  const int height = std::clamp(client.Height() - edge, 100, mostHeight);
  if (!m_wndSideBar.Create(this, stringOf(IDS_SIDE_BAR), CSize(width, height), sideBarId)) return;
  m_wndSideBar.EnableDocking(CBRS_ALIGN_LEFT | CBRS_ALIGN_RIGHT);
  DockControlBar(&m_wndSideBar, AFX_IDW_DOCKBAR_LEFT);
  // On the smallest displays, or if the registry says so, the bar starts hidden. LoadBarState runs
  // later in OnCreate and may show it again from the stored state.
  const bool hidden = CDisplayUtility::GetDisplayOrder() < 2 ||
                      basekit::readNumber(CBrambleApp::browserKey, "Hide Browser Bar") != 0;
  if (hidden) ShowControlBar(&m_wndSideBar, FALSE, FALSE);
}

void CMainFrame::FillSideBar(BOOL shown) {
  // Stays -1 unless a component names the tab that is to be in front; then the current tab is left
  // alone.
  int tab = -1;
  Components().CallAll(COMPONENT_FUNCTION(AddNavigationView),
                       static_cast<CTabbedControlBar*>(&m_wndSideBar), &tab, shown);
  const bool isEmpty = m_wndSideBar.GetTabControl()->GetTabCount() == 0;
  // Only an attempt for a visible bar proves that it stays empty. After one for a hidden bar the
  // menu item remains enabled, and OnSideBar can ask the components once more.
  m_bSideBarEmpty = shown && isEmpty;
  if (isEmpty)
    ShowControlBar(&m_wndSideBar, FALSE, FALSE);
  else if (tab >= 0)
    m_wndSideBar.GetTabControl()->ActivateTab(tab);
}

void CMainFrame::OnSideBar() {
  const BOOL show = !m_wndSideBar.IsVisible();
  // A bar without tabs gets a second chance when the user wants to see it. If it is still empty
  // afterwards it isn't shown; hiding needs no such test.
  if (show && m_wndSideBar.GetTabControl()->GetTabCount() == 0) FillSideBar(TRUE);
  if (!show || m_wndSideBar.GetTabControl()->GetTabCount() > 0)
    ShowControlBar(&m_wndSideBar, show, FALSE);
}

void CMainFrame::OnDockSideBar() { m_wndSideBar.ToggleDocking(); }

void CMainFrame::OnTabBar() { SetWorkbookMode(!IsWorkbookMode()); }

void CMainFrame::OnUpdateViewItem(CCmdUI* item) {
  switch (item->m_nID) {
    case ID_SHELL_TEXT_LABELS:
      return item->SetCheck(m_bTextLabels);
    case ID_SHELL_SMALL_TOOL_BAR:
      return item->SetRadio(m_bSmallToolBar);
    case ID_SHELL_LARGE_TOOL_BAR:
      return item->SetRadio(!m_bSmallToolBar);
    case ID_SHELL_SIDE_BAR:
      item->SetCheck(m_wndSideBar.IsVisible());
      return item->Enable(!m_bSideBarEmpty);
    case ID_SHELL_DOCK_SIDE_BAR:
      // The check mark stands for a floating bar. While the bar is hidden there is nothing to
      // dock, so the item is grey.
      item->SetCheck(m_wndSideBar.IsFloating());
      return item->Enable(m_wndSideBar.IsVisible());
    case ID_SHELL_TAB_BAR:
      return item->SetCheck(IsWorkbookMode());
    default:
      return;
  }
}

// ---- What is remembered ------------------------------------------------------------------------

CString CMainFrame::BarStateSection() const { return "BrowserControlBars\\" + m_strProfile; }

void CMainFrame::RetrieveLayout() {
  // Only a window without a stored place gives way to the tool bar; one the user has placed stays
  // where it was.
  if (!GetWindowPosition(frameName, nullptr)) leaveOutToolBar(m_rectWindow);
  const UINT screen = CDisplayUtility::GetDisplayOrder();
  const auto read = [](LPCSTR entry, bool otherwise) {
    return CProfileReg().GetProfileInt(positionsSection, entry, otherwise) != 0;
  };
  // Without a stored entry the size of the display decides. Order 1 gives small buttons without
  // labels and no tabs, order 2 adds the labels, and order 3 has labels, large buttons and tabs.
  m_bTextLabels = read(labelsEntry, screen > 1);
  m_bSmallToolBar = read(smallEntry, screen < 3);
  m_bTabs = read(tabsEntry, screen > 2);
  m_bShowToolBar = read(toolBarEntry, true);
  SetChildrenMaximized(read(maximizedEntry, true));
}

// Must run while the window and its bars still exist, as it asks them for their state. OnClose
// therefore calls it before the base class.
void CMainFrame::SaveLayout() {
  m_bMaximized = IsZoomed();
  m_bMinimized = IsIconic();
  WINDOWPLACEMENT placement{};
  placement.length = sizeof placement;
  // It tells the place from the corner of the work area.
  CRect area;
  // The normal position is also right while the window is minimized or maximized. With a taskbar
  // 30 pixels high at the top of the screen, a stored top of 70 means 100 on the screen. If either
  // call fails, the former rectangle is kept.
  if (GetWindowPlacement(&placement) && SystemParametersInfo(SPI_GETWORKAREA, 0, &area, 0))
    m_rectWindow = CRect(placement.rcNormalPosition) + area.TopLeft();
  SaveWindowPosition(frameName);
  CProfileReg settings;
  const std::pair<LPCSTR, BOOL> entries[] = {{labelsEntry, m_bTextLabels},
                                             {smallEntry, m_bSmallToolBar},
                                             {tabsEntry, IsWorkbookMode()},
                                             {toolBarEntry, m_wndReBar.IsVisible()}};
  for (const auto& [entry, value] : entries)
    settings.WriteProfileInt(positionsSection, entry, static_cast<DWORD>(value));
  SaveBarState(BarStateSection());
}

// ---- The window --------------------------------------------------------------------------------

void CMainFrame::OnUpdateFrameTitle(BOOL) {
  // Gives "Inbox (Home)" for a document named Inbox in the profile Home, and just "(Home)" without
  // a child window. A child that has no document lends its own window text.
  CString title;
  if (CMDIChildWnd* const child = MDIGetActive()) {
    const CDocument* const document = child->GetActiveDocument();
    if (document)
      title = document->GetTitle();
    else
      child->GetWindowText(title);
  }
  if (!title.IsEmpty()) title += " ";
  UpdateFrameTitleForDocument(title + "(" + m_strProfile + ")");
}

void CMainFrame::OnActivate(UINT state, CWnd* other, BOOL minimized) {
  CBaseMDIFrameWnd::OnActivate(state, other, minimized);
  // When the frame loses the activation, the reason may be a window of the same thread that the
  // page control has just opened. So this is the moment to look through the thread's windows.
  if (state == WA_INACTIVE)
    EnumThreadWindows(GetCurrentThreadId(), retitle, GetIcon(FALSE).number());
}

void CMainFrame::OnGetMinMaxInfo(MINMAXINFO* info) {
  CBaseMDIFrameWnd::OnGetMinMaxInfo(info);
  // The window can't be made so low that its bars are cut off. With a caption of 19 and visible
  // bars of 22 and 40 the least height is 19 + 8 + 22 + 40 = 89, unless the base class asks for
  // more.
  int height = GetSystemMetrics(SM_CYCAPTION) + 8;
  for (const CControlBar* const bar : {static_cast<const CControlBar*>(&m_wndMenuBar),
                                       static_cast<const CControlBar*>(&m_wndReBar)}) {
    // Windows sends this message while the frame is being created, before the bars have windows.
    if (!bar->m_hWnd || !bar->IsVisible()) continue;
    CRect place;
    bar->GetWindowRect(place);
    height += place.Height();
  }
  info->ptMinTrackSize.y = std::max(info->ptMinTrackSize.y, height);
}

BOOL CMainFrame::OnQueryNewPalette() {
  Components().CallAll(COMPONENT_FUNCTION(PaletteChanged), UINT(WM_QUERYNEWPALETTE), HWND(),
                       HPALETTE(*m_pCommonPalette));
  return CBaseMDIFrameWnd::OnQueryNewPalette();
}

void CMainFrame::OnPaletteChanged(CWnd* changer) {
  Components().CallAll(COMPONENT_FUNCTION(PaletteChanged), UINT(WM_PALETTECHANGED),
                       changer ? changer->m_hWnd : HWND(), HPALETTE(*m_pCommonPalette));
  CBaseMDIFrameWnd::OnPaletteChanged(changer);
}

void CMainFrame::OnSettingChange(UINT setting, LPCSTR section) {
  // The answer isn't used: the components are only told. The base class hears of the other
  // settings, but not of the one named below.
  Components().FindRefusal(COMPONENT_FUNCTION(SystemSettingChange), setting, section);
  constexpr UINT iconTitleFont = 31;
  if (setting != iconTitleFont) CBaseMDIFrameWnd::OnSettingChange(setting, section);
}
