/*
 * Starts, runs and ends the program through its CWinApp object, and gives that object its message
 * boxes, help, recent files and document commands. The constructor enters the object in its module
 * state, where AfxGetApp later finds it. AfxWinMain then calls AfxWinInit, which fills in names
 * and ties the object to the running thread, and goes on to the object's own start and loop.
 * Document calls are passed to m_pDocManager and recent files to m_pRecentFileList; both may be
 * null, and then most of these calls do nothing or return a neutral answer.
 */
#include "platform/windows/framework/app.h"

#include "platform/kernel/modules/modules.h"
#include "platform/kernel/processes/processes.h"
#include "platform/shell/help.h"
#include "platform/windows/framework/dialogs/common_dialogs.h"
#include "platform/windows/framework/documents/recent_files.h"
#include "platform/windows/framework/thread_state.h"
#include "platform/windows/manager/dialogs/interruption.h"

IMPLEMENT_DYNAMIC(CWinApp, CWinThread)

BEGIN_MESSAGE_MAP(CWinApp, CCmdTarget)
ON_COMMAND(ID_APP_EXIT, &CWinApp::OnAppExit)
ON_UPDATE_COMMAND_UI(ID_FILE_MRU_FILE1, &CWinApp::OnUpdateRecentFileMenu)
ON_COMMAND_EX_RANGE(ID_FILE_MRU_FIRST, ID_FILE_MRU_LAST, &CWinApp::OnOpenRecentFile)
END_MESSAGE_MAP()

// ---- Which object is the program's -------------------------------------------------------------

namespace {

// A module's state goes before the module's static objects do, and maybe before this hears of it.
class Apps {
 public:
  // Forgets the objects of a module that has gone, so that a later leave() finds no entry and does
  // not write into a state that no longer exists.
  Apps() {
    platform::onModuleGone([this](HMODULE module) {
      const std::lock_guard guard(lock_);
      std::erase_if(states_, [module](const auto& entry) { return entry.second.module == module; });
    });
  }
  // Keeps the module handle beside the state pointer: the cleanup above can then compare handles
  // without reading a state that may already be gone.
  void enter(CWinApp* app, AFX_MODULE_STATE* state) {
    const std::lock_guard guard(lock_);
    state->m_pCurrentWinApp = app;
    states_[app] = {state->m_hCurrentInstanceHandle, state};
  }
  void leave(CWinApp* app) {
    const std::lock_guard guard(lock_);
    const auto entry = states_.find(app);
    if (entry == states_.end()) return;
    AFX_MODULE_STATE* const state = entry->second.state;
    // Another object may have become current for this state since; its pointer must stay.
    if (state->m_pCurrentWinApp == app) state->m_pCurrentWinApp = nullptr;
    states_.erase(entry);
  }

 private:
  struct Place {
    HMODULE module;
    AFX_MODULE_STATE* state;
  };
  std::mutex lock_;
  std::map<CWinApp*, Place> states_;
};
Apps& apps() {
  // Made with new and never deleted, so it outlives the static CWinApp objects whose destructors
  // still call leave() while the program ends.
  static auto& all = *new Apps;
  return all;
}

}  // namespace

CWinApp::CWinApp(AFX_MODULE_STATE* state, LPCSTR name) : m_pszAppName(name) {
  // The object is normally a static one, so the thread code must not delete it when the loop ends.
  m_bAutoDelete = FALSE;
  apps().enter(this, state);
}

CWinApp::~CWinApp() {
  delete m_pDocManager;
  delete m_pRecentFileList;
  apps().leave(this);
}

// A library's state may have no object of its own; the program's then stands in. The result can
// still be null when neither has one.
CWinApp* AfxGetApp() {
  CWinApp* const app = AfxGetModuleState()->m_pCurrentWinApp;
  return app ? app : AfxGetAppModuleState()->m_pCurrentWinApp;
}

// A thread without a thread object falls back on the program's object, and so on its main window.
CWnd* AfxGetMainWnd() {
  CWinThread* thread = AfxGetThread();
  if (!thread) thread = AfxGetApp();
  return thread ? thread->GetMainWnd() : nullptr;
}

