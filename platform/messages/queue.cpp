#include "platform/messages/queue.h"

#include <utility>

#include "platform/kernel/processes/pace.h"
#include "platform/kernel/processes/threads.h"
#include "platform/kernel/system.h"
#include "platform/messages/hooks.h"
#include "platform/messages/programs.h"
#include "platform/messages/table.h"

namespace platform {
namespace {

constexpr std::size_t mostPosted = 1'000'000;  // a thread that never looks must not fill memory

struct QueueTable {
  std::mutex lock;
  std::unordered_map<DWORD, std::shared_ptr<ThreadQueue>> queues;

  // Threads may still end while static objects die.
  static QueueTable& instance() {
    static QueueTable& table = *new QueueTable;
    return table;
  }
};

// A plain pointer, freed by closeOwnQueue: the hook at a thread's end comes when its objects
// with destructors are gone.
thread_local const std::shared_ptr<ThreadQueue>* own = nullptr;

void closeQueueOf(DWORD thread) {
  const auto queue = ThreadQueue::find(thread);
  if (!queue) return;
  destroyWindowsOfThread(*queue);
  queue->close();
  {
    QueueTable& table = QueueTable::instance();
    std::lock_guard guard(table.lock);
    table.queues.erase(thread);
  }
  publishThread(thread, false);
}

void closeOwnQueue() {
  if (!own) return;
  closeQueueOf((*own)->threadId());
  delete std::exchange(own, nullptr);
}

std::int64_t seconds() {
  return std::chrono::duration_cast<std::chrono::seconds>(TimerList::now().time_since_epoch())
      .count();
}

DWORD inputKind(UINT message) {
  if (message >= WM_KEYFIRST && message <= WM_KEYLAST) return QS_KEY;
  return message == WM_MOUSEMOVE || message == WM_NCMOUSEMOVE ? QS_MOUSEMOVE : QS_MOUSEBUTTON;
}

// What a raw event can become, so that a search for one message leaves the others untouched.
bool mayBecome(UINT message, const MessageFilter& filter) {
  if (message >= WM_KEYFIRST && message <= WM_KEYLAST)
    return filter.wantsAny(WM_KEYFIRST, WM_KEYLAST);
  constexpr UINT toNonClient = WM_MOUSEMOVE - WM_NCMOUSEMOVE;
  const UINT doubleClick =
      message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN || message == WM_MBUTTONDOWN
          ? message + 2
          : message;
  return filter.wantsNumber(message) || filter.wantsNumber(doubleClick) ||
         filter.wantsNumber(message - toNonClient) || filter.wantsNumber(doubleClick - toNonClient);
}

}  // namespace

bool MessageFilter::wantsWindow(HWND target) const {
  if (!window) return true;
  if (window == HWND(-1)) return !target;
  return target == window || IsChild(window, target);
}

ThreadQueue::ThreadQueue() : threadId_(GetCurrentThreadId()), lastAsked_(seconds()) {}

const std::shared_ptr<ThreadQueue>& ThreadQueue::current() {
  if (!own) {
    static std::once_flag once;
    std::call_once(once, [] { addThreadHooks({{}, closeOwnQueue, closeQueueOf}); });
    own = new std::shared_ptr<ThreadQueue>(new ThreadQueue);
    const DWORD thread = (*own)->threadId();
    {
      QueueTable& table = QueueTable::instance();
      std::lock_guard guard(table.lock);
      table.queues[thread] = *own;
    }
    publishThread(thread, true);
  }
  return *own;
}

std::shared_ptr<ThreadQueue> ThreadQueue::find(DWORD threadId) {
  QueueTable& table = QueueTable::instance();
  std::lock_guard guard(table.lock);
  const auto found = table.queues.find(threadId);
  return found == table.queues.end() ? nullptr : found->second;
}

std::vector<std::shared_ptr<ThreadQueue>> ThreadQueue::all() {
  QueueTable& table = QueueTable::instance();
  std::lock_guard guard(table.lock);
  std::vector<std::shared_ptr<ThreadQueue>> queues;
  for (const auto& [id, queue] : table.queues) queues.push_back(queue);
  return queues;
}

bool ThreadQueue::isCurrent() const { return own && own->get() == this; }

bool ThreadQueue::isHung() const { return !waiting_ && seconds() - lastAsked_ >= 5; }

// With the lock held; changed() follows once it is released.
void ThreadQueue::arrived(DWORD kind) {
  new_ |= kind;
  ++arrivals_;
}

bool ThreadQueue::post(MSG message) {
  message.time = GetTickCount();
  {
    std::lock_guard guard(lock_);
    if (closed_ || posted_.size() >= mostPosted) return false;
    posted_.push_back({message, own ? (*own)->deed : 0});
    arrived(QS_POSTMESSAGE | QS_ALLPOSTMESSAGE);
  }
  changed();
  return true;
}

bool ThreadQueue::run(std::function<void()> call) {
  {
    std::lock_guard guard(lock_);
    if (closed_) return false;
    sent_.push_back(std::move(call));
    arrived(QS_SENDMESSAGE);
  }
  changed();
  return true;
}

void ThreadQueue::addInput(const InputEvent& event) {
  {
    std::lock_guard guard(lock_);
    if (closed_) return;
    // Only the last of several movements counts.
    if (event.message == WM_MOUSEMOVE && !input_.empty() && !input_.back().message &&
        input_.back().event.message == WM_MOUSEMOVE &&
        input_.back().event.topLevel == event.topLevel &&
        input_.back().event.keyState == event.keyState)
      input_.back().event = event;
    else
      input_.push_back({event, {}});
    arrived(inputKind(event.message));
  }
  changed();
}

void ThreadQueue::addTranslatedInput(const MSG& message) {
  {
    std::lock_guard guard(lock_);
    if (closed_) return;
    input_.push_back({{}, message});
    arrived(inputKind(message.message));
  }
  changed();
}

void ThreadQueue::returnInput(const InputEvent& event) {
  {
    std::lock_guard guard(lock_);
    if (closed_) return;
    input_.push_front({event, {}});
    arrived(inputKind(event.message));
  }
  changed();
}

std::vector<InputEvent> ThreadQueue::takeLetters() {
  std::vector<InputEvent> letters;
  std::lock_guard guard(lock_);
  for (auto each = input_.begin(); each != input_.end();) {
    const UINT message = each->event.message;
    if (each->event.kind == InputEvent::Kind::character) {
      letters.push_back(each->event);
      each = input_.erase(each);
    } else if (message == WM_KEYUP || message == WM_MOUSEMOVE) {
      ++each;
    } else {
      break;
    }
  }
  return letters;
}

void ThreadQueue::paintWanted() {
  {
    std::lock_guard guard(lock_);
    if (paint_) return;
    paint_ = true;
    arrived(QS_PAINT);
  }
  changed();
}

void ThreadQueue::wake() {
  {
    std::lock_guard guard(lock_);
    woken_ = true;
  }
  changed();
}

UINT_PTR ThreadQueue::setTimer(HWND window, UINT_PTR id, DWORD milliseconds, TIMERPROC procedure) {
  const std::chrono::milliseconds period(
      hostTimeOf(std::clamp(milliseconds, USER_TIMER_MINIMUM, USER_TIMER_MAXIMUM)));
  {
    std::lock_guard guard(lock_);
    if (closed_) return 0;
    id = timers_.set(window, id, period, procedure);
    woken_ = woken_ || !isCurrent();
  }
  if (!isCurrent()) changed();
  return id;
}

bool ThreadQueue::killTimer(HWND window, UINT_PTR id) {
  std::lock_guard guard(lock_);
  return timers_.kill(window, id);
}

bool ThreadQueue::hasTimer(TIMERPROC procedure) {
  std::lock_guard guard(lock_);
  return timers_.contains(procedure);
}

void ThreadQueue::quit(int exitCode) {
  std::lock_guard guard(lock_);
  quit_ = exitCode;
  arrived(QS_POSTMESSAGE | QS_ALLPOSTMESSAGE);
}

void ThreadQueue::serveSent() {
  lastAsked_ = seconds();
  for (;;) {
    std::function<void()> call;
    {
      std::lock_guard guard(lock_);
      if (sent_.empty()) return;
      call = std::move(sent_.front());
      sent_.pop_front();
    }
    const DWORD before = std::exchange(deed, 0);
    call();
    deed = before;
  }
}

bool ThreadQueue::next(MSG& message, const MessageFilter& filter, bool remove) {
  deed = 0;
  serveSent();
  const bool found = nextPosted(message, filter, remove) || nextQuit(message, filter, remove) ||
                     nextInput(message, filter, remove) || nextPaint(message, filter) ||
                     nextTimer(message, filter, remove);
  if (found) {
    messageTime = message.time;
    messagePosition = message.pt;
    if (remove) ++taken;
  }
  return found;
}

bool ThreadQueue::nextPosted(MSG& message, const MessageFilter& filter, bool remove) {
  // The lock of the windows comes before that of a queue.
  std::unique_lock windows(windowLock(), std::defer_lock);
  if (filter.window) windows.lock();
  std::lock_guard guard(lock_);
  const auto found = std::find_if(posted_.begin(), posted_.end(), [&](const Posted& posted) {
    return filter.wantsNumber(posted.message.message) && filter.wantsWindow(posted.message.hwnd);
  });
  if (found == posted_.end()) return false;
  message = found->message;
  if (!remove) return true;
  deed = found->deed;
  posted_.erase(found);
  return true;
}

// The end comes after everything that was posted. A search for other messages leaves it for the
// loop that can end.
bool ThreadQueue::nextQuit(MSG& message, const MessageFilter& filter, bool remove) {
  std::lock_guard guard(lock_);
  if (!quit_ || !posted_.empty() || !filter.wantsNumber(WM_QUIT)) return false;
  message = {{}, WM_QUIT, static_cast<WPARAM>(*quit_), 0, GetTickCount(), messagePosition};
  if (remove) quit_.reset();
  return true;
}

bool ThreadQueue::nextInput(MSG& message, const MessageFilter& filter, bool remove) {
  std::unique_lock guard(lock_);
  for (std::size_t index = 0; index < input_.size();) {
    if (!input_[index].message) {
      if (!mayBecome(input_[index].event.message, filter)) {
        ++index;
        continue;
      }
      // Translating may send messages, so the event is taken out and the lock released.
      const Input input = input_[index];
      input_.erase(input_.begin() + static_cast<std::ptrdiff_t>(index));
      guard.unlock();
      MSG translated{};
      translated.time = input.event.time;
      translated.pt = input.event.screen;
      WindowSystem* const system = windowSystem();
      const bool wanted = system && system->translateInput(input.event, translated);
      const WindowPointer target = wanted ? findWindow(translated.hwnd) : nullptr;
      if (target && target->queue.get() != this) target->queue->addTranslatedInput(translated);
      guard.lock();
      if (target ? target->queue.get() != this : !wanted) continue;
      index = std::min(index, input_.size());
      input_.insert(input_.begin() + static_cast<std::ptrdiff_t>(index), {input.event, translated});
    }
    const MSG found = *input_[index].message;
    guard.unlock();
    const bool matches = filter.wantsNumber(found.message) && filter.wantsWindow(found.hwnd);
    guard.lock();
    if (!matches || index >= input_.size()) {
      ++index;
      continue;
    }
    if (remove) input_.erase(input_.begin() + static_cast<std::ptrdiff_t>(index));
    guard.unlock();
    message = found;
    if (!inputRefused(message, remove)) {
      if (remove && inputKind(message.message) != QS_MOUSEMOVE)
        deed = std::max<DWORD>(message.time, 1);
      return true;
    }
    guard.lock();
    if (!remove && index < input_.size())
      input_.erase(input_.begin() + static_cast<std::ptrdiff_t>(index));
  }
  return false;
}

bool ThreadQueue::nextPaint(MSG& message, const MessageFilter& filter) {
  {
    std::lock_guard guard(lock_);
    if (!paint_ || !filter.wantsNumber(WM_PAINT)) return false;
    paint_ = false;
  }
  WindowSystem* const system = windowSystem();
  const HWND window = system ? system->nextToPaint(*this, filter.window) : HWND();
  if (window || filter.window) {  // others may wait
    std::lock_guard guard(lock_);
    paint_ = true;
  }
  if (!window || !filter.wantsWindow(window)) return false;
  message = {window, WM_PAINT, 0, 0, GetTickCount(), messagePosition};
  return true;
}

bool ThreadQueue::nextTimer(MSG& message, const MessageFilter& filter, bool remove) {
  if (!filter.wantsNumber(WM_TIMER)) return false;
  std::unique_lock windows(windowLock(), std::defer_lock);
  if (filter.window) windows.lock();
  std::lock_guard guard(lock_);
  const auto wanted = [&filter](HWND window) { return filter.wantsWindow(window); };
  const auto due = timers_.due(filter.window ? wanted : std::function<bool(HWND)>(), remove);
  if (!due) return false;
  message = {due->window,    WM_TIMER,       due->id, reinterpret_cast<LPARAM>(due->procedure),
             GetTickCount(), messagePosition};
  return true;
}

DWORD ThreadQueue::lockedStatus() const {
  DWORD status = 0;
  if (!sent_.empty()) status |= QS_SENDMESSAGE;
  if (!posted_.empty() || quit_) status |= QS_POSTMESSAGE | QS_ALLPOSTMESSAGE;
  for (const Input& input : input_)
    status |= inputKind(input.message ? input.message->message : input.event.message);
  if (paint_) status |= QS_PAINT;
  if (const auto next = timers_.next(); next && *next <= TimerList::now()) status |= QS_TIMER;
  return status;
}

DWORD ThreadQueue::status() {
  std::lock_guard guard(lock_);
  return lockedStatus();
}

DWORD ThreadQueue::takeNewStatus() {
  std::lock_guard guard(lock_);
  return std::exchange(new_, 0);
}

bool ThreadQueue::signalled() {
  std::lock_guard guard(lock_);
  return woken_ || (seen_ ? arrivals_ != *seen_ : (lockedStatus() & wanted_) != 0);
}

bool ThreadQueue::take(bool& abandoned) {
  abandoned = false;
  std::lock_guard guard(lock_);
  woken_ = false;
  return true;
}

DWORD ThreadQueue::untilTimer(DWORD milliseconds) {
  std::lock_guard guard(lock_);
  const auto next = timers_.next();
  if (!next) return milliseconds;
  const auto rest = std::chrono::ceil<std::chrono::milliseconds>(*next - TimerList::now()).count();
  return static_cast<DWORD>(std::clamp<std::int64_t>(rest, 0, milliseconds));
}

DWORD ThreadQueue::sleep(std::span<const std::shared_ptr<Waitable>> objects, bool all,
                         DWORD milliseconds) {
  waiting_ = true;
  const DWORD result = waitFor(objects, all, milliseconds);
  waiting_ = false;
  lastAsked_ = seconds();
  return result;
}

DWORD ThreadQueue::wait(std::vector<std::shared_ptr<Waitable>> objects, bool all,
                        DWORD milliseconds, DWORD wanted) {
  const auto began = std::chrono::steady_clock::now();
  objects.push_back(shared_from_this());
  for (;;) {
    {
      std::lock_guard guard(lock_);
      wanted_ = wanted;
      seen_.reset();
    }
    DWORD rest = milliseconds;
    if (milliseconds != INFINITE) {
      const auto passed = std::chrono::duration_cast<std::chrono::milliseconds>(
                              std::chrono::steady_clock::now() - began)
                              .count();
      rest = passed >= milliseconds ? 0 : milliseconds - static_cast<DWORD>(passed);
    }
    // A timer that is due signals the queue, so a wait that ends early only begins again.
    const DWORD limit = wanted & QS_TIMER ? untilTimer(rest) : rest;
    const DWORD result = sleep(objects, all, limit);
    if (result != WAIT_TIMEOUT || (limit == rest && rest != INFINITE)) return result;
  }
}

std::uint64_t ThreadQueue::arrivals() {
  std::lock_guard guard(lock_);
  return arrivals_;
}

void ThreadQueue::waitForMore(std::uint64_t seen) {
  {
    std::lock_guard guard(lock_);
    seen_ = seen;
  }
  // A due timer that the caller doesn't want must not keep the thread busy.
  const std::shared_ptr<Waitable> self = shared_from_this();
  sleep({&self, 1}, false, std::max(untilTimer(INFINITE), DWORD(1)));
}

void ThreadQueue::forget(HWND window) {
  {
    std::lock_guard guard(lock_);
    std::erase_if(posted_,
                  [window](const Posted& posted) { return posted.message.hwnd == window; });
    std::erase_if(input_, [window](const Input& input) {
      return input.message && input.message->hwnd == window;
    });
    timers_.killAll(window);
    woken_ = true;
  }
  changed();
}

void ThreadQueue::close() {
  std::deque<std::function<void()>> unanswered;  // their senders are told as they go
  std::lock_guard guard(lock_);
  closed_ = true;
  unanswered.swap(sent_);
  posted_.clear();
  input_.clear();
  timers_ = {};
}

}  // namespace platform
