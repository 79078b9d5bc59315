// What the shell and other components call in the browser by name.
#include "suite/webpane/webpane.h"

#include "platform/html/downloads.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/browser/component_registration.h"
#include "suite/connclient/connclient.h"
#include "suite/mfcplus/mfcplus.h"
#include "suite/pathkit/pathkit.h"
#include "suite/skinframe/shared_strings.h"
#include "suite/webpane/browser_component.h"
#include "suite/webpane/favorites/favorites_view.h"
#include "suite/webpane/frame/address_history.h"
#include "suite/webpane/local_pages.h"
#include "suite/webpane/panes/outrider_view.h"
#include "suite/webpane/panes/search_view.h"
#include "suite/webpane/panes/side_panes.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/system/default_browser.h"
#include "suite/webpane/texts.h"
#include "suite/webpane/view/browser_document.h"
#include "suite/webpane/view/browser_view.h"
#include "suite/webpane/view/browser_windows.h"
#include "suite/webprefs/component_ids.h"

// The shell's own declarations, so that the two can't differ.
extern "C" {
// The names in shell:: are function types, so each line declares a function. With C linkage, a
// definition below that has other parameters is an error and not a second overload.
shell::InitializeDocComponent InitializeDocComponent;
shell::LoadDocTemplate LoadDocTemplate;
shell::ModifyStaticMenu ModifyStaticMenu;
shell::GetMainToolBarInfo GetMainToolBarInfo;
shell::AddNavigationView AddNavigationView;
shell::ProcessCommandID ProcessCommandID;
shell::UpdateCommandUIComponent UpdateCommandUIComponent;
shell::HandleDDECommand HandleDDECommand;
shell::ProcessCommandLineArgument ProcessCommandLineArgument;
shell::CanExitApplication CanExitApplication;
shell::CanDisconnectFromNetwork CanDisconnectFromNetwork;
shell::CanChangeProfile CanChangeProfile;
shell::StopCurrentNetActivity StopCurrentNetActivity;
shell::ConnectionEstablished ConnectionEstablished;
shell::ConnectionVerified ConnectionVerified;
shell::ConnectionTerminated ConnectionTerminated;
shell::LoadNewProfile LoadNewProfile;
shell::PaletteChanged PaletteChanged;
shell::SystemSettingChange SystemSettingChange;
shell::PrepareToExitApplication PrepareToExitApplication;
shell::ExitWasTakenBack ExitWasTakenBack;
shell::ShutdownDocComponent ShutdownDocComponent;
shell::NotifyCfgChange NotifyCfgChange;
}

namespace {

CBrowserDocTemplate* documents() { return CBrowserDocTemplate::Get(); }

// Without documents nobody objects.
bool ask(BOOL (CBaseMultiDocTemplate::*question)()) {
  CBrowserDocTemplate* const kind = documents();
  return !kind || (kind->*question)();
}

// Without documents the event is dropped, since there is no window to hear of it.
void tell(void (CBaseMultiDocTemplate::*event)()) {
  if (CBrowserDocTemplate* const kind = documents()) (kind->*event)();
}

// Adds nothing when the menu has no such popup. The menu belongs to the caller, so bar must let go
// of it at the end; its destructor would otherwise destroy the menu.
void appendTo(HMENU menu, UINT popupName, UINT command, UINT textId) {
  CEMenu bar;
  bar.Attach(menu);
  if (CMenu* const popup = bar.FindSubMenu(textOf(popupName)))
    popup->AppendMenu(MF_STRING, command, textOf(textId));
  bar.Detach();
}

// Null when the menu has no popup of that name, which callers have to test.
HMENU popupOf(HMENU menu, UINT name) {
  CEMenu bar;
  bar.Attach(menu);
  const CMenu* const popup = bar.FindSubMenu(textOf(name));
  bar.Detach();
  return popup ? popup->m_hMenu : HMENU();
}

void importFavorites() {
  const BoundLibrary converters(LoadOHLibraryEx("convert.dll"));
  int (*run)(int mode, const char* caller) = nullptr;
  constexpr int onlyFavorites = 2;
  // If the library or its function can't be found, the command ends without effect. The library is
  // held until this function returns, so it stays loaded while the import runs.
  if (converters.find("RunConvert", run)) run(onlyFavorites, "bramble");
}

void closeAllWindows(UINT reason) {
  CBrowserDocTemplate* const kind = documents();
  // With no window open there is nothing to explain, and the message is left out as well.
  // Otherwise the user reads the reason first, and the windows close once the box is gone.
  if (!kind || kind->GetNumberOfDocumentsOpen() == 0) return;
  EMessageBox(reason, MB_ICONINFORMATION);
  kind->CloseAllDocuments(TRUE);
}

// White space goes first, since quotes behind it would not stand at the ends of the text. The
// argument "page.htm" in quotes with a space on either side becomes page.htm.
CString unquoted(const char* argument) {
  CString text = CString(argument).Trim();
  CStringParser::TrimLeft(text, '"');
  CStringParser::TrimRight(text, '"');
  return text;
}

// What CURL doesn't take for a browser document opens nothing, and the shell gets FALSE for it.
bool openFromOutside(const CString& address) {
  return CURL::IsBrowserDocument(address) && NavigateBrowserWindow(address);
}

}  // namespace

