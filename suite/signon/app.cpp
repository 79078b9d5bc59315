/*
 * Runs the sign-on from start to exit code: it settles which account is meant, shows the sign-on
 * dialog and then lets the profile's tools take over. InitInstance drives it all, checking for
 * another instance, serving the progress object and starting the libraries before RunSignOn.
 * FindWish turns m_info into the dialog's wish and rewrites m_info.m_strArgument on the way, and
 * ShowDialog and FollowUp read that same text afterwards. The mutex is held until ExitInstance, so
 * that a second instance can tell this one is still at work.
 */
#include "suite/signon/app.h"

#include "platform/com/module.h"
#include "platform/desktop/objects.h"
#include "platform/shell/opening.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/connclient/connclient.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/installdata/installdata.h"
#include "suite/signon/phone_book_entry.h"
#include "suite/signon/phone_list_update.h"
#include "suite/signon/resource.h"
#include "suite/signon/sign_on_lists.h"
#include "suite/skinframe/dialogs/progress_object.h"
#include "suite/skinframe/skinframe.h"

// The framework finds the application through this object and calls InitInstance and then
// ExitInstance on it.
static CProfileMgrApp theApp;

namespace {

constexpr CLSID progressClass = platform::guid("{7C3292CC-C25A-11D2-9949-00104BD069D6}");
const ClassEntry classes[] = {classEntry<ProgressObject>(progressClass, IDR_PROGRESS)};

constexpr char mutexName[] = "Q50_ProfileMgr_Mutex";
constexpr char shellClass[] = "QuorvantaBrowserMainframe";
constexpr char programName[] = "Quorvanta.EXE";
constexpr char shellProgram[] = "BROWSER.EXE";
constexpr char caption[] = "Quorvanta";

bool activate(LPCSTR className, LPCSTR title) {
  const HWND window = FindWindow(className, title);
  if (!window) return false;
  // A window that shows a modal dialog is disabled, so its popup must come forward instead.
  // Without a popup the call gives back the window itself.
  const HWND popup = GetLastActivePopup(window);
  if (popup != window) {
    SetForegroundWindow(popup);
  } else {
    if (IsIconic(window)) ShowWindow(window, SW_RESTORE);
    SetForegroundWindow(window);
  }
  return true;
}

bool hasSavedPassword(const CString& entry) {
  const std::optional<RASDIALPARAMS> parameters = CPhoneBookEntry(entry).GetDialParams();
  return parameters && parameters->szPassword[0];
}

// Who wants to go on line may name a profile, its entry in the phone book, or text that ends with
// it. Names may have blanks: "Bill Home" isn't "Home".
CString profileMeantBy(const CString& text) {
  // The whole text is tried as a profile and as an entry before it is cut. "Dial Home" then gives
  // "Home"; without a blank ReverseFind gives -1, so Mid(0) keeps all of it.
  if (isProfile(text)) return text;
  const CString profile = profileOfEntry(text);
  return profile.IsEmpty() ? text.Mid(text.ReverseFind(' ') + 1) : profile;
}

bool containsNoCase(const CString& text, LPCSTR part) {
  // The part must be given in lower case, as only the text is lowered. MakeLower works in place,
  // hence the copy.
  return CString(text).MakeLower().Find(part) >= 0;
}

}  // namespace

// ---- Start -------------------------------------------------------------------------------------

BOOL CProfileMgrApp::InitInstance() {
  // Every path returns FALSE, so the framework starts no message loop and goes on to ExitInstance,
  // which returns m_nExitCode.
  if (IsUpdateInProgress()) return FALSE;
  // CheckNetComponents may have set this entry to bring the program back after a restart; this
  // start has used it up.
  ResetAutoRun(programName);
  ResetAutoRun("ZQ5IECONFIG");
  ParseCommandLine(m_info);
  if (FindsOtherWindow() || !ServeProgress()) return FALSE;
  if (!Startdialhub(m_info.m_bMayStartManager) || !StartLibraries()) return FALSE;
  CleanUpTemps();
  DisableAOL();
  if (!CheckNetComponents()) return FALSE;
  // The strip is cut into pictures of 16 by 16 with white as the transparent colour. It must be
  // ready before RunSignOn, which passes the list to the dialog.
  m_images.Create(16, 16, ILC_COLORDDB | ILC_MASK, 8, 1);
  CBitmap strip;
  strip.LoadBitmap(IDB_COMBO_IMAGES);
  m_images.Add(&strip, RGB(255, 255, 255));
  m_nExitCode = RunSignOn();
  return FALSE;
}

