/*
 * Starts and ends the suite's shell, keeps it to one running instance and decides what a command
 * line opens. Two named mutexes tell other starts whether a shell is running or still ending. A
 * later start hands its command line to the running one and quits; the line arrives there in
 * OnRunCommand. Documents come from components, which are loaded before the frame is created and
 * are offered a command line before the shell opens a template or the browser itself. ExitInstance
 * takes things down in a fixed order and also serves a start that gave up early.
 */
#include "suite/browser/app.h"

#include "platform/desktop/objects.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/shell_lines.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/basekit/suite_version.h"
#include "suite/browser/component_watch.h"
#include "suite/browser/handed_lines.h"
#include "suite/browser/main_frame.h"
#include "suite/browser/resource.h"
#include "suite/connclient/connclient.h"
#include "suite/installdata/installdata.h"
#include "suite/pathkit/pathkit.h"
#include "suite/postprefs/component_ids.h"
#include "suite/profilestore/profilestore.h"
#include "suite/skinframe/skinframe.h"

static CBrambleApp theApp;
CBrambleApp& shellApp() { return theApp; }

namespace {

// Exists from TakePlace until ExitInstance, or until the component watch gives it up. While it
// exists, other starts try to hand their line over.
constexpr char instanceMutexName[] = "OH_Browser_Mutex";
// Made when the start is complete and closed as the last step of the end. Found without the other
// mutex, it means that a shell is still ending.
constexpr char cleanUpMutexName[] = "BRAMBLECLEANUPMUTEX";
constexpr int exitHandedOver = 18;
// Milliseconds between two looks at the other program.
constexpr DWORD handOverPause = 50;

bool exists(LPCSTR mutexName) {
  // Opening doesn't create the mutex, so the question itself can't make another start believe that
  // a shell is running.
  const HANDLE mutex = OpenMutex(MUTEX_ALL_ACCESS, FALSE, mutexName);
  if (mutex) CloseHandle(mutex);
  return static_cast<bool>(mutex);
}

void closeMutex(HANDLE& mutex) {
  // Empties the variable, so a second call does nothing. The instance mutex needs this: both the
  // component watch and ExitInstance may close it.
  if (const HANDLE open = std::exchange(mutex, HANDLE())) CloseHandle(open);
}

int countProfiles() {
  CStringArray names;
  CProfile::GetProfiles(names);
  return static_cast<int>(names.GetSize());
}

CString signOnProgram() {
  CString program;
  CPathParser::MakeModulePath(program, "Quorvanta.EXE");
  return program;
}

bool isSwitch(const CString& text) { return text[0] == '/' || text[0] == '-'; }

// Calls `use` for the program's kinds of documents until it answers true.
CBaseMultiDocTemplate* findTemplate(const std::function<bool(CBaseMultiDocTemplate&)>& use) {
  for (POSITION place = theApp.GetFirstDocTemplatePosition(); place;) {
    auto* const kind = dynamic_cast<CBaseMultiDocTemplate*>(theApp.GetNextDocTemplate(place));
    if (kind && use(*kind)) return kind;
  }
  return nullptr;
}

}  // namespace

CBrambleApp::CBrambleApp() = default;
CBrambleApp::~CBrambleApp() { CLogTrace::Trace(1, "~CBrambleApp::~CBrambleApp()"); }

// Null while the invisible owner is the main window, during the start, and again after
// ExitInstance has cleared it.
CMainFrame* CBrambleApp::GetFrame() const { return dynamic_cast<CMainFrame*>(m_pMainWnd); }

// ---- Start -------------------------------------------------------------------------------------

