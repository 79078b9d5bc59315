/*
 * Delays a modal window while the person is writing and keeps the thread's messages running
 * meanwhile. The constructor waits, then holds back keys if he had been writing; the destructor
 * lets them go and posts the commands that postpones collected. Waits of one thread are chained
 * from the innermost outwards, so a command finds the wait that its window belongs to.
 */
#include "platform/windows/manager/dialogs/interruption.h"

#include <chrono>

#include "platform/messages/queue.h"
#include "platform/messages/send.h"
#include "platform/windows/manager/dialogs/dialog_class.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/input/held_keys.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/writing.h"
#include "platform/windows/manager/loops.h"

namespace platform {

namespace {

// The innermost wait of this thread; each links to the one around it.
thread_local Interruption* waiting = nullptr;
std::atomic<void (*)()> messagePump{nullptr};

void pumpMessage() {
  if (const auto pump = messagePump.load()) {
    pump();
    return;
  }
  MSG message;
  if (!takeMessage(message)) return;
  const HWND root = message.hwnd ? GetAncestor(message.hwnd, GA_ROOT) : HWND();
  // Dialogs keep their keyboard rules although their own loop is not the one running.
  if (dialogState(root) && IsDialogMessage(root, &message)) return;
  TranslateMessage(&message);
  DispatchMessage(&message);
}

bool hasInput(ThreadQueue& queue) {
  // A hung queue would never empty, so it does not hold up the window.
  return !queue.isHung() && (queue.status() & (QS_KEY | QS_MOUSEBUTTON));
}

}  // namespace

void setMessagePump(void (*pump)()) { messagePump = pump; }

Interruption::Interruption(HWND owner, const std::function<bool()>& isWanted)
    : owner_(ownerFor(owner)) {
  if (ThreadQueue::current()->deed) return;
  // Read before the wait, during which the answer may change.
  const bool hasWritten = hasWrittenLately();
  wait(isWanted);
  if (!hasWritten) return;
  holdsKeys_ = true;
  beginHoldingKeys();
}

Interruption::~Interruption() {
  // Keys are released first, then the commands follow in the order they came.
  if (holdsKeys_) endHoldingKeys();
  for (const MSG& command : commands_)
    PostMessage(command.hwnd, command.message, command.wParam, command.lParam);
}

// A click that has begun is finished first, and what he typed before is where it belongs.
bool Interruption::isBusy() const {
  const WindowPointer owner = findWindow(owner_);
  return isKeyDownNow(VK_LBUTTON) || isKeyDownNow(VK_RBUTTON) ||
         hasInput(*ThreadQueue::current()) || (owner && hasInput(*owner->queue));
}

void Interruption::wait(const std::function<bool()>& isWanted) {
  using Clock = std::chrono::steady_clock;
  constexpr DWORD step = 20;                               // milliseconds
  constexpr std::chrono::milliseconds longestClick{1000};  // the host may have kept its end
  outer_ = std::exchange(waiting, this);
  auto wrote = Clock::now();
  // Ends at a command, when the window is no longer wanted, or once he has stopped writing and
  // nothing is pending. Pending input counts for at most a second after the last writing.
  while (commands_.empty() && (!isWanted || isWanted())) {
    if (isWriting())
      wrote = Clock::now();
    else if (!isBusy() || Clock::now() - wrote > longestClick)
      break;
    MSG next;
    // The message is just looked at, so WM_QUIT stays in the queue for the loop outside.
    if (!PeekMessage(&next, nullptr, 0, 0, PM_NOREMOVE))
      MsgWaitForMultipleObjects(0, nullptr, FALSE, step, QS_ALLINPUT);
    else if (next.message != WM_QUIT)
      pumpMessage();
    else
      break;
  }
  waiting = outer_;
}

bool Interruption::postpones(const SentMessage& command) {
  // What moves a window goes with the mouse.
  constexpr WPARAM system = 0xFFF0;
  // The low four bits of a system command are not part of it: 0xF063 counts as 0xF060, SC_CLOSE.
  if (command.message == WM_SYSCOMMAND && (command.wParam & system) != SC_CLOSE) return false;
  const HWND root = GetAncestor(command.window, GA_ROOT);
  for (Interruption* each = waiting; each; each = each->outer_)
    if (each->owner_ && each->owner_ == root) {
      // The stored command also ends that wait, as its list is no longer empty.
      each->commands_.push_back(
          {command.window, command.message, command.wParam, command.lParam, 0, {}});
      return true;
    }
  return false;
}

}  // namespace platform
