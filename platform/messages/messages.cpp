// The thread's own side of its queue, and posting into others.
#include "platform/messages/messages.h"

#include "platform/kernel/processes/pace.h"
#include "platform/kernel/system.h"
#include "platform/messages/programs.h"
#include "platform/messages/queue.h"
#include "platform/messages/send.h"
#include "platform/messages/table.h"

namespace platform {

void queueInput(const InputEvent& event) {
  if (const WindowPointer window = findWindow(event.topLevel)) window->queue->addInput(event);
}

void paintWanted(HWND handle) {
  if (const WindowPointer window = findWindow(handle)) window->queue->paintWanted();
}

// The queues are woken after the clock has moved, so that threads already waiting look at their
// timers again.
void advanceTimers(DWORD milliseconds) {
  TimerList::advance(std::chrono::milliseconds(milliseconds));
  for (const auto& queue : ThreadQueue::all()) queue->wake();
}

}  // namespace platform

using namespace platform;

namespace {

// Null and HWND(-1) are filters without a window of their own and pass unchecked. Any other handle
// has to be found, or the last error is set.
bool isFilterWindow(HWND window) {
  if (!window || window == HWND(-1) || findWindow(window)) return true;
  SetLastError(ERROR_INVALID_WINDOW_HANDLE);
  return false;
}

// The hook gets the caller's own message, not a copy, so what it changes there is what the caller
// goes on with.
void showToHooks(MSG& message, UINT remove) {
  callHooks(WH_GETMESSAGE, HC_ACTION, remove, reinterpret_cast<LPARAM>(&message));
}

}  // namespace

BOOL GetMessage(MSG* message, HWND window, UINT first, UINT last) {
  const auto& queue = ThreadQueue::current();
  const MessageFilter filter{window, first, last};
  for (;;) {
    // Checked again on each round, because the window can be destroyed while the thread waits;
    // without this the loop could wait for a window that no longer gets messages.
    if (!isFilterWindow(window)) return -1;
    // Taken before the queue is searched. A message that comes in between the search and the wait
    // then makes the count differ from `seen`, and is not slept through.
    const std::uint64_t seen = queue->arrivals();
    if (queue->next(*message, filter, true)) break;
    queue->waitForMore(seen);
  }
  showToHooks(*message, PM_REMOVE);
  return message->message != WM_QUIT;
}

// FALSE stands both for no message and for a filter window that isn't there; only the latter sets
// the last error here. Without PM_REMOVE the hook is told so through `remove`.
BOOL PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove) {
  const MessageFilter filter{window, first, last};
  if (!isFilterWindow(window) ||
      !ThreadQueue::current()->next(*message, filter, (remove & PM_REMOVE) != 0))
    return FALSE;
  showToHooks(*message, remove);
  return TRUE;
}

LRESULT DispatchMessage(const MSG* message) {
  if (!message) return 0;
  if (message->message == WM_TIMER && message->lParam) {
    // Only a procedure that SetTimer was given is called, whoever posted the message.
    const auto procedure = reinterpret_cast<TIMERPROC>(message->lParam);
    // A timer may be killed while its message is still on the way; the message is then dropped and
    // the answer is 0. The procedure gets the time of the call, not that of the message.
    if (ThreadQueue::current()->hasTimer(procedure))
      procedure(message->hwnd, WM_TIMER, message->wParam, GetTickCount());
    return 0;
  }
  const WindowPointer window = findWindow(message->hwnd);
  if (!window) return 0;
  return callWindow(window, {message->hwnd, message->message, message->wParam, message->lParam})
      .value;
}

BOOL TranslateMessage(const MSG* message) {
  const bool isKey = message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST;
  return isKey && windowSystem() && windowSystem()->translateKey(*message);
}

BOOL WaitMessage() {
  ThreadQueue::current()->wait({}, false, INFINITE, QS_ALLINPUT);
  return TRUE;
}

