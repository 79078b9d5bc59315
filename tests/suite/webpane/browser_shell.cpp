/*
 * Plays the suite's main program for the tests: it prepares a profile, loads webpane.dll and calls
 * its exported functions in the order the component needs. The constructor writes the settings and
 * loads the library, start() initializes the component and builds the frame, and the destructor
 * undoes both. BrowserWindow keeps only a pointer to a frame and looks up its controls at each
 * call, so it tells the state of the moment and must not outlive that frame. Windows change only
 * while messages are handled, so tests act first and then wait with idle() or idleUntil().
 */
#include "tests/suite/webpane/browser_shell.h"

#include "platform/html/html.h"
#include "suite/basekit/registry/stored_value.h"
#include "tests/support/idle.h"

IMPLEMENT_DYNCREATE(ShellFrame, CBaseMDIFrameWnd)

namespace {
// Registering the same string gives the same number in the shell and in the component, which is
// how the two understand each other. The message map keeps the address of the number, so this
// returns a reference to a static and not a value.
const UINT& connectRequest() {
  static const UINT message = RegisterWindowMessage(shell::message::connectRequest);
  return message;
}
const UINT& newBrowserWindow() {
  static const UINT message = RegisterWindowMessage(shell::message::newBrowserWindow);
  return message;
}
}  // namespace

BEGIN_MESSAGE_MAP(ShellFrame, CBaseMDIFrameWnd)
ON_WM_CREATE()
ON_REGISTERED_MESSAGE(connectRequest(), &ShellFrame::OnConnectRequest)
ON_REGISTERED_MESSAGE(newBrowserWindow(), &ShellFrame::OnNewBrowserWindow)
END_MESSAGE_MAP()

int ShellFrame::OnCreate(LPCREATESTRUCT description) {
  // The bars below need the finished frame window as their parent. A result of -1 makes Windows
  // give up creating the frame, so LoadFrame fails.
  if (CBaseMDIFrameWnd::OnCreate(description) == -1) return -1;
  EnableDocking(CBRS_ALIGN_ANY);
  EXPECT_TRUE(menuBar.Create(this, WS_CHILD | WS_VISIBLE | CBRS_TOP, 0xE8FF));
  EXPECT_TRUE(sideBar.Create(this, "Side Bar", CSize(170, 300), 0xE810));
  sideBar.EnableDocking(CBRS_ALIGN_LEFT | CBRS_ALIGN_RIGHT);
  DockControlBar(&sideBar, AFX_IDW_DOCKBAR_LEFT);
  return 0;
}

LRESULT ShellFrame::OnConnectRequest(WPARAM window, LPARAM) {
  connectRequests.push_back(HWND(window));
  return 0;
}

LRESULT ShellFrame::OnNewBrowserWindow(WPARAM stream, LPARAM address) {
  IDispatch* control = nullptr;
  // The component is loaded by BrowserShell, whose handle is private, so the function is looked up
  // through the module's name.
  const auto create = reinterpret_cast<decltype(CreateNewBrowser)*>(
      GetProcAddress(GetModuleHandle("webpane.dll"), "CreateNewBrowser"));
  if (!create(&control, reinterpret_cast<const char*>(address), FALSE)) return 0;
  // The caller may sit on another thread, where the bare pointer must not be used. So the
  // interface is packed into a stream, whose pointer goes to the place the first parameter names.
  // Without a window the result is 0 and that place stays untouched.
  CoMarshalInterThreadInterfaceInStream(IID_IWebBrowser2, control,
                                        reinterpret_cast<IStream**>(stream));
  return 1;
}

// ---- A window ----------------------------------------------------------------------------------

