#include "suite/dialhub/app.h"

#include "platform/desktop/objects.h"
#include "suite/accessbook/accessbook.h"
#include "suite/basekit/basekit.h"
#include "suite/dialhub/devices/connection_status.h"
#include "suite/dialhub/devices/enumerations.h"
#include "suite/dialhub/dialing/connections.h"
#include "suite/dialhub/dialing/connectoid.h"
#include "suite/dialhub/dialing/dialer.h"
#include "suite/dialhub/dialing/ohconnect.h"
#include "suite/dialhub/dialing/pace.h"
#include "suite/dialhub/dialing/ras_library.h"
#include "suite/dialhub/resource.h"
#include "suite/dialhub/settings.h"
#include "suite/dialhub/windows/main_frame.h"
#include "suite/dialhub/windows/trace.h"
#include "suite/profilestore/profilestore.h"

UINT messageConnectionManager = 0;
UINT messageExitNow = 0;
UINT messageNotifyAll = 0;

namespace {

constexpr char fatalTitle[] = "ConnMgr Fatal Error";
constexpr char instanceMutexName[] = "3D0C9344C583484690E1A1DD52F5C9D7";
constexpr DWORD patienceAtEnd = 10000;

// The way to the running manager's window where the host has no notification area. Hosts let it
// come to the front as long as this program waits for it.
BOOL CALLBACK showStatus(HWND window, LPARAM) {
  char title[MAX_PATH] = "";
  GetWindowText(window, title, sizeof title);
  CString ending;
  ending.Format(IDS_STATUS_TITLE, "");
  if (!std::string_view(title).ends_with(ending.GetString())) return TRUE;
  SendMessage(window, WM_COMMAND, ID_TRAY_STATUS, 0);
  return FALSE;
}

// For the applications menu. Without a dial there is no window to show.
void tellStatus() {
  if (!EnumWindows(showStatus, 0)) return;
  CCxnStatus status;
  status.Refresh();
  CString text;
  if (status.IsConnected()) {
    text.Format(IDS_CONNECTED_TO, status.GetConnections().front().name);
  } else {
    text.LoadString(IDS_NOT_CONNECTED);
  }
  MessageBox(nullptr, text, "Connection Status", MB_ICONINFORMATION | MB_SETFOREGROUND);
}

class CDummy : public CComObjectRoot<IDummy> {};

// The first one's script registers them all.
const ClassEntry classes[] = {
    classEntry<CEnumCMItems<collectRasDevices>>(CLSID_RASDevices, IDR_CLASSES),
    classEntry<CEnumCMItems<collectModems>>(CLSID_Modems),
    classEntry<CEnumCMItems<collectNetworkAdapters>>(CLSID_NetworkAdapters),
    classEntry<CEnumCMItems<collectAccessDevices, true>>(CLSID_AccessDevices),
    classEntry<CEnumCMItems<collectConnections>>(CLSID_ActiveRASConnections),
    classEntry<CEnumCMItems<collectPhoneBook>>(CLSID_PhoneBookEntries),
    classEntry<CConnectoid>(CLSID_Connectoid),
    classEntry<COHConnect>(CLSID_OHConnect),
    classEntry<CDummy>(CLSID_Dummy),
};

std::atomic<DialState> ownDialState = DialState::idle;
CDialHubApp* application = nullptr;
DWORD mainThread = 0;
std::atomic<DWORD> frameNumber = 0;

// Whether the command line has the word behind a "/" or "-", in any letter case.
bool hasSwitch(const CString& commandLine, const char* wanted) {
  for (int i = 0; i < commandLine.GetLength(); ++i) {
    if (commandLine[i] != '/' && commandLine[i] != '-') continue;
    if (commandLine.Mid(i + 1).SpanExcluding(" \t").CompareNoCase(wanted) == 0) return true;
  }
  return false;
}

bool fail(const char* text) {
  MessageBox(nullptr, text, fatalTitle, MB_ICONERROR);
  return false;
}

// Another instance may have served the client that had this one started.
void endWithoutClients(HWND, UINT, UINT_PTR timer, DWORD) {
  KillTimer(HWND(), timer);
  _Module.Lock();
  _Module.Unlock();  // ends the program unless there are others
}

}  // namespace

DialState dialState() { return ownDialState; }
void setDialState(DialState state) { ownDialState = state; }
bool isConnected() {
  if (application && application->m_isWatching) return application->m_connected;
  CCxnStatus status;
  status.Refresh();
  return status.IsConnected();
}

void useLibraries() {
  static const bool started = InitUtilsDLL() && InitProfileDLL() && InitPhoneDLL();
  static_cast<void>(started);
}

LONG broadcastNotice(DWORD flags, WPARAM notice, LPARAM value) {
  if (messageConnectionManager == 0) return 1;  // nobody was ever told of this program
  const CTime now = CTime::GetCurrentTime();
  Trace("Broadcast:", "(%d:%02d:%02d) Msg %d WPARAM = 0x%x LPARAM = %d", now.GetHour(),
        now.GetMinute(), now.GetSecond(), messageConnectionManager, notice, value);
  return BroadcastSystemMessage(flags, nullptr, messageConnectionManager, notice, value);
}

bool postToFrame(UINT message, WPARAM wParam, LPARAM lParam) {
  const DWORD frame = frameNumber;
  return frame != 0 && PostMessage(HWND(frame), message, wParam, lParam);
}

void postDialFinished() {
  if (!postToFrame(messageDialFinished, 0, 0)) {
    PostThreadMessage(mainThread, messageDialFinished, 0, 0);
  }
}

BEGIN_MESSAGE_MAP(CDialHubApp, CWinApp)
ON_THREAD_MESSAGE(messageDialFinished, &CDialHubApp::OnDialFinished)
END_MESSAGE_MAP()

