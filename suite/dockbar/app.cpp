#include "suite/dockbar/app.h"

#include "platform/desktop/objects.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/dockbar/links/link_storage.h"
#include "suite/dockbar/resource.h"
#include "suite/installdata/installdata.h"
#include "suite/skinframe/skinframe.h"

namespace {

constexpr char mutexName[] = "Q50_Toolbar_Mutex";
constexpr char windowValue[] = "ToolbarOpenHwnd";  // of the running bar
constexpr int setupChecks = 3;
constexpr DWORD setupPause = 3000;

CDockBarApp* application = nullptr;

}  // namespace

CDockBarApp::CDockBarApp() { application = this; }
CDockBarApp::~CDockBarApp() { application = nullptr; }
CDockBarApp& CDockBarApp::instance() { return *application; }

// A setup that is at work gets some time to end. It may have removed the suite then.
bool CDockBarApp::IsReady() const {
  if (IsUpdateInProgress()) return false;
  const BOOL wasThere = isSuiteThere();
  CSetupData setup;
  for (int i = 0; i < setupChecks && setup.GetMajorStatus() != 0; ++i) Sleep(setupPause);
  return setup.GetMajorStatus() == 0 && isSuiteThere() == wasThere;
}

// Setup, the updater and the log-in ask for no way of showing it. Who signs on or writes then keeps
// the keyboard.
bool CDockBarApp::IsOpenedByPerson() const { return m_nCmdShow != SW_SHOWDEFAULT; }

// Otherwise the running bar comes to the front, if the person wants to see it.
bool CDockBarApp::IsFirst() {
  m_instanceMutex = CreateMutex(nullptr, FALSE, mutexName);
  if (GetLastError() != ERROR_ALREADY_EXISTS) return m_instanceMutex != nullptr;
  if (!IsOpenedByPerson()) return false;
  DWORD window = 0;
  basekit::readValue(HKEY_LOCAL_MACHINE, toolBarStatusKey, windowValue, window);
  SetForegroundWindow(HWND(window));
  // Not every host has a notification area from which it could be fetched back.
  PostMessage(HWND(window), WM_COMMAND, ID_RESTORE_FROM_TRAY, 0);
  return false;
}

BOOL CDockBarApp::InitInstance() {
  InitUtilsDLL();
  InitSetDataDLL();
  if (!IsReady()) return FALSE;
  InitGuiDLL();
  InitGuiData(GetCurrentTheme(), themeBesideProgram, TRUE);
  if (!IsFirst()) return FALSE;
  CoInitialize(nullptr);
  CString folder;
  GetModulePath(folder);
  m_status.Load();
  m_bar = std::make_unique<CABarWndRoot>(m_status, folder);
  if (!m_bar->Create()) return FALSE;
  m_pMainWnd = m_bar.get();
  ProcessUpdateFile(folder);
  m_bar->LoadTree(FALSE);
  m_bar->ShowAtStart(IsOpenedByPerson());
  basekit::noteValue(HKEY_LOCAL_MACHINE, toolBarStatusKey, windowValue,
                     DWORD(m_bar->m_hWnd.number()));
  return TRUE;
}

int CDockBarApp::ExitInstance() {
  if (m_bar) {
    if (m_bar->m_hWnd) m_bar->DestroyWindow();
    m_bar.reset();
    basekit::deleteValue(HKEY_LOCAL_MACHINE, toolBarStatusKey, windowValue);
    CoUninitialize();
  }
  ReleaseInstance();
  return CWinApp::ExitInstance();
}

void CDockBarApp::ReleaseInstance() {
  if (const HANDLE mutex = std::exchange(m_instanceMutex, HANDLE())) CloseHandle(mutex);
}
