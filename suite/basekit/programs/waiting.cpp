#include "suite/basekit/programs/waiting.h"

#include "platform/desktop/objects.h"
#include "platform/kernel/system.h"
#include "platform/messages/messages.h"
#include "suite/basekit/programs/waiting_filter.h"

namespace {

thread_local BOOL (*filter)(MSG* message) = nullptr;

// A request to end the program that comes meanwhile is handed on to the loop behind the wait.
class QuitKeeper {
 public:
  QuitKeeper() = default;
  ~QuitKeeper() {
    if (m_seen) PostQuitMessage(m_exitCode);
  }
  QuitKeeper(const QuitKeeper&) = delete;
  QuitKeeper& operator=(const QuitKeeper&) = delete;

  void dispatchOne() {
    MSG message;
    if (!PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) return;
    if (message.message == WM_QUIT) {
      m_seen = true;
      m_exitCode = static_cast<int>(message.wParam);
      return;
    }
    if (filter && filter(&message)) return;
    TranslateMessage(&message);
    DispatchMessage(&message);
  }

 private:
  bool m_seen = false;
  int m_exitCode = 0;
};

}  // namespace

void setWaitingFilter(BOOL (*takes)(MSG* message)) { filter = takes; }

DWORD MsgWaitAndDispatch(DWORD count, HANDLE* handles, DWORD milliseconds) {
  const DWORD start = GetTickCount();
  DWORD remaining = milliseconds;
  QuitKeeper messages;
  for (;;) {
    const DWORD result = MsgWaitForMultipleObjects(count, handles, FALSE, remaining, QS_ALLINPUT);
    if (result != WAIT_OBJECT_0 + count) return result;
    messages.dispatchOne();
    if (milliseconds == INFINITE) continue;
    if (remaining == 0) return WAIT_TIMEOUT;
    const DWORD elapsed = GetTickCount() - start;
    remaining = elapsed < milliseconds ? milliseconds - elapsed : 0;
  }
}

DWORD MsgWaitAndDispatchSingle(HANDLE handle, DWORD milliseconds) {
  return MsgWaitAndDispatch(1, &handle, milliseconds);
}

void SleepAndDispatch(DWORD milliseconds) {
  const HANDLE never = CreateEvent(nullptr, TRUE, FALSE, nullptr);
  MsgWaitAndDispatchSingle(never, milliseconds);
  CloseHandle(never);
}