BOOL CBrambleApp::InitInstance() {
  if (IsUpdateInProgress()) return FALSE;
  SetRegistryKey("Quorvanta Network");
  m_pszProfileName = "5.0";
  EnableShellOpen();
  m_strCommandLine = m_lpCmdLine;
  // In this order: one that has just started has both mutexes, one that is still ending the latter.
  BOOL isEnding = exists(cleanUpMutexName);
  while (exists(instanceMutexName)) {
    // TRUE lets the message loop run, where the quit message from HandOver ends the program with
    // its exit code. FALSE would skip the loop.
    if (HandOver()) return TRUE;
    isEnding = exists(cleanUpMutexName);
  }
  if (isEnding) return FALSE;

  CCmdLineInfo info;
  ParseCommandLine(info);
  // This may wait long for the sign-on, and another shell can start meanwhile. TakePlace therefore
  // looks once more.
  if (!MayStart(info)) return FALSE;
  if (!TakePlace()) return TRUE;
  if (!InitLibraries()) return FALSE;

  CComponentWatch watch([this] { closeMutex(m_hInstanceMutex); });
  m_components.Load(watch);
  if (!Startdialhub(TRUE)) return FALSE;
  CLogTrace::TruncateLog(128000, 32000, "\n");
  ResetAutoDialCancelTime();
  // This window stands in as the main window until CreateFrame puts the frame there, and it owns
  // the splash window and the frame.
  m_pOwner = std::make_unique<CInvisibleWnd>();
  m_pOwner->Create();
  m_pMainWnd = m_pOwner.get();
  watch.SetWindow(*m_pOwner);
  LoadStdProfileSettings(4);
  m_components.CallAll(COMPONENT_FUNCTION(InitializeDocComponent), 1);
  ShowSplash();
  m_components.CallAll(COMPONENT_FUNCTION(LoadDocTemplate));
  if (!CreateFrame()) return FALSE;
  m_components.EndStart();

  m_strCommandLine = withoutStartSwitches(m_strCommandLine);
  OpenFirstDocument(info);
  m_pOwner->ShowWindow(SW_SHOWNORMAL);
  CMainFrame& frame = *GetFrame();
  // Who opens a letter or a page wants to see it, however the window was left.
  const bool hidesDocument = m_nCmdShow == SW_SHOWMINIMIZED && !m_strCommandLine.IsEmpty();
  frame.ShowWindow(hidesDocument ? SW_SHOWNORMAL : m_nCmdShow);
  frame.UpdateWindow();
  // Has to be set before the handed lines are run, since OnRunCommand ignores what comes earlier.
  // They are posted, so they run once the message loop does.
  m_bStarted = TRUE;
  CPathParser::MakeModulePath(m_pszHelpFilePath, "quorvanta.hlp");
  if (IsWindow(m_hSplash)) DestroyWindow(m_hSplash);
  if (CWnd* const document = frame.MDIGetActive()) document->Invalidate();
  m_hCleanUpMutex = CreateMutex(nullptr, FALSE, cleanUpMutexName);
  for (const DWORD line : getHandedLines())  // they came during the start
    frame.PostMessage(CMainFrame::messageRunCommand, 0, static_cast<LPARAM>(line));
  return TRUE;
}

bool CBrambleApp::TakePlace() {
  for (;;) {
    // Two starts may both have found no mutex. Windows lets only one of them create it; the other
    // gets a handle to the same mutex and ERROR_ALREADY_EXISTS.
    m_hInstanceMutex = CreateMutex(nullptr, FALSE, instanceMutexName);
    if (GetLastError() != ERROR_ALREADY_EXISTS) return true;
    // Has to be closed before HandOver: this handle would keep the mutex in existence, and the
    // wait there for a crashed shell would have no end.
    closeMutex(m_hInstanceMutex);
    if (HandOver()) return false;
  }
}

bool CBrambleApp::HandOver() {
  // Only the line's number goes with the message. The object stays alive through the wait below,
  // until the other shell has taken the line.
  const CHandedLine line(m_strCommandLine);
  if (const HWND frame = FindWindow(CMainFrame::className, nullptr))
    SendMessage(frame, CMainFrame::messageRunCommand, 0, static_cast<LPARAM>(line.GetNumber()));
  // One that is still starting takes it afterwards.
  while (!line.IsTaken() && exists(instanceMutexName)) Sleep(handOverPause);
  if (!line.IsTaken()) return false;  // it has crashed, and this one takes its place
  PostQuitMessage(exitHandedOver);
  return true;
}

bool CBrambleApp::MayStart(const CCmdLineInfo& info) {
  if (countProfiles() == 0) {
    AfxMessageBox(IDS_NO_PROFILES);
    return false;
  }
  // SignOnComesFirst can wait and can start another program, so it is asked last and not at all
  // for a debug or settings start.
  return info.m_bDebug || info.m_bForSettings || !SignOnComesFirst();
}

bool CBrambleApp::SignOnComesFirst() {
  // It has no window while it starts or ends.
  for (; IsProfileManagerRunning(); Sleep(handOverPause)) {
    // An empty line leaves nothing to hand over, so this start simply ends. Otherwise it tries
    // again until the sign-on takes the line or is gone.
    if (m_strCommandLine.IsEmpty() || basekit::handToSignOn(m_strCommandLine)) return true;
    // InitInstance then goes on to TakePlace, which hands the line to that shell.
    if (exists(instanceMutexName)) return false;  // a shell came after the sign-on
  }
  // With a single profile, or with SavePW set, there is nothing to ask.
  if (countProfiles() < 2 || CProfileReg().GetProfileInt("", "SavePW", 0)) return false;
  // Of several that are started at once, one asks and takes what the others bring.
  if (!CreateOHProcess(signOnProgram(), "/B" + quoteCommandLine(m_strCommandLine)) &&
      InitLibraries())
    EMessageBox(IDS_NO_SIGN_ON);
  // Also the answer when the sign-on couldn't be started: this start ends all the same, after the
  // message. The libraries are initialized just for that message, as InitInstance does it only
  // later.
  return true;
}

