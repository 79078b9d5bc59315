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

bool endWindows(const std::vector<HWND>& windows, LPARAM reason, bool mayRefuse) {
  std::vector<HWND> asked;
  bool agreed = true;
  for (const HWND window : windows) {
    asked.push_back(window);
    const MessageResult answer = sendMessage({window, WM_QUERYENDSESSION, 0, reason}, whileItLives);
    const bool refused = answer.end == MessageResult::End::answered && answer.value == 0;
    if (refused && mayRefuse) {
      agreed = false;
      break;
    }
  }
  std::set<DWORD> threads;
  for (const HWND window : asked) {
    threads.insert(GetWindowThreadProcessId(window, nullptr));
    sendMessage({window, WM_ENDSESSION, agreed, reason}, whileItLives);
  }
  if (!agreed) return false;
  for (const DWORD thread : threads)
    if (thread) PostThreadMessage(thread, WM_QUIT, 0, 0);
  return true;
}

bool endOtherPrograms(UINT flags) {
  const bool computerToo = flags & (EWX_SHUTDOWN | EWX_REBOOT | EWX_POWEROFF);
  std::vector<HWND> windows;
  for (const ListedWindow& window : listWindows()) {
    if (!findWindow(window.handle)) windows.push_back(window.handle);
  }
  return endWindows(windows, computerToo ? 0 : ENDSESSION_LOGOFF, !(flags & EWX_FORCE));
}

const bool installed = [] {
  setSessionEnd(endOtherPrograms);
  return true;
}();

}  // namespace

void endOwnProgram() {
  std::vector<HWND> windows;
  for (const WindowPointer& window : topLevelWindows()) windows.push_back(window->handle);
  endWindows(windows, ENDSESSION_LOGOFF, false);
}

}  // namespace platform