bool CProfileMgrApp::FindsOtherWindow() {
  const bool hasTask = m_info.m_bAutoDial || m_info.m_bReconnect || m_info.m_bFromShell ||
                       m_info.m_bShowDialog || m_info.m_bSignOnNow;
  // Without any of these requests, a running shell comes to the front and nothing is signed on.
  if (!hasTask && activate(shellClass, nullptr)) return true;
  for (const DWORD start = GetTickCount();;) {
    // Nobody waits on the mutex: that its name exists is the whole signal. GetLastError must be
    // read before another call can change it.
    m_hMutex = CreateMutex(nullptr, FALSE, mutexName);
    if (GetLastError() != ERROR_ALREADY_EXISTS) return false;
    const HWND dialog = FindWindow(nullptr, CProfileMgrDlg::windowTitle);
    // A line from the shell must reach the other dialog before this instance may end. If it can't
    // be handed over, the loop tries again.
    const bool bringsLine = m_info.m_bFromShell && !m_info.m_strArgument.IsEmpty();
    if (dialog && IsWindowVisible(dialog) &&
        (!bringsLine || basekit::handToSignOn(m_info.m_strArgument))) {
      activate(nullptr, CProfileMgrDlg::windowTitle);
      return true;
    }
    // It has signed on and is about to end. The line may have dropped again since.
    constexpr DWORD longestEnd = 90'000;
    if (GetTickCount() - start > longestEnd) return true;
    // This handle has to go before the next try. It would keep the mutex alive by itself, and
    // CreateMutex would report it as existing each time.
    CloseHandle(std::exchange(m_hMutex, HANDLE()));
    Sleep(10);  // the shell must not miss a sign-on in between
  }
}

bool CProfileMgrApp::ServeProgress() {
  // The class registration below needs COM, so this comes first.
  if (!AfxOleInit()) {
    ::MessageBox(nullptr, "Failed to initialize OLE libraries", caption, MB_OK);
    return false;
  }
  _Module.Init(classes, m_hInstance);
  if (!SetProgressCLSID(progressClass)) return false;
  _Module.UpdateRegistryFromResource(IDR_APPLICATION_ID, TRUE);
  _Module.RegisterServer();
  // Registered suspended, the class takes no client before CoResumeClassObjects. m_bServing tells
  // ExitInstance whether there is a registration to take back.
  m_bServing = SUCCEEDED(_Module.RegisterClassObjects(CLSCTX_LOCAL_SERVER,
                                                      REGCLS_MULTIPLEUSE | REGCLS_SUSPENDED)) &&
               SUCCEEDED(CoResumeClassObjects());
  return m_bServing;
}

bool CProfileMgrApp::StartLibraries() {
  InitUtilsDLL();
  InitGuiDLL();
  InitProfileDLL();
  InitPhoneDLL();
  InitdialprefsDLL();
  InitGuiData(GetCurrentTheme(), themeBesideProgram, TRUE);
  if (VerifyGraphics()) return true;
  CString text;
  AfxFormatString1(text, IDS_GRAPHICS_MISSING, caption);
  ::MessageBox(GetDesktopWindow(), text, caption, MB_ICONERROR);
  return false;
}

// Installs what the network needs, if anything is missing. FALSE: the sign-on has to wait.
bool CProfileMgrApp::CheckNetComponents() {
  enum Answer { done, failed, restart, notNow };
  if (CBootManager().IsDialUpNetworkingInstalling(GetInstallDir(), programName, "")) return false;
  const BoundLibrary library(LoadOHLibraryEx("netsetup.DLL"));
  int (*install)(int, int) = nullptr;
  // Without this function nothing can be installed, and the sign-on goes on with the network as it
  // is.
  if (!library.find("InstallNetComponents", install)) return true;
  switch (install(0, 1)) {
    case failed:
      EMessageBox(nullptr,
                  "Quorvanta software cannot configure the network components on your computer.  "
                  "Please call technical support.",
                  caption, MB_ICONERROR);
      return false;
    case restart: {
      char program[MAX_PATH] = "";
      GetModuleFileName(nullptr, program, sizeof program);
      // Set before the question, so that the program comes back if the computer restarts. /N keeps
      // that start from starting the connection manager. If the restart is declined, the sign-on
      // goes on now and the next start removes the entry.
      SetAutoRun(programName, program, "/N");
      if (!RestartMessage(nullptr, caption, "Quorvanta 5.0", TRUE)) return true;
      QVAExitWindowsEx(EWX_REBOOT, 0);
      return false;
    }
    case notNow:
      return false;
    default:
      return true;
  }
}