std::string BrowserWindow::title() const {
  CString text;
  frame_->GetWindowText(text);
  return text.GetString();
}
CComboBoxEx& BrowserWindow::addressBox() const {
  CWnd* const bar = frame_->GetDescendantWindow(IDC_ADDRESS_BAR);
  return *dynamic_cast<CComboBoxEx*>(bar->GetDlgItem(IDC_ADDRESS_BOX));
}
HWND BrowserWindow::addressField() const {
  return HWND(addressBox().SendMessage(CBEM_GETEDITCONTROL));
}
std::string BrowserWindow::address() const {
  char text[5000] = "";
  GetWindowText(addressField(), text, sizeof text);
  return text;
}
std::vector<std::string> BrowserWindow::addressList() const {
  std::vector<std::string> texts;
  for (int i = 0; i < addressBox().GetCount(); ++i) {
    // The buffer is new for each entry, so one without text gives an empty string and not the text
    // before it.
    char text[5000] = "";
    COMBOBOXEXITEM item{};
    item.mask = CBEIF_TEXT;
    item.iItem = i;
    item.pszText = text;
    item.cchTextMax = sizeof text;
    addressBox().GetItem(&item);
    texts.emplace_back(text);
  }
  return texts;
}
std::string BrowserWindow::status() const {
  return dynamic_cast<CStatusBar*>(frame_->GetMessageBar())->GetPaneText(0).GetString();
}
bool BrowserWindow::isLocked() const {
  // The padlock is told by its colour: one point of its body is read from the icon in the second
  // pane. If the point can't be read, GetPixel returns a value with red and green both 255, and
  // the answer is "not locked".
  const HICON shown = dynamic_cast<CCustomStatusBar*>(frame_->GetMessageBar())->GetPaneIcon(1);
  ICONINFO info{};
  GetIconInfo(shown, &info);
  const HDC context = CreateCompatibleDC(HDC());
  SelectObject(context, info.hbmColor);
  const COLORREF body = GetPixel(context, 4, 12);
  DeleteDC(context);
  return GetGValue(body) > GetRValue(body);  // the closed one is green, the open one red
}
int BrowserWindow::progress() const {
  return static_cast<int>(frame_->GetDescendantWindow(IDC_PROGRESS)->SendMessage(PBM_GETPOS));
}
CToolBar& BrowserWindow::tools() const {
  CWnd* const bar = frame_->GetDescendantWindow(59396)->GetDescendantWindow(59393);
  return *dynamic_cast<CToolBar*>(bar);
}
bool BrowserWindow::isEnabled(UINT tool) const {
  return tools().GetToolBarCtrl().IsButtonEnabled(static_cast<int>(tool));
}
bool BrowserWindow::isPressed(UINT tool) const {
  return tools().GetToolBarCtrl().IsButtonChecked(static_cast<int>(tool));
}
CWnd* BrowserWindow::page() const { return frame_->GetActiveView(); }

// ---- The program -------------------------------------------------------------------------------

BrowserShell::BrowserShell(const std::string& homePage, const char* theme) : CWinApp("Shell") {
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir", CString(folder));
  CProfile profile;
  profile.SetName(profileName);
  EXPECT_EQ(profile.Save(), 0);
  EXPECT_EQ(profile.SetDefault(), 0);
  CreateDirectoryPath(GetProfileDir(profileName));
  CBrowser settings;
  // Loading first keeps whatever settings the test doesn't care about, and Save writes them back
  // together with the three changed here.
  settings.Load(profileName);
  settings.SetClient("Quorvanta Browser");
  settings.SetCheckDefaultBrowser(FALSE);
  settings.SetHomePage(homePage.c_str());
  EXPECT_EQ(settings.Save(), 0);
  // A test has no WinMain of MFC that would do this. The CWinApp base has to exist already, which
  // it does in the body of the constructor.
  AfxWinInit(GetModuleHandle(nullptr), nullptr, const_cast<LPSTR>(""), SW_SHOWNORMAL);
  InitGuiDLL();
  EXPECT_TRUE(InitGuiData(theme, 1, FALSE));
  component_ = LoadLibrary("webpane.dll");
  EXPECT_TRUE(component_);
}

// The component hears of the end before its windows go and is shut down only after they are gone.
// Both calls are left out if start() never ran, since then nothing was initialized.
BrowserShell::~BrowserShell() {
  if (started_) entry<shell::PrepareToExitApplication>("PrepareToExitApplication")();
  if (m_pMainWnd) m_pMainWnd->DestroyWindow();
  if (started_) entry<shell::ShutdownDocComponent>("ShutdownDocComponent")();
  AfxWinTerm();
}