// Fills in just the names that are still empty, so a name given to the constructor or set earlier
// survives. The order matters: the later defaults are built from m_pszExeName and the stem.
void CWinApp::InitModule(HINSTANCE instance, LPSTR commandLine, int showCommand) {
  m_hInstance = instance;
  m_lpCmdLine = commandLine;
  m_nCmdShow = showCommand;

  char path[MAX_PATH] = {};
  GetModuleFileName(instance, path, sizeof path);
  const CString file(path);
  const int dot = file.ReverseFind('.');
  // The dot counts as an extension only after the last backslash. "C:\Tools\Edit.exe" gives the
  // stem "C:\Tools\Edit", the name "Edit" and the help file "C:\Tools\Edit.HLP"; in
  // "C:\My.Dir\Edit" the dot at 5 lies before the backslash at 9, so the path stays whole.
  const CString stem = dot > file.ReverseFind('\\') ? file.Left(dot) : file;
  m_pszExeName = stem.Mid(stem.ReverseFind('\\') + 1);
  // LoadString fills the name as it tests it; the file's name is used when there is no such
  // string.
  if (m_pszAppName.IsEmpty() && !m_pszAppName.LoadString(AFX_IDS_APP_TITLE))
    m_pszAppName = m_pszExeName;
  if (m_pszHelpFilePath.IsEmpty()) m_pszHelpFilePath = stem + ".HLP";
  if (m_pszProfileName.IsEmpty()) m_pszProfileName = m_pszExeName + ".INI";
  AfxGetModuleState()->m_strCurrentAppName = m_pszAppName;
}

// ---- Running -----------------------------------------------------------------------------------

BOOL AfxWinInit(HINSTANCE instance, HINSTANCE previous, LPSTR commandLine, int showCommand) {
  AFX_MODULE_STATE* const state = AfxGetAppModuleState();
  state->m_hCurrentInstanceHandle = instance;
  CWinApp* const app = state->m_pCurrentWinApp;
  // A program without an object is no error here; only the instance handle is recorded.
  if (!app) return TRUE;
  app->m_hPrevInstance = previous;
  app->InitModule(instance, commandLine, showCommand);
  // The object was made on the host's first thread; the program runs on this one.
  app->m_nThreadID = GetCurrentThreadId();
  // GetCurrentThread returns a pseudo-handle that means whichever thread uses it. The duplicate is
  // a real handle that names this thread from other threads too.
  DuplicateHandle(GetCurrentProcess(), GetCurrentThread(), GetCurrentProcess(), &app->m_hThread, 0,
                  FALSE, DUPLICATE_SAME_ACCESS);
  platform::threadState().thread = app;
  return TRUE;
}

// Undoes the thread's part of AfxWinInit, on the same thread, since the state it clears is the
// calling thread's.
void AfxWinTerm() {
  CWnd::DestroyThreadTip();
  platform::threadState().lent.release(0);
  platform::threadState().thread = nullptr;
}

int AfxWinMain(HINSTANCE instance, HINSTANCE previous, LPSTR commandLine, int showCommand) {
  AfxWinInit(instance, previous, commandLine, showCommand);
  CWinApp* const app = AfxGetApp();
  if (!app) return -1;
  int exitCode = 0;
  // InitInstance is not called when InitApplication fails. Either failure skips the loop, removes
  // a main window that may already exist and takes the exit code from ExitInstance.
  if (app->InitApplication() && app->InitInstance()) {
    exitCode = app->Run();
  } else {
    if (app->m_pMainWnd) app->m_pMainWnd->DestroyWindow();
    exitCode = app->ExitInstance();
  }
  AfxWinTerm();
  return exitCode;
}

int CWinApp::Run() { return RunLoop(); }

int CWinApp::ExitInstance() {
  // The list is written while it still exists; the destructor deletes it without saving.
  if (m_pRecentFileList) SaveStdProfileSettings();
  return CWinThread::ExitInstance();
}

BOOL CWinApp::OnIdle(LONG count) { return CWinThread::OnIdle(count); }

namespace {
std::atomic<LONG> comLocks = 0;
// TRUE until ParseCommandLine sees that the program was started for a COM client.
std::atomic<BOOL> userControl = TRUE;
}  // namespace

void AfxOleLockApp() { ++comLocks; }
void AfxOleUnlockApp() {
  // The last client has gone, and no person uses the program.
  if (--comLocks > 0 || userControl) return;
  // The last unlock may come from another thread, so the quit message is posted to the program's
  // thread; PostQuitMessage would reach just the caller's own.
  if (CWinApp* const app = AfxGetAppModuleState()->m_pCurrentWinApp)
    app->PostThreadMessage(WM_QUIT, 0, 0);
}
BOOL AfxOleCanExitApp() { return comLocks == 0; }
void AfxOleSetUserCtrl(BOOL byUser) { userControl = byUser; }
void AfxPostQuitMessage(int exitCode) { PostQuitMessage(exitCode); }

// ---- Pictures and the hourglass ----------------------------------------------------------------

HICON CWinApp::LoadIcon(LPCSTR name) const {
  // Icons and cursors are looked up by their group resource, which is what a name or id refers to;
  // the module found there must also be the one to load from.
  return ::LoadIcon(AfxFindResourceHandle(name, RT_GROUP_ICON), name);
}
HCURSOR CWinApp::LoadCursor(LPCSTR name) const {
  return ::LoadCursor(AfxFindResourceHandle(name, RT_GROUP_CURSOR), name);
}

