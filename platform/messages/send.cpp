#include "platform/messages/send.h"

#include <climits>
#include <utility>

#include "platform/kernel/processes/threads.h"
#include "platform/kernel/system.h"
#include "platform/messages/programs.h"
#include "platform/messages/queue.h"

namespace platform {
namespace {

// The messages that this thread's procedures handle now, innermost first.
struct RunningCall {
  const WindowPointer window;
  const SentMessage& message;
  bool byDefault = false;
  RunningCall* const outer;

  RunningCall(const WindowPointer& receiver, const SentMessage& handled);
  ~RunningCall();
};
thread_local RunningCall* running = nullptr;
RunningCall::RunningCall(const WindowPointer& receiver, const SentMessage& handled)
    : window(receiver), message(handled), outer(running) {
  running = this;
}
RunningCall::~RunningCall() { running = outer; }

// A message from another thread or program. Whatever becomes of it, its sender hears of it once.
class Delivery {
 public:
  Delivery(const SentMessage& message, std::function<void(const MessageResult&)> answered)
      : message_(message), answered_(std::move(answered)) {}
  ~Delivery() { answer({}); }
  Delivery(const Delivery&) = delete;
  Delivery& operator=(const Delivery&) = delete;

  void deliver();
  bool answer(const MessageResult& result) {
    if (!answered_) return false;
    std::exchange(answered_, {})(result);
    return true;
  }
  bool isAnswered() const { return !answered_; }
  const SentMessage& message() const { return message_; }

 private:
  const SentMessage message_;
  std::function<void(const MessageResult&)> answered_;
};

thread_local std::vector<Delivery*> delivered;

void Delivery::deliver() {
  const WindowPointer window = findWindow(message_.window);
  if (!window) {
    answer({});
    return;
  }
  struct Entry {
    explicit Entry(Delivery* delivery) { delivered.push_back(delivery); }
    ~Entry() { delivered.pop_back(); }
  } const entry(this);
  answer(callWindow(window, message_));
}

constexpr DWORD hungCheck = 250;  // milliseconds between looks at a receiver that takes its time

// What the waiting thread and whoever answers share.
struct Awaited {
  std::atomic<bool> done = false;
  MessageResult result;
};

MessageResult waitFor(const std::shared_ptr<Awaited>& awaited, const SentMessage& message,
                      const SendLimits& limits) {
  const auto done = [&awaited] { return awaited->done.load(); };
  if (!limits.stopIfHung && !limits.timeOnlyIfHung) {
    if (serveUntil(done, limits.milliseconds)) return awaited->result;
    return {MessageResult::End::timedOut, 0, false, {}};
  }
  const auto began = std::chrono::steady_clock::now();
  for (;;) {
    const auto passed = std::chrono::duration_cast<std::chrono::milliseconds>(
                            std::chrono::steady_clock::now() - began)
                            .count();
    const bool over = passed >= limits.milliseconds;
    const DWORD rest = over ? hungCheck : limits.milliseconds - static_cast<DWORD>(passed);
    if (serveUntil(done, std::min(rest, hungCheck))) return awaited->result;
    const bool hung = IsHungAppWindow(message.window);
    if (hung && limits.stopIfHung) return {MessageResult::End::hung, 0, false, {}};
    if (over && (hung || !limits.timeOnlyIfHung))
      return {MessageResult::End::timedOut, 0, false, {}};
  }
}

}  // namespace

// From a menu, a key or a button, not the news of a control.
static bool isCommand(const SentMessage& message) {
  return message.message == WM_CLOSE || message.message == WM_SYSCOMMAND ||
         (message.message == WM_COMMAND &&
          (!message.lParam || !HIWORD(static_cast<DWORD>(message.wParam))));
}

MessageResult callWindow(const WindowPointer& window, const SentMessage& message) {
  if (isCommand(message) && windowSystem() && windowSystem()->postponeCommand(message))
    return {MessageResult::End::answered, 0, false, {}};
  WNDPROC procedure = nullptr;
  {
    std::lock_guard guard(windowLock());
    if (!window->destroyed) procedure = window->procedure;
  }
  if (!procedure) return {};
  RunningCall call(window, message);
  MessageResult result{MessageResult::End::answered, 0, false, {}};
  result.value = procedure(message.window, message.message, message.wParam, message.lParam);
  result.byDefault = call.byDefault;
  return result;
}

const WindowPointer* handlingWindow(HWND window) {
  return running && running->window->handle == window ? &running->window : nullptr;
}

void markDefault(HWND window, UINT message) {
  if (running && running->message.window == window && running->message.message == message)
    running->byDefault = true;
}

bool isFromOtherProgram() {
  return !delivered.empty() && delivered.back()->message().fromOtherProgram;
}

void sendWithoutWaiting(const SentMessage& message,
                        std::function<void(const MessageResult&)> answered) {
  const WindowPointer window = findWindow(message.window);
  if (!window) {
    sendToProgram(message, std::move(answered));
    return;
  }
  const auto delivery = std::make_shared<Delivery>(message, std::move(answered));
  window->queue->run([delivery] { delivery->deliver(); });
}

MessageResult sendMessage(const SentMessage& message, const SendLimits& limits) {
  if (const WindowPointer window = findWindow(message.window); window && window->queue->isCurrent())
    return callWindow(window, message);
  if (!mayWaitForOthers()) return {MessageResult::End::forbidden, 0, false, {}};
  const auto awaited = std::make_shared<Awaited>();
  sendWithoutWaiting(message,
                     [awaited, queue = ThreadQueue::current()](const MessageResult& result) {
                       awaited->result = result;
                       awaited->done = true;
                       queue->wake();
                     });
  const MessageResult result = waitFor(awaited, message, limits);
  if (message.message == WM_GETTEXT && !result.text.empty() && message.wParam > 0)
    lstrcpyn(reinterpret_cast<LPSTR>(message.lParam), result.text.c_str(),
             static_cast<int>(std::min<WPARAM>(message.wParam, INT_MAX)));
  return result;
}

bool serveUntil(const std::function<bool()>& done, DWORD milliseconds) {
  const auto& queue = ThreadQueue::current();
  const auto began = std::chrono::steady_clock::now();
  for (;;) {
    queue->serveSent();
    if (done()) return true;
    DWORD rest = milliseconds;
    if (milliseconds != INFINITE) {
      const auto passed = std::chrono::duration_cast<std::chrono::milliseconds>(
                              std::chrono::steady_clock::now() - began)
                              .count();
      if (passed >= milliseconds) return false;
      rest = milliseconds - static_cast<DWORD>(passed);
    }
    queue->wait({}, false, rest, QS_SENDMESSAGE);
  }
}

bool postCall(DWORD threadId, std::function<void()> call) {
  const auto queue = ThreadQueue::find(threadId);
  return queue && queue->run(std::move(call));
}

void wakeThread(DWORD threadId) {
  if (const auto queue = ThreadQueue::find(threadId)) queue->wake();
}

bool runOnOwner(const WindowPointer& window, const std::function<void()>& job) {
  if (window->queue->isCurrent()) {
    job();
    return true;
  }
  if (!mayWaitForOthers()) return false;
  // Shared, so that a thread that ends without running it is noticed.
  struct Job {
    std::function<void()> run;
    std::shared_ptr<Awaited> awaited;
    std::shared_ptr<ThreadQueue> waiting;
    ~Job() {
      awaited->done = true;
      waiting->wake();
    }
  };
  const auto awaited = std::make_shared<Awaited>();
  {
    const std::shared_ptr<Job> shared(new Job{job, awaited, ThreadQueue::current()});
    window->queue->run([shared] {
      shared->run();
      shared->awaited->result.end = MessageResult::End::answered;
    });
  }
  serveUntil([&awaited] { return awaited->done.load(); });
  return awaited->result.end == MessageResult::End::answered;
}

}  // namespace platform