void BrowserShell::start(bool connected, int width, int height) {
  started_ = true;
  EXPECT_TRUE(entry<shell::InitializeDocComponent>("InitializeDocComponent")(1));
  EXPECT_TRUE(entry<shell::LoadDocTemplate>("LoadDocTemplate")());
  // The component learns the state of the connection before there is any window, so the first one
  // already opens accordingly.
  if (connected)
    entry<shell::ConnectionEstablished>("ConnectionEstablished")();
  else
    entry<shell::ConnectionTerminated>("ConnectionTerminated")();
  auto* const window = new ShellFrame;
  m_pMainWnd = window;
  EXPECT_TRUE(window->LoadFrame(500));
  // The component changes the menu that LoadFrame has brought, and the menu bar shows this only
  // after it is rebuilt from it. Therefore these steps can't change places.
  EXPECT_TRUE(entry<shell::ModifyStaticMenu>("ModifyStaticMenu")(window->GetMainMenu()->m_hMenu));
  window->RebuildMenuBar();
  int tab = -1;
  EXPECT_TRUE(entry<shell::AddNavigationView>("AddNavigationView")(&window->sideBar, &tab, TRUE));
  // The tab stays -1 if the component doesn't set it, and then the first one is activated.
  window->sideBar.GetTabControl()->ActivateTab(std::max(0, tab));
  window->SetWindowPos(nullptr, 5, 5, width, height, SWP_NOZORDER);
  window->ActivateFrame(SW_SHOWNORMAL);
  idle();
}

BrowserWindow BrowserShell::active() {
  // Without a browser window the active frame is the shell's own. The cast then gives null and the
  // result tests as false.
  return BrowserWindow(dynamic_cast<CBaseMDIChildWnd*>(frame().GetActiveFrame()));
}

int BrowserShell::windowCount() {
  return CBaseMultiDocTemplate::GetDocTemplate(IDR_BROWSER)->GetNumberOfDocumentsOpen();
}

BrowserWindow BrowserShell::open(const std::string& address) {
  EXPECT_TRUE(entry<decltype(CreateNewBrowser)>("CreateNewBrowser")(nullptr, address.c_str(), 0));
  const BrowserWindow window = active();
  // The status bar names the address once the page is there, in the browser's own spelling, so the
  // address has to be passed just so, for example with %20 for a space. If the page doesn't come,
  // the test is marked as failed but still gets the window.
  EXPECT_TRUE(idleUntil([&] { return window.status() == address; }))
      << window.status() << ", " << window.address();
  return window;
}

void BrowserShell::typeAddress(const std::string& text) {
  const HWND field = active().addressField();
  platform::test::click(field);
  // The click and its focus have to be dealt with before everything is marked, or they could undo
  // the mark. The typed text then replaces the old one.
  idle();
  ::SendMessage(field, EM_SETSEL, 0, -1);
  platform::test::type(text);
  idle();
}

void BrowserShell::idle() { ::idle(*this); }

testing::AssertionResult BrowserShell::idleUntil(const std::function<bool()>& condition) {
  // With 10 milliseconds after each try, a condition that never holds fails after 20 seconds at
  // the earliest. One that holds already returns without any pause.
  for (int tries = 0; tries < 2000; ++tries) {
    idle();
    if (condition()) return testing::AssertionSuccess();
    Sleep(10);
  }
  return testing::AssertionFailure() << "it didn't happen; ";
}

// ---- Helpers -----------------------------------------------------------------------------------

std::vector<std::string> menuTexts(HMENU menu) {
  std::vector<std::string> texts;
  // Entries without text, such as separators, are kept as empty strings. So the index in the
  // result is the position in the menu, on which popupOf relies.
  for (int i = 0; i < GetMenuItemCount(menu); ++i) {
    char text[200] = "";
    GetMenuString(menu, static_cast<UINT>(i), text, sizeof text, MF_BYPOSITION);
    texts.emplace_back(text);
  }
  return texts;
}

HMENU popupOf(ShellFrame& frame, const std::string& name) {
  const HMENU menu = *frame.GetMainMenu();
  const std::vector<std::string> texts = menuTexts(menu);
  // The name is compared together with its leading "&", so "View" finds "&View". An entry with the
  // mark inside the word is not found.
  for (std::size_t i = 0; i < texts.size(); ++i)
    if (texts[i] == "&" + name) return GetSubMenu(menu, static_cast<int>(i));
  return HMENU();
}
