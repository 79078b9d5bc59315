/*
 * Keeps the hook procedures that threads set for themselves or for one another, and calls them for
 * the calling thread, newest first. All threads share one list under hooksLock; a call copies the
 * matching entry out and lets go of the lock before the procedure runs, so a procedure may itself
 * set or remove hooks. While it runs, a thread-local copy of its entry tells CallNextHookEx where
 * to go on. An older hook thus runs only when the newer one passes the call along.
 */
#include "platform/messages/hooks.h"

#include "platform/kernel/processes/threads.h"
#include "platform/messages/window.h"

namespace platform {
namespace {

struct Hook {
  HHOOK handle;
  int kind = 0;
  DWORD thread = 0;
  HOOKPROC procedure = nullptr;
};

std::mutex hooksLock;
// The last one set is asked first. Threads send messages while static objects die.
std::vector<Hook>& hooks = *new std::vector<Hook>;
// Read without hooksLock, so a program without hooks skips the search for every message.
std::atomic<int> hookCount = 0;
DWORD lastHook = 0;
thread_local Hook runningHook;

// The newest hook of the kind for this thread that is older than `after`; null: the newest.
// Handles grow, so this holds too when `after` was removed while it ran.
Hook nextHook(int kind, HHOOK after) {
  const DWORD thread = GetCurrentThreadId();
  std::lock_guard guard(hooksLock);
  for (auto hook = hooks.rbegin(); hook != hooks.rend(); ++hook)
    if (hook->kind == kind && hook->thread == thread && (!after || hook->handle < after))
      return *hook;
  return {};
}

LRESULT callHook(const Hook& hook, int code, WPARAM wParam, LPARAM lParam) {
  if (!hook.procedure) return 0;
  // A procedure can send messages that run further hooks on this thread. Each level puts back the
  // entry it found, so the outer procedure can still pass its own call along.
  struct Restore {
    Hook before = runningHook;
    ~Restore() { runningHook = before; }
  } const restore;
  runningHook = hook;
  return hook.procedure(code, wParam, lParam);
}

}  // namespace

LRESULT callHooks(int kind, int code, WPARAM wParam, LPARAM lParam) {
  if (hookCount == 0) return 0;
  return callHook(nextHook(kind, {}), code, wParam, lParam);
}

bool inputRefused(const MSG& message, bool removed) {
  if (hookCount == 0) return false;
  const int code = removed ? HC_ACTION : HC_NOREMOVE;
  if (message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST) {
    const bool isKey = message.message != WM_CHAR && message.message != WM_SYSCHAR;
    return isKey && callHooks(WH_KEYBOARD, code, message.wParam, message.lParam) != 0;
  }
  // Messages outside the client area have numbers below WM_MOUSEFIRST and carry their hit-test
  // code in wParam.
  const bool nonClient = message.message < WM_MOUSEFIRST;
  MOUSEHOOKSTRUCT mouse{message.pt, message.hwnd,
                        nonClient ? static_cast<UINT>(message.wParam) : HTCLIENT, 0};
  return callHooks(WH_MOUSE, code, message.message, reinterpret_cast<LPARAM>(&mouse)) != 0;
}

}  // namespace platform

using namespace platform;

HHOOK SetWindowsHookEx(int kind, HOOKPROC procedure, HINSTANCE, DWORD thread) {
  if (!procedure || thread == 0) {  // hooks for all threads would need code in other programs
    SetLastError(ERROR_INVALID_PARAMETER);
    return {};
  }
  std::lock_guard guard(hooksLock);
  const HHOOK handle(++lastHook);
  hooks.push_back({handle, kind, thread, procedure});
  ++hookCount;
  return handle;
}

BOOL UnhookWindowsHookEx(HHOOK handle) {
  std::lock_guard guard(hooksLock);
  if (std::erase_if(hooks, [handle](const Hook& hook) { return hook.handle == handle; }) == 0) {
    SetLastError(ERROR_INVALID_HANDLE);
    return FALSE;
  }
  --hookCount;
  return TRUE;
}

// The handle is ignored; the running entry decides. With hooks 3, 5 and 8 of one kind and thread,
// 8 runs first, its call reaches 5, then 3, and after that the answer is 0.
LRESULT CallNextHookEx(HHOOK, int code, WPARAM wParam, LPARAM lParam) {
  if (!runningHook.procedure) return 0;
  return callHook(nextHook(runningHook.kind, runningHook.handle), code, wParam, lParam);
}

BOOL CallMsgFilter(MSG* message, int code) {
  const auto data = reinterpret_cast<LPARAM>(message);
  return callHooks(WH_SYSMSGFILTER, code, 0, data) != 0 ||
         callHooks(WH_MSGFILTER, code, 0, data) != 0;
}