// ---- The module --------------------------------------------------------------------------------

static AFX_EXTENSION_MODULE extensionModule;

extern "C" BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_ATTACH) {
    if (!AfxInitExtensionModule(extensionModule, module)) return FALSE;
    new CDynLinkLibrary(extensionModule);  // goes with the extension module
    // Loading the module already brings in the default profile's settings, so exported functions
    // find them in place. LoadNewProfile replaces them when the shell turns to another profile.
    CBrowserComponent::Get().LoadSettings(CProfileReg::GetDefaultProfileName());
  }
  if (reason == DLL_PROCESS_DETACH) {
    CLogTrace::Trace(1, "webpane::DllMain DLL_PROCESS_DETACH");
    CBrowserComponent::Get().LeaveProfileFolders();
    AfxTermExtensionModule(extensionModule);
  }
  return TRUE;
}

extern "C" {

BOOL RegisterDocComponent() { return shell::registerDocComponent(browserComponent, "webpane", 1); }
BOOL UnRegisterDocComponent() { return shell::unregisterDocComponent(browserComponent); }

// ---- Start and end -----------------------------------------------------------------------------

BOOL InitializeDocComponent(int start) {
  CBrowserComponent& component = CBrowserComponent::Get();
  // Zero for start leaves out just the question about the default browser. The profile's folders
  // and the local pages are prepared in either case.
  if (start && component.m_settings.GetCheckDefaultBrowser()) CheckDefaultBrowserAtStart();
  component.UseProfileFolders();
  extractLocalPages();
  return TRUE;
}

BOOL LoadDocTemplate() {
  // The application owns the template from here on and deletes it at its end.
  AfxGetApp()->AddDocTemplate(new CBrowserDocTemplate);
  return TRUE;
}

// ShutdownDocComponent and the unloading of the module leave the folders again, so
// LeaveProfileFolders has to bear being called several times on one way out.
void PrepareToExitApplication() { CBrowserComponent::Get().LeaveProfileFolders(); }

// Else pages would have others' cookies from now on.
void ExitWasTakenBack() { CBrowserComponent::Get().UseProfileFolders(); }

// Some ways out of the shell come here without the call above.
BOOL ShutdownDocComponent() {
  CBrowserComponent::Get().LeaveProfileFolders();
  return TRUE;
}
BOOL ShutdownDocComponentThread() { return TRUE; }

// ---- In the shell's window ---------------------------------------------------------------------

BOOL GetMainToolBarInfo(HBITMAP* largeHot, HBITMAP* largeNormal, HBITMAP* largeDisabled,
                        HBITMAP* smallHot, HBITMAP* smallNormal, HBITMAP* smallDisabled,
                        shell::ToolBarButton* buttons, int capacity, int* count, int* largeWidth,
                        int* largeHeight, int* smallWidth, int* smallHeight) {
  const std::pair<HBITMAP*, int> strips[] = {
      {largeHot, IDB_SHELL_LARGE_HOT},       {largeNormal, IDB_SHELL_LARGE},
      {largeDisabled, IDB_SHELL_LARGE_GRAY}, {smallHot, IDB_SHELL_SMALL_HOT},
      {smallNormal, IDB_SHELL_SMALL},        {smallDisabled, IDB_SHELL_SMALL_GRAY}};
  *count = 0;
  // Done before the first return, so that a caller who gets FALSE finds null handles and a count
  // of zero instead of whatever was there.
  for (const auto& [bitmap, id] : strips) *bitmap = nullptr;
  if (capacity < 1) return FALSE;
  bool complete = true;
  for (const auto& [bitmap, id] : strips) {
    *bitmap = LoadBitmap(platform::thisModule(), MAKEINTRESOURCE(id));
    // The loop goes on after a failure, so some strips may be loaded while others are null. The
    // toolbar needs the whole set.
    complete = complete && *bitmap;
  }
  if (!complete) {
    // The exchange empties the caller's variable before the bitmap is deleted, so no handle to a
    // deleted bitmap is left behind.
    for (const auto& [bitmap, id] : strips)
      if (const HBITMAP loaded = std::exchange(*bitmap, HBITMAP())) DeleteObject(loaded);
    return FALSE;
  }
  constexpr int globe = 1;
  // One button is written, which the test of capacity above has made room for. On success the six
  // bitmaps are left to the caller.
  buttons[0].image = globe;
  buttons[0].command = IDR_BROWSER;
  buttons[0].text = IDS_WEB_WINDOW;
  buttons[0].shown = TRUE;
  *count = 1;
  *largeWidth = *smallWidth = 34;
  *largeHeight = 24;
  *smallHeight = 16;
  return TRUE;
}

BOOL ModifyStaticMenu(HMENU mainMenu) {
  // New and Import are popups inside the File menu, so its handle is needed first. Tools hangs on
  // the bar itself and gets its item even if there is no File menu.
  if (const HMENU file = popupOf(mainMenu, IDS_MENU_FILE)) {
    appendTo(file, IDS_MENU_NEW, IDR_BROWSER, IDS_WEB);
    appendTo(file, IDS_MENU_IMPORT, ID_IMPORT_FAVORITES, IDS_IMPORT_FAVORITES);
  }
  appendTo(mainMenu, IDS_MENU_TOOLS, IDR_BROWSER, IDS_WEB);
  return TRUE;
}

BOOL ProcessCommandID(UINT command) {
  if (command == ID_IMPORT_FAVORITES) importFavorites();
  return command == ID_IMPORT_FAVORITES || command == ID_EXPORT_FAVORITES;
}

BOOL UpdateCommandUIComponent(CCmdUI* item, UINT command) {
  // FALSE tells the shell that the command isn't the browser's, and the item is left as it was.
  if (command != IDR_BROWSER && command != shell::commandSupport) return FALSE;  // a page, too
  item->Enable(!BrowserSettings().GetRestrictBrowse());
  return TRUE;
}

BOOL AddNavigationView(CTabbedControlBar* bar, int* tab, BOOL add) {
  // Stored before the test below, so the bar is known even when no pane is added to it.
  CBrowserComponent::Get().m_hSideBar = bar->GetSafeHwnd();
  CCustom3DTabWnd& tabs = *bar->GetTabControl();
  if (add && !BrowserSettings().GetRestrictBrowse()) {
    // Counting back from the end gives the first new tab: with five tabs after two were added, it
    // is 3. This holds as long as the panes are added behind the others. When nothing is added,
    // *tab keeps the caller's value.
    const int added = addSidePanes(*bar);
    *tab = tabs.GetTabCount() - added;
  }
  tabs.SetShowTabLabels(FALSE);
  tabs.EnableTabSizing(FALSE);
  return TRUE;
}

BOOL AddNavigationViewsForOptimization(CTabbedControlBar* bar) {
  addSidePanes(*bar);
  return TRUE;
}
BOOL RemoveNavigationViewsForOptimization(CTabbedControlBar* bar) {
  if (bar) removeSidePane(*bar, RUNTIME_CLASS(CChannelsView));
  return TRUE;
}

// ---- Addresses ---------------------------------------------------------------------------------

BOOL CreateNewBrowser(IDispatch** control, const char* address, BOOL plain) {
  const CBrowserView* const view = openBrowserWindow(address, plain);
  // Without a window the caller's pointer stays as it was, so the result must be tested before the
  // pointer is used.
  if (view && control) *control = view->m_pBrowserApp;
  return view != nullptr;
}

BOOL NavigateTo(const char* address) {
  return !CURL::IsMailTo(address) && NavigateBrowserWindow(address);
}

BOOL HandleDDECommand(char* command) {
  char address[4096] = "";
  // The buffer is read only after the command was understood. The steps run in order and the first
  // that fails gives FALSE: take the address out, strip its quotes, test it, open it.
  return CStringParser::GetDDEOpenCommand(command, address, sizeof address) &&
         openFromOutside(unquoted(address));
}
BOOL ProcessCommandLineArgument(char* argument) { return openFromOutside(unquoted(argument)); }

BOOL IsQuorvantaDefaultBrowser() { return IsOwnShellDefaultBrowser(); }
BOOL SetDefaultBrowser(const char* program) {
  MakeDefaultBrowser(program);
  return TRUE;
}

// ---- Questions and news ------------------------------------------------------------------------

static bool mayEndDownloads() {
  // Without running downloads the user isn't asked. The second button, No, is the default, so that
  // Enter pressed by habit keeps the downloads. Only a Yes cancels them, and true means that none
  // stands in the way any more.
  if (platform::html::runningDownloads() == 0) return true;
  if (EMessageBox(AfxGetMainWnd(), textOf(IDS_DOWNLOAD_RUNS), "Discontinue Downloads",
                  MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES)
    return false;
  platform::html::cancelDownloads();
  return true;
}

BOOL CanExitApplication() {
  // The windows are asked only after the question about downloads was passed; a No there ends the
  // matter.
  return mayEndDownloads() && ask(&CBaseMultiDocTemplate::CanExitApplication);
}
BOOL CanDisconnectFromNetwork() {
  return mayEndDownloads() && ask(&CBaseMultiDocTemplate::CanDisconnectFromNetwork);
}
// Downloads aren't asked about here, unlike before an exit or a disconnection.
BOOL CanChangeProfile() { return ask(&CBaseMultiDocTemplate::CanChangeProfile); }

static void stopSidePanes() {
  if (auto* const pane = GetOutriderView()) pane->StopBrowsing();
  if (auto* const pane = GetSearchView()) pane->StopBrowsing();
}
static void reloadSidePanes() {
  if (auto* const pane = GetOutriderView()) pane->ReloadPane();
  if (auto* const pane = GetSearchView()) pane->ReloadStartPage();
}

BOOL StopCurrentNetActivity() {
  // One window that objects is enough to leave the side panes running too. They are stopped only
  // when the documents have agreed.
  if (!ask(&CBaseMultiDocTemplate::StopCurrentNetActivity)) return FALSE;
  stopSidePanes();
  return TRUE;
}

void ConnectionEstablished() {
  // Set before anybody is told, so that windows and panes that look at the state while they handle
  // the event find the new one. The panes come last because they load their pages again over the
  // connection.
  CConnectionHelper::m_nConnectedState = TRUE;
  CConnectionHelper::IsDialupConnection(TRUE);
  tell(&CBaseMultiDocTemplate::ConnectionEstablished);
  reloadSidePanes();
}
void ConnectionVerified() {
  CConnectionHelper::m_nConnectedState = TRUE;
  tell(&CBaseMultiDocTemplate::ConnectionVerified);
}
void ConnectionTerminated() {
  // As above, the state changes before the windows hear of it. Downloads are given up without a
  // question here, since the connection they need has already gone.
  CConnectionHelper::m_nConnectedState = FALSE;
  tell(&CBaseMultiDocTemplate::ConnectionTerminated);
  stopSidePanes();
  platform::html::loseDownloads();
}

BOOL SystemSettingChange(UINT setting, const char* section) {
  if (CBrowserDocTemplate* const kind = documents()) kind->SettingChange(setting, section);
  if (auto* const pane = GetSearchView()) pane->SettingChange(setting);
  return TRUE;
}
void PaletteChanged(UINT message, HWND changer, HPALETTE palette) {
  if (CBrowserDocTemplate* const kind = documents())
    kind->PaletteChanged(message, changer, palette);
  if (auto* const pane = GetSearchView()) pane->RepaintBrowser();
}
void ActivateAppComponent(WPARAM, LPARAM) {
  if (auto* const pane = GetOutriderView()) pane->ActivateApp();
}

// ---- Profiles and settings ---------------------------------------------------------------------

void LoadNewProfile(const char* profile) {
  CBrowserComponent& component = CBrowserComponent::Get();
  CBrowserDocTemplate* const kind = documents();
  // Names are compared without regard to case. For the same profile the windows stay open and its
  // settings aren't read again, but the panes and the favorites below are reloaded in both cases.
  if (component.m_settings.GetName().CompareNoCase(profile) != 0) {
    // The windows still save what belongs to the profile before.
    if (kind) kind->CloseAllDocuments(FALSE);
    component.LoadSettings(profile);
    component.UseProfileFolders();
    if (kind) kind->LoadNewProfile(profile);
  }
  reloadSidePanes();
  if (auto* const pane = GetFavoritesView()) pane->ReloadFolder();
  // Applies when the windows were closed above and also when none was open before. Null asks the
  // template for a new document instead of a file.
  if (kind && kind->GetNumberOfDocumentsOpen() == 0) kind->OpenDocumentFile(nullptr);
}

// Also in programs that have no window of the browser.
LONG NotifyCfgChange(const char* profile) {
  // Read into an object of its own, so the settings in use stay as they were while windows are
  // being closed.
  CBrowser settings;
  settings.Load(profile);
  // The restriction is tested first, so a profile that is restricted and has chosen another
  // browser brings up one message and not two.
  if (settings.GetRestrictBrowse())
    closeAllWindows(IDS_RESTRICTED);
  else if (settings.GetClient(0) != "Quorvanta Browser")
    closeAllWindows(IDS_OTHER_BROWSER_CHOSEN);
  // The documents get the new settings while BrowserSettings still returns the old ones. The text
  // size and the side panes follow after the assignment, so what they read from there is new. Keep
  // this order when adding a step.
  if (CBrowserDocTemplate* const kind = documents()) kind->ApplySettings(settings);
  BrowserSettings() = settings;
  CBrowserComponent::Get().ApplyTextSize();
  refreshSidePanes();
  return 0;
}

}  // extern "C"
