// Lies at the root of the installation medium and starts the setup program from there.
#include "platform/classlib/classlib.h"
#include "platform/kernel/kernel.h"

int WINAPI WinMain(HINSTANCE, HINSTANCE, LPSTR, int) {
  char path[MAX_PATH] = "";
  GetModuleFileName(nullptr, path, sizeof path);
  const CString program = path, medium = program.Left(program.ReverseFind('\\') + 1);
  const CString command = "\"" + medium + "ACCESS\\_Setup.exe\" /S" + medium;
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process{};
  if (!CreateProcess(nullptr, command, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup,
                     &process))
    return 1;
  CloseHandle(process.hThread);
  CloseHandle(process.hProcess);
  return 0;
}