int CProfileMgrApp::ExitInstance() {
  // Released first, so that an instance looping in FindsOtherWindow can go on while this one
  // cleans up.
  if (const HANDLE mutex = std::exchange(m_hMutex, HANDLE())) CloseHandle(mutex);
  if (m_bServing) {
    _Module.RevokeClassObjects();
    _Module.Term();
  }
  CWinApp::ExitInstance();
  return m_nExitCode;
}

// ---- The sign-on -------------------------------------------------------------------------------

// Which account is meant, and whether it can sign on without the user.
SignOnWish CProfileMgrApp::FindWish() {
  // A reference: what is changed here is what ShowDialog and FollowUp see later.
  CString& argument = m_info.m_strArgument;
  SignOnWish wish;
  wish.isReconnect = m_info.m_bReconnect;
  wish.hasCommandLine = m_lpCmdLine && *m_lpCmdLine;
  wish.listsDevicesAnew = m_info.m_bMayStartManager;
  CProfile profile;
  CDialup options;
  options.Load(nullptr);
  const BOOL asksBeforeDialing = options.m_bPromptBit0Clear;
  if (m_info.m_bAutoDial) {
    argument = withoutQuotes(argument);
    // Load gives 0 on success. Otherwise the argument stays the name of an entry, and the password
    // in the phone book decides.
    if (const CString name = profileMeantBy(argument); profile.Load(name) == 0) {
      argument = name;
      wish.signsOnItself = profile.GetBOOL(CProfile::SavePW);
    } else {
      wish.signsOnItself = hasSavedPassword(argument);
    }
    // The wish to be asked outweighs a saved password here and for a plain start, but not for /R
    // and /S.
    if (asksBeforeDialing) wish.signsOnItself = FALSE;
  } else if (m_info.m_bReconnect || m_info.m_bSignOnNow) {
    if (argument.IsEmpty()) argument = CProfile::GetDefault();
    // An entry of the same name doesn't open a profile.
    wish.signsOnItself = profile.Load(argument) == 0 ? profile.GetBOOL(CProfile::SavePW)
                                                     : hasSavedPassword(argument);
  } else if (!m_info.m_bShowDialog && !m_info.m_bFromShell) {
    const CString name = CProfile::GetDefault();
    // A plain start acts as if /S had named the default profile, provided that its password is
    // saved. m_bArgumentIsDefault keeps FollowUp from taking that name for something to open.
    if (profile.Load(name) == 0 && profile.GetBOOL(CProfile::SavePW) && !asksBeforeDialing) {
      wish.signsOnItself = m_info.m_bSignOnNow = m_bArgumentIsDefault = TRUE;
      argument = name;
    }
  }
  argument = withoutQuotes(argument);
  wish.canBeStopped = m_info.m_bSignOnNow;
  if (m_info.m_bAutoDial || m_info.m_bSignOnNow) wish.name = argument;
  return wish;
}

// Windows asks again and again while a program wants to go on line.
bool CProfileMgrApp::WasJustClosed() const {
  constexpr DWORD defaultPause = 30;  // seconds
  DWORD closed = 0;
  if (!GetAutoDialCancelTime(closed)) return false;
  // Ticks are milliseconds, the setting is in seconds. With the default of 30, a dialog closed at
  // tick 100000 holds requests off up to 130000. The unsigned difference stays right when the tick
  // count wraps.
  return GetTickCount() - closed <=
         basekit::readNumber(basekit::dialerKey, "CancelTimeout", defaultPause) * 1000;
}