// Counts nested waits. Two begins and two ends go 1, 2, 1, 0: the old cursor is kept at the first
// begin, since at the second it is already the hourglass, and comes back at 0. A surplus end stops
// at 0 and cannot spoil the next begin.
void CWinApp::DoWaitCursor(int code) {
  waitCursors_ = std::max(waitCursors_ + code, 0);
  if (waitCursors_ > 0) {
    const HCURSOR before = SetCursor(LoadStandardCursor(IDC_WAIT));
    if (code > 0 && waitCursors_ == 1) cursorBefore_ = before;
  } else {
    SetCursor(cursorBefore_);
  }
}

// ---- Boxes -------------------------------------------------------------------------------------

namespace {

int showBox(LPCSTR text, LPCSTR caption, UINT type) {
  // A box that asks for no picture has the mark of a warning, unless something is to be retried.
  const UINT kind = type & MB_TYPEMASK;
  if (!(type & MB_ICONMASK) && kind != MB_ABORTRETRYIGNORE && kind != MB_RETRYCANCEL)
    type |= MB_ICONEXCLAMATION;
  const CWnd* const main = AfxGetMainWnd();
  // Lives until the function returns, so it spans the whole time the box is open.
  const platform::Interruption interruption(main ? main->m_hWnd : HWND());
  HWND disabled;
  const HWND owner = CWnd::GetSafeOwner(nullptr, &disabled);
  const int answer = MessageBox(owner, text, caption, type);
  // GetSafeOwner reports here a window it disabled for the box; without this step that window
  // would take no input afterwards.
  if (disabled) EnableWindow(disabled, TRUE);
  return answer;
}

}  // namespace

int CWinApp::DoMessageBox(LPCSTR text, UINT type, UINT) {
  return showBox(text, m_pszAppName, type);
}

// Goes through the virtual DoMessageBox, so a derived class can replace the program's boxes in one
// place.
int AfxMessageBox(LPCSTR text, UINT type, UINT helpId) {
  CWinApp* const app = AfxGetApp();
  return app ? app->DoMessageBox(text, type, helpId) : showBox(text, AfxGetAppName(), type);
}

int AfxMessageBox(UINT textId, UINT type, UINT helpId) {
  CString text;
  text.LoadString(textId);
  // The default help id of -1 means that the text's own id serves as help id.
  return AfxMessageBox(text, type, helpId == static_cast<UINT>(-1) ? textId : helpId);
}

namespace {
// Errors that the class library's core reports come as boxes too.
[[maybe_unused]] const bool boxInstalled = [] {
  // Runs while static objects are initialised, so the handler is in place before the program's
  // main code starts.
  platform::installErrorBox([](LPCSTR text, UINT type, UINT helpContext) {
    return AfxMessageBox(text, type, helpContext);
  });
  return true;
}();
}  // namespace

void CWinApp::EnableModeless(BOOL enable) {
  if (CWnd* const main = GetMainWnd())
    if (CWnd* const top = main->GetTopLevelParent()) top->EnableWindow(enable);
}

// ---- Help --------------------------------------------------------------------------------------

void CWinApp::WinHelp(DWORD_PTR data, UINT command) {
  // The main window gets the request first; without one the help file is opened with no owner.
  if (CWnd* const main = AfxGetMainWnd())
    main->WinHelp(static_cast<DWORD>(data), command);
  else
    ::WinHelp(nullptr, m_pszHelpFilePath, command, data);
}

void CWinApp::OnHelp() {
  // The window with the focus knows best what help it needs, else those above it.
  for (HWND window = GetFocus(); window; window = GetParent(window))
    if (SendMessage(window, WM_COMMANDHELP, 0, 0)) return;
  OnHelpIndex();
}
void CWinApp::OnHelpIndex() { WinHelp(0, HELP_INDEX); }
void CWinApp::OnContextHelp() { OnHelp(); }

// ---- Command line ------------------------------------------------------------------------------

void CWinApp::ParseCommandLine(CCommandLineInfo& info) {
  const std::vector<std::string> arguments = platform::splitCommandLine(GetCommandLine());
  // Starts at 1 because argument 0 is the program. For "edit /p a.txt" ParseParam gets "p" as a
  // flag, then "a.txt" as no flag and marked as the last.
  for (std::size_t i = 1; i < arguments.size(); ++i) {
    LPCSTR argument = arguments[i].c_str();
    const bool isFlag = *argument == '/' || *argument == '-';
    info.ParseParam(isFlag ? argument + 1 : argument, isFlag, i + 1 == arguments.size());
  }
  embedded_ = info.m_bRunEmbedded;
  automated_ = info.m_bRunAutomated;
  // Started for a client, the program may end with the last AfxOleUnlockApp.
  if (embedded_ || automated_) AfxOleSetUserCtrl(FALSE);
}

