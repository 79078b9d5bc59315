/*
 * Keeps a requested restart and the number of unfinished starts in two desktop settings.
 * ExitWindowsEx writes the request once the other programs have agreed; beginSystemStart swaps it
 * for a higher count, and endSystemStart empties the count.
 */
#include "platform/kernel/errors.h"
#include "platform/kernel/processes/processes.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

constexpr const char* setting = "RestartRequest";
constexpr const char* startSetting = "StartsBegun";
constexpr int mostAttempts = 3;  // at one that fails each time

int startsBegun() { return std::atoi(desktopSetting(startSetting).c_str()); }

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
  // Flags of 0 are stored as "0" and still count as a request; only an empty setting means none.
  return {!flags.empty(), static_cast<UINT>(std::atoi(flags.c_str()))};
}

void clearRestartRequest() { setDesktopSetting(setting, ""); }

void beginSystemStart() {
  // Counted before the request goes, so that a break between the two steps leaves a trace.
  setDesktopSetting(startSetting, std::to_string(startsBegun() + 1));
  clearRestartRequest();
}

void endSystemStart() { setDesktopSetting(startSetting, ""); }

bool isSystemStartCutOff() {
  const int begun = startsBegun();
  // 1 or 2 unfinished starts ask for another attempt; at 3 it is given up.
  return begun > 0 && begun < mostAttempts;
}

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
