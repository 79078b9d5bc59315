#include "suite/connclient/start_manager.h"

#include "platform/kernel/kernel.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/interfaces/connection_manager.h"

namespace {

constexpr int mostWaits = 10;
constexpr DWORD waitTime = 1000;

bool startProgram() {
  CString program;
  if (!basekit::readValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir", program)) {
    return false;
  }
  QvaPathAppend(program, "dialhub.exe");
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process{};
  if (!CreateProcess(nullptr, '"' + program + '"', nullptr, nullptr, FALSE, 0, nullptr, nullptr,
                     &startup, &process)) {
    return false;
  }
  CloseHandle(process.hThread);
  CloseHandle(process.hProcess);
  return true;
}

void tellFailure(BOOL started) {
  char path[MAX_PATH] = "";
  GetModuleFileName(nullptr, path, sizeof path);
  CString name = path;
  PathCutPath(name);
  MessageBox(nullptr,
             started ? "Failed to start Connection Manager"
                     : "Timed out waiting for Connection Manager to start",
             name, MB_ICONERROR);
}

}  // namespace

bool IsManagerRunning() { return basekit::isHeld("Q50_ConnMngr_Mutex"); }

bool Startdialhub(BOOL startIfAbsent) {
  if (!IsManagerRunning()) {
    if (startIfAbsent && !startProgram()) {
      tellFailure(startIfAbsent);  // or the caller's program would end without a word
      return false;
    }
    int waits = 0;
    do {
      SleepAndDispatch(waitTime);
      if (++waits == mostWaits) {
        tellFailure(startIfAbsent);
        return false;
      }
    } while (!IsManagerRunning());
  }
  // Its classes answer once this object is there.
  CComPtr<IDummy> dummy;
  CoCreateInstance(CLSID_Dummy, CLSCTX_ALL, &dummy);
  return true;
}