bool CBrambleApp::StartSignOn(const CString& arguments) {
  // One that has signed on hides its window before it ends.
  const HWND dialog = FindWindow(nullptr, basekit::signOnWindow);
  if (IsProfileManagerRunning() && dialog && IsWindowVisible(dialog)) return true;
  return CreateOHProcess(signOnProgram(), arguments);
}

bool CBrambleApp::InitLibraries() {
  if (!AfxOleInit()) {
    EMessageBox("Failed to initialize OLE libraries");
    return false;
  }
  InitUtilsDLL();
  InitGuiDLL();
  InitGuiData(GetCurrentTheme(), themeBesideProgram, TRUE);
  return true;
}

void CBrambleApp::ShowSplash() {
  constexpr UINT longest = 20000;
  CPathParser::MakeModulePath(m_strSplashFile, "splash.bmp");
  // One number carries either a pointer to the file's name or a resource id. The name is kept in a
  // member so that the pointer stays valid after this method.
  const UINT_PTR picture = FileExists(m_strSplashFile)
                               ? reinterpret_cast<UINT_PTR>(m_strSplashFile.GetString())
                               : IDB_SPLASH;
  CString script;
  CPathParser::MakeModulePath(script, "SETUP.CFG");
  CSetupCfg setup;
  setup.SetFile(script);
  CString build;
  build.Format("%s %s", CString(suiteVersion), CString(setup.GetProductID()));

  auto splash = std::make_unique<CSplashWnd>(picture, longest, FALSE, FALSE);
  splash->SetBuildNoString(build);
  // If this fails, the unique_ptr deletes the splash; the start goes on without one.
  if (!splash->Create(m_pOwner.get(), WS_POPUP | WS_VISIBLE)) return;
  m_hSplash = *splash.release();  // deletes itself with its window
  ::UpdateWindow(m_hSplash);
}

bool CBrambleApp::CreateFrame() {
  auto* const frame = new CMainFrame;  // goes with its window
  if (!frame->LoadFrame(IDR_SHELL, WS_OVERLAPPEDWINDOW | FWS_ADDTOTITLE, m_pOwner.get()))
    return false;
  m_pMainWnd = frame;
  m_pOwner->SetFrame(frame);
  frame->OnUpdateFrameTitle(TRUE);
  return true;
}

// ---- Documents ---------------------------------------------------------------------------------

void CBrambleApp::OpenFirstDocument(const CCmdLineInfo& info) {
  CString argument = trimArgument(m_strCommandLine);
  // A template asked for by number or name takes the place of the usual first document, so neither
  // the mailbox nor the browser is opened here.
  if (info.m_bTemplate) {
    OpenTemplate(TemplateWish{info.m_nTemplate, info.m_strTemplate});
    // Other switches of the line are for the components.
    m_components.OfferToEach(COMPONENT_FUNCTION(ProcessCommandLineArgument), argument.GetBuffer());
    return;
  }
  if (!argument.IsEmpty()) return OpenArgument(argument);
  // No component has brought a kind of document, so there is nothing to open.
  if (!GetFirstDocTemplatePosition()) return;
  const CBaseMultiDocTemplate* const browser =
      CBaseMultiDocTemplate::GetDocTemplate(browserTemplate);
  if (GetOfflineMode())
    m_components.CallOne(mailComponent, COMPONENT_FUNCTION(OpenMailbox));
  else if (browser && browser->GetNumberOfDocumentsOpen() == 0)
    OpenBrowser(nullptr);
}

void CBrambleApp::OpenArgument(const CString& argument) {
  // The order matters: browser documents go straight to the browser, then the components may take
  // the argument, and only what they all leave is read as a switch or an address.
  if (CURL::IsBrowserDocument(argument)) return OpenBrowser(argument);
  // The components get a writable buffer. They work on a copy, so the tests below still see the
  // argument as it came.
  CString offered = argument;
  if (m_components.OfferToEach(COMPONENT_FUNCTION(ProcessCommandLineArgument), offered.GetBuffer()))
    return;
  // Offline, an argument that no component wanted opens the mailbox instead of a page.
  if (GetOfflineMode()) {
    m_components.CallOne(mailComponent, COMPONENT_FUNCTION(OpenMailbox));
    return;
  }
  if (argument.CompareNoCase("-nohome") == 0) return OpenBrowser(argument);
  // An unknown switch must not be turned into an address; the browser opens without one.
  if (isSwitch(argument)) return OpenBrowser(nullptr);
  CString address;
  CURL::MakeURL(argument, address);
  OpenBrowser(address);
}

