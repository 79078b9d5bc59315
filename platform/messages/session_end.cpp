// ExitWindowsEx: the windows of all other programs are asked, one after another. If nobody refuses
// they are told, and their threads get WM_QUIT. The caller ends by itself.
#include "platform/messages/session_end.h"

#include <set>

#include "platform/kernel/processes/processes.h"
#include "platform/messages/programs.h"
#include "platform/messages/send.h"

namespace platform {
namespace {

constexpr SendLimits whileItLives{INFINITE, true, false};

void tellWindows(const std::vector<HWND>& windows, bool ending, LPARAM reason) {
  for (const HWND window : windows)
    sendMessage({window, WM_ENDSESSION, ending, reason}, whileItLives);
}

// Without a refusal, all have been asked; after one the others go on.
bool askWindows(const std::vector<HWND>& windows, LPARAM reason, bool mayRefuse) {
  for (auto window = windows.begin(); window != windows.end(); ++window) {
    const MessageResult answer =
        sendMessage({*window, WM_QUERYENDSESSION, 0, reason}, whileItLives);
    const bool refused = answer.end == MessageResult::End::answered && answer.value == 0;
    if (!refused || !mayRefuse) continue;
    tellWindows({windows.begin(), window + 1}, false, reason);
    return false;
  }
  return true;
}

void endWindows(const std::vector<HWND>& windows, LPARAM reason) {
  std::set<DWORD> threads;
  for (const HWND window : windows) threads.insert(GetWindowThreadProcessId(window, nullptr));
  tellWindows(windows, true, reason);
  for (const DWORD thread : threads)
    if (thread) PostThreadMessage(thread, WM_QUIT, 0, 0);
}

bool endOtherPrograms(UINT flags) {
  const bool computerToo = flags & (EWX_SHUTDOWN | EWX_REBOOT | EWX_POWEROFF);
  const LPARAM reason = computerToo ? 0 : ENDSESSION_LOGOFF;
  std::vector<HWND> windows;
  for (const ListedWindow& window : listWindows()) {
    if (!findWindow(window.handle)) windows.push_back(window.handle);
  }
  if (!askWindows(windows, reason, !(flags & EWX_FORCE))) return false;
  endWindows(windows, reason);
  return true;
}

std::vector<HWND> ownWindows() {
  std::vector<HWND> windows;
  for (const WindowPointer& window : topLevelWindows()) windows.push_back(window->handle);
  return windows;
}

const bool installed = [] {
  setSessionEnd(endOtherPrograms);
  return true;
}();

}  // namespace

bool askOwnWindows() { return askWindows(ownWindows(), ENDSESSION_LOGOFF, true); }
void endOwnProgram() { endWindows(ownWindows(), ENDSESSION_LOGOFF); }

}  // namespace platform
