// Runs once at the next logon and finishes what could not be done while files were in use.
//   bootfix C:\WINDOWS\bootfix.ini
// Another program that is named instead, or behind /R, is started when all went well.
#include "platform/kernel/kernel.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/folders.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/basekit/windows_system.h"
#include "suite/setup/bootfix/rename_list.h"
#include "suite/setup/bootfix/resource.h"
#include "suite/setup/bootfix/restart_dialog.h"

namespace {

constexpr char componentsKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Components";

struct Task {
  bool isGiven = false;
  CString program;  // to start afterwards
};

Task readTask(CString line) {
  Task task;
  line.Trim();
  task.isGiven = !line.IsEmpty();
  if (line[0] == '/' || line[0] == '-') {
    const char letter = line.Mid(1, 1).MakeUpper()[0];
    task.isGiven = letter == 'R' || letter == 'D';
    if (letter == 'R') task.program = line.Mid(2);
  } else if (line.Right(4).CompareNoCase(".ini") != 0) {
    task.program = line;
  }
  return task;
}

CString windowsFile(LPCSTR name) { return basekit::windowsFolder() + "\\" + name; }

// The component whose files were just being replaced when Windows was restarted.
void markUnfinishedInstallation() {
  constexpr int justNow = 5;  // seconds
  CRegistry components;
  if (!basekit::openKey(components, HKEY_LOCAL_MACHINE, componentsKey)) return;
  for (const CString& name : basekit::subkeysOf(components)) {
    const CString key = CString(componentsKey) + "\\" + name;
    CTime last;
    if (!basekit::readValue(HKEY_LOCAL_MACHINE, key, "LastTime", last) ||
        std::abs((CTime::GetCurrentTime() - last).GetTotalSeconds()) >= justNow)
      continue;
    basekit::noteValue(HKEY_LOCAL_MACHINE, key, "Installing", DWORD{1});
    return;
  }
}

bool workThrough(const CString& file) {
  constexpr DWORD untilProgramsHaveStarted = 5000;
  RenameList list(file);
  if (list.IsEmpty()) return true;
  Sleep(untilProgramsHaveStarted);
  try {
    return list.WorkThrough();
  } catch (CException* exception) {
    exception->Delete();
    return false;
  }
}

// It holds files that are to be replaced, and ends by itself when it can.
void waitForUpdateManager() {
  constexpr int longest = 30;  // seconds
  for (int i = 0; i < longest && basekit::isHeld("Q50_patchtray_Mutex"); ++i) Sleep(1000);
}

bool workThroughLists() {
  return workThrough(windowsFile("bootfix.ini")) && workThrough(windowsFile("wininit.ini"));
}

// Most files are free once the suite's programs have ended. For the others it starts again after
// the restart.
bool workWithoutSuite() {
  constexpr char name[] = "update";
  if (WindowsNT())
    basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::windowsRunOnceKey, name,
                       "bootfix.EXE " + windowsFile("bootfix.ini"));
  waitForUpdateManager();
  basekit::askProgramsToEnd();
  if (!workThroughLists()) return false;
  basekit::deleteValue(HKEY_LOCAL_MACHINE, basekit::windowsRunOnceKey, name);
  return true;
}

void askForRestart() {
  CString text;
  AfxFormatString1(text, IDS_NEEDS_RESTART, "Quorvanta 5.0");
  if (CRestartDlg(text, CRestartDlg::onlyNow).DoModal() == IDOK) QvaExitWindowsEx(EWX_REBOOT);
}

bool hasWindow(DWORD process) {
  return !EnumWindows(
      [](HWND window, LPARAM wanted) -> BOOL {
        DWORD owner = 0;
        GetWindowThreadProcessId(window, &owner);
        return owner != static_cast<DWORD>(wanted);
      },
      static_cast<LPARAM>(process));
}

// Returns when the program has a window, so that there is always something to see.
void start(const CString& command) {
  constexpr int checks = 100;
  constexpr DWORD pause = 100;
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process{};
  if (!CreateProcess(nullptr, command, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup,
                     &process))
    return;
  for (int check = 0; check < checks && !hasWindow(process.dwProcessId); ++check)
    if (MsgWaitAndDispatchSingle(process.hProcess, pause) != WAIT_TIMEOUT) break;
  CloseHandle(process.hThread);
  CloseHandle(process.hProcess);
}

class CBootFixApp : public CWinApp {
 public:
  BOOL InitInstance() override {
    // The suite may be gone: then nothing of it is made again.
    if (basekit::readNumber(basekit::versionKey, "Reboot"))
      basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "Reboot", DWORD{0});
    const Task task = readTask(m_lpCmdLine);
    if (!task.isGiven) {
      MessageBeep(MB_OK);
      ::MessageBox(nullptr, CString(MAKEINTRESOURCE(IDS_NOT_DIRECTLY)), "Error", MB_OK);
      return FALSE;
    }
    markUnfinishedInstallation();
    CDialog notice;
    if (!task.program.IsEmpty() && notice.Create(IDD_UPDATING)) {  // the one that asked has closed
      notice.ShowWindow(SW_SHOW);
      notice.UpdateWindow();
    }
    const bool isDone = workThroughLists() || workWithoutSuite();
    if (isDone && !task.program.IsEmpty()) start(task.program);
    notice.DestroyWindow();
    if (!isDone) askForRestart();
    return FALSE;
  }
};

CBootFixApp theApp;

}  // namespace