using namespace platform;

namespace {

DWORD errorOf(MessageResult::End end) {
  switch (end) {
    case MessageResult::End::answered:
      return ERROR_SUCCESS;
    case MessageResult::End::refused:
      return ERROR_ACCESS_DENIED;
    case MessageResult::End::timedOut:
    case MessageResult::End::hung:
      return ERROR_TIMEOUT;
    case MessageResult::End::forbidden:
      return ERROR_POSSIBLE_DEADLOCK;
    case MessageResult::End::gone:
      break;
  }
  return ERROR_INVALID_WINDOW_HANDLE;
}

bool succeeded(const MessageResult& result) {
  if (result.end == MessageResult::End::answered) return true;
  SetLastError(errorOf(result.end));
  return false;
}

}  // namespace

LRESULT SendMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  if (window == HWND_BROADCAST) return askAllWindows({window, message, wParam, lParam});
  const MessageResult result = sendMessage({window, message, wParam, lParam});
  succeeded(result);
  return result.value;
}

LRESULT SendMessageTimeout(HWND window, UINT message, WPARAM wParam, LPARAM lParam, UINT flags,
                           UINT milliseconds, DWORD_PTR* answer) {
  SendLimits limits;
  limits.milliseconds = milliseconds;
  limits.stopIfHung = (flags & SMTO_ABORTIFHUNG) != 0;
  limits.timeOnlyIfHung = (flags & SMTO_NOTIMEOUTIFNOTHUNG) != 0;
  const MessageResult result = sendMessage({window, message, wParam, lParam}, limits);
  if (answer) *answer = static_cast<DWORD_PTR>(result.value);
  return succeeded(result);
}

BOOL SendNotifyMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  return SendMessageCallback(window, message, wParam, lParam, nullptr, 0);
}

// The callback runs when the sending thread next asks for messages.
BOOL SendMessageCallback(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                         SENDASYNCPROC callback, ULONG_PTR data) {
  const SentMessage sent{window, message, wParam, lParam};
  if (const WindowPointer own = findWindow(window); own && own->queue->isCurrent()) {
    const MessageResult result = callWindow(own, sent);
    if (callback) callback(window, message, data, result.value);
    return TRUE;
  }
  if (!IsWindow(window)) {
    SetLastError(ERROR_INVALID_WINDOW_HANDLE);
    return FALSE;
  }
  sendWithoutWaiting(sent, [=, queue = ThreadQueue::current()](const MessageResult& result) {
    if (callback) queue->run([=, value = result.value] { callback(window, message, data, value); });
  });
  return TRUE;
}

BOOL ReplyMessage(LRESULT result) {
  return !delivered.empty() &&
         delivered.back()->answer({MessageResult::End::answered, result, false, {}});
}

BOOL InSendMessage() { return !delivered.empty(); }
