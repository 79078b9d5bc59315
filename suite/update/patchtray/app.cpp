#include "suite/update/patchtray/app.h"

#include "platform/desktop/objects.h"
#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/connclient/connclient.h"
#include "suite/skinframe/skinframe.h"
#include "suite/update/patchcore/patchcore.h"
#include "suite/update/patchtray/main_frame.h"
#include "suite/update/patchtray/resource.h"
#include "suite/update/patchtray/waiting.h"

// As Windows starts it at log-on, where the connection manager comes by itself.
static constexpr char logOnArguments[] = "/NOCM";

static bool isStartedByWindows(const CString& commandLine) {
  const int mark = commandLine.FindOneOf("-/");
  return mark >= 0 && commandLine.Mid(mark + 1).Trim().CompareNoCase(logOnArguments + 1) == 0;
}

// After too many failures it rests until the user starts it himself.
bool CPatchTrayApp::IsWanted() {
  m_hMutex = CreateMutex(nullptr, FALSE, "Q50_patchtray_Mutex");
  if (GetLastError() == ERROR_ALREADY_EXISTS) {
    // The way to its window where the host has no notification area
    if (!isStartedByWindows(m_lpCmdLine))
      PostMessage(FindWindow(nullptr, CString(MAKEINTRESOURCE(IDR_MAINFRAME))), WM_COMMAND,
                  ID_SHOW_CHANNELS, 0);
    return false;
  }
  if (!HasAdminRights(TRUE)) return false;
  if (!CUpdate::HasTooManyAttempts()) return true;
  if (isStartedByWindows(m_lpCmdLine)) return false;
  CUpdate::ForgetAttempts();
  return true;
}

BOOL CPatchTrayApp::InitInstance() {
  const CString request = CString(m_lpCmdLine).Trim();
  char program[MAX_PATH] = "";
  GetModuleFileName(nullptr, program, sizeof program);
  if (request.CompareNoCase("/WaitForUpdate") == 0) {
    waitForUpdater();
    return FALSE;
  }
  if (request.CompareNoCase("/GoOn") == 0) {
    if (isUpdateUnfinished()) CreateOHProcess(program, logOnArguments);
    return FALSE;
  }
  AfxOleInit();
  if (!IsWanted()) return FALSE;
  if (!isStartedByWindows(m_lpCmdLine) && !Startdialhub(TRUE)) return FALSE;
  SetAutoRun("patchtray.exe", program, logOnArguments);
  InitUtilsDLL();
  InitGuiDLL();
  InitGuiData(GetCurrentTheme(), themeBesideProgram, TRUE);

  auto* const frame = new CMainFrame;  // frees itself with its window
  m_pMainWnd = frame;
  if (!frame->LoadFrame(IDR_MAINFRAME, WS_OVERLAPPEDWINDOW)) {
    m_pMainWnd = nullptr;
    return FALSE;
  }
  // Chosen from the menu. A running one shows its window, too.
  if (request.IsEmpty()) frame->PostMessage(WM_COMMAND, ID_SHOW_CHANNELS);
  return TRUE;
}

int CPatchTrayApp::ExitInstance() {
  // An installation that still runs goes on at the next start. An orderly end would take away what
  // it uses.
  if (CUpdateMng::IsWorking()) TerminateProcess(GetCurrentProcess(), 0);
  if (const HANDLE mutex = std::exchange(m_hMutex, HANDLE())) CloseHandle(mutex);
  AfxOleTerm();
  return CWinApp::ExitInstance();
}
