#include "platform/kernel/errors.h"
#include "platform/kernel/processes/processes.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

constexpr const char* setting = "RestartRequest";

std::function<bool(UINT)>& sessionEnd() {
  static auto& endPrograms = *new std::function<bool(UINT)>;
  return endPrograms;
}

}  // namespace

void setSessionEnd(std::function<bool(UINT flags)> endPrograms) {
  sessionEnd() = std::move(endPrograms);
}

RestartRequest restartRequest() {
  const std::string flags = desktopSetting(setting);
  return {!flags.empty(), static_cast<UINT>(std::atoi(flags.c_str()))};
}

void clearRestartRequest() { setDesktopSetting(setting, ""); }

}  // namespace platform

BOOL ExitWindowsEx(UINT flags, DWORD) {
  using namespace platform;
  if (sessionEnd() && !sessionEnd()(flags)) {
    SetLastError(ERROR_CANCELLED);
    return FALSE;
  }
  setDesktopSetting(setting, std::to_string(flags));
  return TRUE;
}