int CProfileMgrApp::RunSignOn() {
  try {
    const SignOnWish wish = FindWish();
    if (m_info.m_bAutoDial && WasJustClosed()) return signedOn;
    CStringArray profiles;
    CProfile::GetProfiles(profiles);
    if (profiles.IsEmpty()) {
      // A request from Windows doesn't lead to the making of a new profile; other starts do, and
      // the list is then read again.
      if (m_info.m_bAutoDial) return cancelled;
      ManageProfile(manageNewProfile, nullptr, TRUE, nullptr);
      CProfile::GetProfiles(profiles);
      if (profiles.IsEmpty()) return Cancel();
    }
    return ShowDialog(wish);
  } catch (CException* exception) {
    exception->ReportError();
    // Framework exceptions are caught as pointers and must be freed with Delete.
    exception->Delete();
    return Cancel();
  }
}

int CProfileMgrApp::ShowDialog(const SignOnWish& wish) {
  CProfileMgrDlg dialog(wish, m_images);
  m_pMainWnd = &dialog;
  const INT_PTR result = dialog.DoModal();
  // The dialog lives on this stack frame, so the pointer must not outlast it.
  m_pMainWnd = nullptr;
  // Starts the pause that WasJustClosed checks, whether the sign-on succeeded or not.
  if (m_info.m_bAutoDial) SetAutoDialCancelTime(GetTickCount());
  for (const CString& line : dialog.GetShellLines()) {
    // The last line becomes the argument, and those before it move to m_furtherLines. With "a"
    // from /B and then "b" and "c", the list holds "a" and "b". The test precedes setting
    // m_bFromShell, so a profile's name from /A or /S isn't kept as a line.
    if (m_info.m_bFromShell && !m_info.m_strArgument.IsEmpty())
      m_furtherLines.push_back(m_info.m_strArgument);
    m_info.m_bFromShell = TRUE;
    m_info.m_strArgument = withoutQuotes(line);
    m_bArgumentIsDefault = FALSE;
  }
  if (result == IDOK) {
    FollowUp(dialog);
    return signedOn;
  }
  // A shell that waits out of sight isn't needed any more.
  const HWND shell = m_info.m_bFromShell ? FindWindow(shellClass, nullptr) : HWND();
  if (result == IDCANCEL && shell && !IsWindowVisible(shell))
    PostMessage(shell, RegisterWindowMessage("OHTerminateBramble"), 0, 0);
  return Cancel();
}

int CProfileMgrApp::Cancel() {
  if (m_info.m_bReconnect) Broadcast("OHReconnect", FALSE);
  return cancelled;
}

// SendMessage returns after the windows have handled the message, so FollowUp's later steps find
// them informed.
void CProfileMgrApp::Broadcast(LPCSTR message, WPARAM wParam) const {
  ::SendMessage(HWND_BROADCAST, RegisterWindowMessage(message), wParam, 0);
}

// The profile's tools take over.
void CProfileMgrApp::FollowUp(const CProfileMgrDlg& dialog) {
  if (dialog.UsedSuiteProfile()) {
    enum LaunchMode { asChosen = 0, dontLaunch = 1, launchAlways = 2 };
    // Only a shell's command line is something to open.
    const CString argument =
        m_info.m_bFromShell && !m_bArgumentIsDefault ? m_info.m_strArgument : CString();
    const bool wantsMail = argument.Find("mailto") >= 0 || containsNoCase(argument, "/o:mailbox");
    const bool isForShell = argument[0] == '/' && !wantsMail;  // no address for a browser
    if (isForShell) m_furtherLines.push_back(argument);
    // From a shell, a mail request such as "mailto:" or "/o:mailbox" launches nothing here, and
    // neither does another text with a slash, which goes to m_furtherLines. What remains, an
    // address or no text, gives launchAlways.
    const int mode = m_info.m_bAutoDial || m_info.m_bReconnect ? dontLaunch
                     : !m_info.m_bFromShell                    ? asChosen
                     : wantsMail || isForShell                 ? dontLaunch
                                                               : launchAlways;
    ApplyProfileSettings(dialog.GetProfile().GetName(), mode, argument, wantsMail);
    for (const CString& line : m_furtherLines) CreateOHProcess(shellProgram, "/F " + line);
    Broadcast("OHChangeProfile", 0);
  }
  if (!m_info.m_strOpenAfter.IsEmpty())
    ShellExecute(nullptr, nullptr, m_info.m_strOpenAfter, nullptr, nullptr, SW_SHOWNORMAL);
  if (m_info.m_bReconnect) Broadcast("OHReconnect", TRUE);
  // Comes last, since the fetch may hold the program for up to a minute.
  updatePhoneListIfDue();
}