// ---- Documents ---------------------------------------------------------------------------------

POSITION CWinApp::GetFirstDocTemplatePosition() const {
  return m_pDocManager ? m_pDocManager->GetFirstDocTemplatePosition() : nullptr;
}
// Takes no null manager: call it just with a non-null position from GetFirstDocTemplatePosition,
// which returns null when there is no manager.
CDocTemplate* CWinApp::GetNextDocTemplate(POSITION& position) const {
  return m_pDocManager->GetNextDocTemplate(position);
}
CDocument* CWinApp::OpenDocumentFile(LPCSTR fileName) {
  return m_pDocManager ? m_pDocManager->OpenDocumentFile(fileName) : nullptr;
}
// Without a manager nothing can be unsaved, so the answer is TRUE and closing may go on.
BOOL CWinApp::SaveAllModified() { return !m_pDocManager || m_pDocManager->SaveAllModified(); }
void CWinApp::CloseAllDocuments(BOOL endSession) {
  if (m_pDocManager) m_pDocManager->CloseAllDocuments(endSession);
}
int CWinApp::GetOpenDocumentCount() {
  return m_pDocManager ? m_pDocManager->GetOpenDocumentCount() : 0;
}
BOOL CWinApp::DoPromptFileName(CString& fileName, UINT titleId, DWORD flags, BOOL openDialog,
                               CDocTemplate* documentTemplate) {
  return m_pDocManager &&
         m_pDocManager->DoPromptFileName(fileName, titleId, flags, openDialog, documentTemplate);
}
BOOL CWinApp::OnDDECommand(LPSTR command) {
  return m_pDocManager && m_pDocManager->OnDDECommand(command);
}
void CWinApp::OnFileNew() {
  if (m_pDocManager) m_pDocManager->OnFileNew();
}
void CWinApp::OnFileOpen() {
  if (m_pDocManager) m_pDocManager->OnFileOpen();
}

void CWinApp::HideApplication() {
  if (!m_pMainWnd) return;
  m_pMainWnd->ShowWindow(SW_HIDE);
  m_pMainWnd->ShowOwnedPopups(FALSE);
  m_pMainWnd->SetWindowPos(&CWnd::wndBottom, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

void CWinApp::OnAppExit() {
  // Sent as WM_CLOSE, so leaving by the menu runs the same questions as closing the window, and
  // the window can refuse.
  if (m_pMainWnd) m_pMainWnd->SendMessage(WM_CLOSE);
}

void CWinApp::LoadStdProfileSettings(UINT recentFiles) {
  // Zero asks for no list and leaves one that is already loaded as it was.
  if (!recentFiles) return;
  delete m_pRecentFileList;
  m_pRecentFileList =
      new CRecentFileList("Recent File List", "File%d", static_cast<int>(recentFiles));
  m_pRecentFileList->ReadList();
}
void CWinApp::SaveStdProfileSettings() {
  if (m_pRecentFileList) m_pRecentFileList->WriteList();
}
void CWinApp::AddToRecentFileList(LPCSTR path) {
  if (m_pRecentFileList) m_pRecentFileList->Add(path);
}
void CWinApp::OnUpdateRecentFileMenu(CCmdUI* item) {
  if (m_pRecentFileList)
    m_pRecentFileList->UpdateMenu(item);
  else
    item->Enable(FALSE);
}
BOOL CWinApp::OnOpenRecentFile(UINT id) {
  // FALSE lets the command go on to other handlers.
  if (!m_pRecentFileList) return FALSE;
  const int index = static_cast<int>(id - ID_FILE_MRU_FILE1);
  // A file that does not open leaves the list. The command still counts as handled.
  if (!OpenDocumentFile((*m_pRecentFileList)[index])) m_pRecentFileList->Remove(index);
  return TRUE;
}

// ---- Printers ----------------------------------------------------------------------------------

BOOL CWinApp::GetPrinterDeviceDefaults(PRINTDLG* settings) {
  // Asks for the default printer until one is known, then reuses it. The settings receive the
  // object's own handles, not copies, so freeing them would leave the object with dead ones.
  if (!m_hDevNames) {
    CPrintDialog defaults(TRUE);
    if (defaults.GetDefaults()) {
      m_hDevMode = defaults.m_pd.hDevMode;
      m_hDevNames = defaults.m_pd.hDevNames;
    }
  }
  settings->hDevMode = m_hDevMode;
  settings->hDevNames = m_hDevNames;
  return static_cast<bool>(m_hDevNames);
}