// Null posts to the calling thread and HWND_BROADCAST to each listed window. A broadcast answers
// TRUE even when single posts fail, though those may leave a last error. Handles not found here
// are handed to postToProgram.
BOOL PostMessage(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
  if (!handle)
    return PostThreadMessage(ThreadQueue::current()->threadId(), message, wParam, lParam);
  if (handle == HWND_BROADCAST) {
    for (const ListedWindow& each : listWindows())
      PostMessage(each.handle, message, wParam, lParam);
    return TRUE;
  }
  const WindowPointer window = findWindow(handle);
  if (!window) return postToProgram(handle, message, wParam, lParam);
  if (window->queue->post({handle, message, wParam, lParam, 0, {}})) return TRUE;
  SetLastError(ERROR_TOO_MANY_POSTS);
  return FALSE;
}

BOOL PostThreadMessage(DWORD thread, UINT message, WPARAM wParam, LPARAM lParam) {
  const auto queue = ThreadQueue::find(thread);
  if (!queue) return postToForeignThread(thread, message, wParam, lParam);
  if (queue->post({{}, message, wParam, lParam, 0, {}})) return TRUE;
  SetLastError(ERROR_TOO_MANY_POSTS);
  return FALSE;
}

void PostQuitMessage(int exitCode) { ThreadQueue::current()->quit(exitCode); }

DWORD GetMessagePos() {
  // Each coordinate keeps its low 16 bits, x below y, so callers must read them as signed: x = -5
  // and y = 10 give 0x000AFFFB.
  const POINT position = ThreadQueue::current()->messagePosition;
  return static_cast<DWORD>(MAKELONG(position.x, position.y));
}

DWORD GetQueueStatus(UINT flags) {
  const auto& queue = ThreadQueue::current();
  const DWORD now = queue->status();
  // The low word of the answer tells what is new, the high word what is there. Masking with `now`
  // drops kinds that were new but have already left the queue.
  const DWORD added = queue->takeNewStatus() & now;
  return static_cast<DWORD>(
      MAKELONG(static_cast<int>(added & flags), static_cast<int>(now & flags)));
}

DWORD MsgWaitForMultipleObjectsEx(DWORD count, const HANDLE* handles, DWORD milliseconds,
                                  DWORD wake, DWORD flags) {
  // Holding the objects themselves keeps them alive for the wait, even if another thread closes a
  // handle meanwhile. One bad handle fails the call before any waiting.
  std::vector<std::shared_ptr<Waitable>> objects;
  for (DWORD index = 0; index < count; ++index) {
    objects.push_back(findObject<Waitable>(handles[index]));
    if (!objects.back()) {
      SetLastError(ERROR_INVALID_HANDLE);
      return WAIT_FAILED;
    }
  }
  return ThreadQueue::current()->wait(std::move(objects), (flags & MWMO_WAITALL) != 0,
                                      hostTimeOf(milliseconds), wake);
}

DWORD MsgWaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL waitAll,
                                DWORD milliseconds, DWORD wake) {
  return MsgWaitForMultipleObjectsEx(count, handles, milliseconds, wake,
                                     waitAll ? MWMO_WAITALL : 0);
}

BOOL IsHungAppWindow(HWND handle) {
  const WindowPointer window = findWindow(handle);
  return window ? window->queue->isHung() : isForeignHung(handle);
}

namespace {

// A window's timer belongs to the queue of the window's thread, whichever thread asks. Setting and
// killing both go through here, so they meet in the same queue.
std::shared_ptr<ThreadQueue> timerQueue(HWND handle) {
  if (!handle) return ThreadQueue::current();
  const WindowPointer window = needWindow(handle);
  return window ? window->queue : nullptr;
}

}  // namespace

UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC procedure) {
  const auto queue = timerQueue(window);
  if (!queue) return 0;
  const UINT_PTR given = queue->setTimer(window, id, milliseconds, procedure);
  // Only with a window is 0 raised to 1; without one it is handed on as it is.
  return window ? std::max<UINT_PTR>(given, 1) : given;  // 0 would mean failure
}

BOOL KillTimer(HWND window, UINT_PTR id) {
  const auto queue = timerQueue(window);
  return queue && queue->killTimer(window, id);
}