void CBrambleApp::OpenBrowser(LPCSTR address) {
  if (CBaseMultiDocTemplate* const browser = CBaseMultiDocTemplate::GetDocTemplate(browserTemplate))
    browser->OpenDocumentFile(address);
}

void CBrambleApp::OpenTemplate(CBaseMultiDocTemplate& kind) {
  if (m_pMainWnd) m_pMainWnd->SetForegroundWindow();
  // A kind that allows one document at a time gets a new one only if none is open. Otherwise the
  // window of the open one is brought forward.
  if (kind.GetOpenMultipleInstance() || kind.GetNumberOfDocumentsOpen() == 0) {
    kind.OpenDocumentFile(nullptr);
    return;
  }
  auto* const document = dynamic_cast<CBaseDocument*>(kind.GetFirstDocument());
  CFrameWnd* const window = document ? document->GetActiveFrame() : nullptr;
  if (!window || !GetFrame()) return;
  GetFrame()->MDIActivate(window);
  if (window->IsIconic()) window->ShowWindow(SW_RESTORE);
}

bool CBrambleApp::OpenTemplate(const TemplateWish& wish) {
  if (!wish) return false;
  CBaseMultiDocTemplate* const kind = findTemplate([&wish](const CBaseMultiDocTemplate& each) {
    // A number other than 0 decides alone. The name counts only without one, and upper and lower
    // case are the same in it.
    return wish.number ? each.GetResourceID() == wish.number
                       : wish.name.CompareNoCase(each.GetDocumentTemplateName()) == 0;
  });
  if (kind) OpenTemplate(*kind);
  return kind != nullptr;
}

// ---- Requests of other programs ----------------------------------------------------------------

void CBrambleApp::BringToFront() {
  if (!m_pMainWnd) return;
  if (m_pMainWnd->IsIconic()) m_pMainWnd->ShowWindow(SW_RESTORE);
  m_pMainWnd->BringWindowToTop();
}

BOOL CBrambleApp::OnDDECommand(LPSTR command) {
  BringToFront();
  return m_components.OfferToEach(COMPONENT_FUNCTION(HandleDDECommand), command);
}

LRESULT CBrambleApp::OnRunCommand(const CString& commandLine) {
  // Nothing is opened before the start is complete or once the frame is closing.
  if (!m_bStarted || !GetFrame() || GetFrame()->IsExiting()) return 0;
  BringToFront();
  // The other start hands over its command line as it was given, so the start switches are removed
  // here, as InitInstance does with its own.
  CString line = withoutStartSwitches(commandLine);
  if (!line.IsEmpty()) {
    if (!m_components.OfferToEach(COMPONENT_FUNCTION(ProcessCommandLineArgument), line.GetBuffer()))
      OpenTemplate(findTemplateWish(line));
    return 0;
  }
  // An empty line means that the program was just started again: the browser's first window comes
  // forward, or a new one opens if there is none.
  CBaseMultiDocTemplate* const browser = CBaseMultiDocTemplate::GetDocTemplate(browserTemplate);
  if (!browser) return 0;
  auto* const document = dynamic_cast<CBaseDocument*>(browser->GetFirstDocument());
  if (CFrameWnd* const window = document ? document->GetActiveFrame() : nullptr)
    window->ActivateFrame(window->IsIconic() ? SW_RESTORE : -1);
  else
    OpenBrowser(nullptr);
  return 0;
}

// ---- End ---------------------------------------------------------------------------------------

int CBrambleApp::ExitInstance() {
  CLogTrace::Trace(1, "Entering CBrambleApp::ExitInstance()");
  if (CMainFrame* const frame = GetFrame()) frame->CloseForGood();  // the host's session ends
  // A start that gave up early comes here too, and its components haven't been through a complete
  // start.
  if (m_bStarted) m_components.CallAll(COMPONENT_FUNCTION(ShutdownDocComponent));
  // From here on a new start finds the clean-up mutex alone and gives up, instead of handing its
  // line to a shell that can no longer run it.
  closeMutex(m_hInstanceMutex);
  m_components.Free();
  m_pMainWnd = nullptr;
  if (m_pOwner && m_pOwner->m_hWnd) m_pOwner->DestroyWindow();
  m_pOwner.reset();
  // Comes after the components are freed and the windows are gone, because it tells other starts
  // that the end is over.
  closeMutex(m_hCleanUpMutex);
  CLogTrace::Trace(1, "Exiting CBrambleApp::ExitInstance()");
  return CWinApp::ExitInstance();
}