CDialHubApp::CDialHubApp() { application = this; }
CDialHubApp::~CDialHubApp() { application = nullptr; }
CDialHubApp& CDialHubApp::instance() { return *application; }

// --- Start ---

BOOL CDialHubApp::InitInstance() {
  mainThread = GetCurrentThreadId();
  m_comStarted = SUCCEEDED(CoInitialize(nullptr));
  if (!m_comStarted) return FALSE;
  _Module.Init(classes, m_hInstance);
  const CString commandLine = m_lpCmdLine;
  if (hasSwitch(commandLine, "UnregServer")) return RegisterProgram(false);
  if (hasSwitch(commandLine, "RegServer")) return RegisterProgram(true);
  if (hasSwitch(commandLine, "Status")) {
    tellStatus();
    return FALSE;
  }
  if (hasSwitch(commandLine, "WaitForHangUp")) {
    constexpr DWORD interval = 1000;
    while (isAnyDialed()) SleepAndDispatch(paced(interval));
    return FALSE;
  }
  if (!ServeClasses() || IsUpdateInProgress()) return FALSE;

  CCommandLineInfo arguments;
  ParseCommandLine(arguments);
  if (arguments.m_bRunEmbedded || arguments.m_bRunAutomated) {
    _Module.QuitWhenUnused(mainThread);
    constexpr UINT longestWait = 5000;
    SetTimer(HWND(), 0, pacedTimer(longestWait), endWithoutClients);
    return TRUE;
  }
  return StartManager();
}

bool CDialHubApp::RegisterProgram(bool add) {
  HRESULT result = _Module.UpdateRegistryFromResource(IDR_APPLICATION_ID, add);
  const HRESULT classesResult = add ? _Module.RegisterServer() : _Module.UnregisterServer();
  if (SUCCEEDED(result)) result = classesResult;
  const bool releasesLease = add && !WindowsNT() && GetWindowsVersion() >= 5;
  if (releasesLease &&
      !basekit::writeValue(HKEY_LOCAL_MACHINE, "System\\CurrentControlSet\\Services\\VxD\\DHCP",
                           "ReleaseLeaseOnShutdown", DWORD(1))) {
    result = E_FAIL;
  }
  m_exitCode = SUCCEEDED(result) ? 0 : -1;
  return false;
}

bool CDialHubApp::ServeClasses() {
  return SUCCEEDED(_Module.RegisterClassObjects(CLSCTX_LOCAL_SERVER,
                                                REGCLS_MULTIPLEUSE | REGCLS_SUSPENDED)) &&
         SUCCEEDED(CoResumeClassObjects());
}

bool CDialHubApp::StartManager() {
  m_instanceMutex = CreateMutex(nullptr, FALSE, instanceMutexName);
  if (GetLastError() == ERROR_ALREADY_EXISTS) {
    EnumWindows(showStatus, 0);
    return false;
  }
  char program[MAX_PATH] = "";
  GetModuleFileName(nullptr, program, sizeof program);
  SetAutoRun("dialhub.exe", program, nullptr);
  if (settings::number("", "ResetAutoDial")) {  // a registration was cut off
    SetAutoDial(TRUE);
    settings::write("", "ResetAutoDial", DWORD(0));
  }
  Trace("", "About to load RAS...");
  useLibraries();
  messageConnectionManager = RegisterWindowMessage("QuorvantaConnectionManager");
  messageExitNow = RegisterWindowMessage("OHExitNow");
  messageNotifyAll = RegisterWindowMessage("CxnMgrNotifyAll");
  if (!messageConnectionManager || !messageExitNow) return fail("Failed to register messages.");

  auto* const frame = new CMainFrame;  // frees itself with its window
  m_pMainWnd = frame;
  if (!frame->LoadFrame(IDR_MAINFRAME, WS_OVERLAPPEDWINDOW)) {
    m_pMainWnd = nullptr;
    return false;
  }
  frameNumber = frame->m_hWnd.number();
  return true;
}

int CDialHubApp::ExitInstance() {
  EndDialer();
  if (m_pMainWnd && m_pMainWnd->m_hWnd) m_pMainWnd->DestroyWindow();
  frameNumber = 0;
  if (m_comStarted) {
    _Module.Term();
    CoUninitialize();
  }
  if (m_instanceMutex) CloseHandle(m_instanceMutex);
  const int result = CWinApp::ExitInstance();
  return m_exitCode != 0 ? m_exitCode : result;
}

// --- The dial ---

bool CDialHubApp::MakeDialer(const CLSID& progress, const char* source) {
  if (m_dialer && !FreeFinishedDialer()) {
    Trace(source, "Object is busy");
    return false;
  }
  m_dialer = std::make_unique<COHDialer>(progress);
  return true;
}

bool CDialHubApp::IsDialing() const { return m_dialer && m_dialer->HasThreads(); }

bool CDialHubApp::FreeFinishedDialer() {
  if (!m_dialer || m_dialer->HasThreads()) return false;
  FreeDialer();
  return true;
}

void CDialHubApp::FreeDialer() {
  m_dialer.reset();
  if (m_pMainWnd) static_cast<CMainFrame*>(m_pMainWnd)->DialerFreed();
}

// At the program's end. A client that never answers can't hold it for ever.
void CDialHubApp::EndDialer() {
  if (!m_dialer) return;
  m_dialer->Stop();
  const DWORD start = GetTickCount();
  while (IsDialing() && GetTickCount() - start < patienceAtEnd) SleepAndDispatch(10);
  if (IsDialing()) {
    static_cast<void>(m_dialer.release());  // its threads still use it
  } else {
    m_dialer.reset();
  }
}
