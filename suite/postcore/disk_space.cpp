#include "suite/postcore/disk_space.h"

#include "platform/kernel/kernel.h"
#include "platform/windows/framework/framework.h"
#include "suite/postcore/resource.h"

namespace {

constexpr DWORD neededMegabytes = 10;

// On the drive of the running program.
BOOL IsLowOnDiskSpace() {
  char program[MAX_PATH] = "";
  GetModuleFileName(HINSTANCE{}, program, sizeof program);
  const CString root(program, 3);
  ULARGE_INTEGER free{}, total{};
  return GetDiskFreeSpaceEx(root, &free, &total, nullptr) &&
         free.QuadPart < ULONGLONG{neededMegabytes} << 20;
}

}  // namespace

BOOL WarnWhenLowOnDiskSpace() {
  if (!IsLowOnDiskSpace()) return FALSE;
  CString text;
  text.Format(CString(MAKEINTRESOURCE(IDS_LOW_DISK_SPACE)), neededMegabytes);
  AfxMessageBox(text, MB_ICONEXCLAMATION | MB_OK);
  return TRUE;
}
