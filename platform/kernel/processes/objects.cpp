#include "platform/kernel/processes/objects.h"

#include <linux/futex.h>
#include <sys/syscall.h>
#include <time.h>
#include <unistd.h>

#include "platform/kernel/errors.h"
#include "platform/kernel/processes/pace.h"
#include "platform/kernel/processes/processes.h"
#include "platform/kernel/processes/threads.h"

namespace platform {
namespace {

// Lives as long as the process: threads may close handles while static objects die.
struct HandleTable {
  std::mutex lock;
  std::unordered_map<DWORD, std::shared_ptr<KernelObject>> objects;
  DWORD next = 0x10;

  static HandleTable& instance() {
    static HandleTable& table = *new HandleTable;
    return table;
  }
};

// A process that is forked while another thread looks up a handle must not wait for that thread,
// which it doesn't have.
const int forkHandler = pthread_atfork([] { HandleTable::instance().lock.lock(); },
                                       [] { HandleTable::instance().lock.unlock(); },
                                       [] { HandleTable::instance().lock.unlock(); });

}  // namespace

HANDLE addObject(std::shared_ptr<KernelObject> object) {
  HandleTable& table = HandleTable::instance();
  std::lock_guard guard(table.lock);
  do {
    table.next = table.next >= 0x7FFFFFF0 ? 0x10 : table.next + 4;
  } while (table.objects.contains(table.next));
  table.objects.emplace(table.next, std::move(object));
  return HANDLE(table.next);
}

std::shared_ptr<KernelObject> findObject(HANDLE handle) {
  HandleTable& table = HandleTable::instance();
  std::lock_guard guard(table.lock);
  const auto found = table.objects.find(handle.number());
  return found == table.objects.end() ? nullptr : found->second;
}

bool removeObject(HANDLE handle) {
  std::shared_ptr<KernelObject> object;  // dies after the lock is free
  HandleTable& table = HandleTable::instance();
  std::lock_guard guard(table.lock);
  const auto found = table.objects.find(handle.number());
  if (found == table.objects.end()) return false;
  object = std::move(found->second);
  table.objects.erase(found);
  return true;
}

namespace {
void ring(std::atomic<std::uint32_t>* word) {
  syscall(SYS_futex, word, FUTEX_WAKE_PRIVATE, 1, nullptr, nullptr, 0);
}
}  // namespace

// One thread's wait: sleeps on its own word until one of its objects changes.
class Waiter {
 public:
  using Objects = std::span<const std::shared_ptr<Waitable>>;

  explicit Waiter(Objects objects) : objects_(objects) {
    for (const auto& object : objects_) {
      std::lock_guard guard(object->waitersLock_);
      object->waiters_.push_back(this);
    }
    for (const auto& object : objects_) object->waitBegins();
  }
  ~Waiter() {
    for (const auto& object : objects_) object->waitEnds();
    for (const auto& object : objects_) {
      std::lock_guard guard(object->waitersLock_);
      // The same object may stand in the list twice: each entry takes one away.
      object->waiters_.erase(std::find(object->waiters_.begin(), object->waiters_.end(), this));
    }
  }
  Waiter(const Waiter&) = delete;
  Waiter& operator=(const Waiter&) = delete;

  void expectChange() { woken_.store(0); }
  // The word to ring at, or null when it was rung before.
  std::atomic<std::uint32_t>* wake() { return woken_.exchange(1) == 0 ? &woken_ : nullptr; }
  // Returns at a change, at the deadline (null: none), or for no reason.
  void sleep(const timespec* deadline) {
    syscall(SYS_futex, &woken_, FUTEX_WAIT_BITSET_PRIVATE, 0, deadline, nullptr,
            FUTEX_BITSET_MATCH_ANY);
  }

 private:
  Objects objects_;
  std::atomic<std::uint32_t> woken_ = 0;
};

void Waitable::changed() {
  // Rung after the lock is free, or who wakes would run into it. A waiter may be gone by then:
  // ringing at an address where nobody sleeps does nothing.
  constexpr std::size_t few = 8;
  std::array<std::atomic<std::uint32_t>*, few> sleepers;
  std::size_t count = 0;
  {
    std::lock_guard guard(waitersLock_);
    for (Waiter* waiter : waiters_) {
      if (count == few) ring(sleepers[--count]);
      if (auto* const word = waiter->wake()) sleepers[count++] = word;
    }
  }
  while (count > 0) ring(sleepers[--count]);
}

namespace {

timespec afterMilliseconds(DWORD milliseconds) {
  timespec time;
  clock_gettime(CLOCK_MONOTONIC, &time);
  time.tv_sec += milliseconds / 1000;
  time.tv_nsec += milliseconds % 1000 * 1'000'000L;
  if (time.tv_nsec >= 1'000'000'000L) {
    time.tv_nsec -= 1'000'000'000L;
    ++time.tv_sec;
  }
  return time;
}

bool hasPassed(const timespec& deadline) {
  timespec now;
  clock_gettime(CLOCK_MONOTONIC, &now);
  return now.tv_sec > deadline.tv_sec ||
         (now.tv_sec == deadline.tv_sec && now.tv_nsec >= deadline.tv_nsec);
}

std::optional<DWORD> takeFirst(Waiter::Objects objects) {
  for (DWORD index = 0; index < objects.size(); ++index) {
    bool abandoned = false;
    if (objects[index]->signalled() && objects[index]->take(abandoned))
      return (abandoned ? WAIT_ABANDONED_0 : WAIT_OBJECT_0) + index;
  }
  return {};
}

std::optional<DWORD> takeAll(Waiter::Objects objects) {
  for (const auto& object : objects)
    if (!object->signalled()) return {};
  DWORD result = WAIT_OBJECT_0;
  for (std::size_t taken = 0; taken < objects.size(); ++taken) {
    bool abandoned = false;
    if (!objects[taken]->take(abandoned)) {
      while (taken > 0) objects[--taken]->giveBack();
      return {};
    }
    if (abandoned) result = WAIT_ABANDONED_0 + static_cast<DWORD>(taken);
  }
  return result;
}

}  // namespace

DWORD waitFor(Waiter::Objects objects, bool all, DWORD milliseconds) {
  if (objects.size() == 1)
    if (const auto result = takeFirst(objects)) return *result;

  timespec deadline{};
  const bool endless = milliseconds == INFINITE;
  if (!endless) deadline = afterMilliseconds(milliseconds);
  Waiter waiter(objects);
  for (;;) {
    waiter.expectChange();
    if (const auto result = all ? takeAll(objects) : takeFirst(objects)) return *result;
    if (!endless && hasPassed(deadline)) return WAIT_TIMEOUT;
    waiter.sleep(endless ? nullptr : &deadline);
  }
}

}  // namespace platform

using namespace platform;

namespace {

// The two handles that always mean the caller itself stand in no table.
std::shared_ptr<KernelObject> findObjectOrCaller(HANDLE handle) {
  if (handle == GetCurrentProcess()) return currentProcessObject();
  if (handle == GetCurrentThread()) return currentThreadObject();
  return findObject(handle);
}

}  // namespace

BOOL CloseHandle(HANDLE handle) {
  if (handle == GetCurrentProcess() || handle == GetCurrentThread()) return TRUE;
  if (removeObject(handle)) return TRUE;
  SetLastError(ERROR_INVALID_HANDLE);
  return FALSE;
}

BOOL DuplicateHandle(HANDLE, HANDLE source, HANDLE, HANDLE* target, DWORD, BOOL, DWORD options) {
  const auto object = findObjectOrCaller(source);
  if (options & DUPLICATE_CLOSE_SOURCE) removeObject(source);
  if (!object) {
    SetLastError(ERROR_INVALID_HANDLE);
    return FALSE;
  }
  if (target) *target = addObject(object);
  return TRUE;
}

DWORD WaitForSingleObject(HANDLE handle, DWORD milliseconds) {
  if (const auto object = findObject<Waitable>(handle))
    return waitFor({&object, 1}, false, hostTimeOf(milliseconds));
  SetLastError(ERROR_INVALID_HANDLE);
  return WAIT_FAILED;
}

DWORD WaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL waitAll, DWORD milliseconds) {
  if (count == 0 || count > MAXIMUM_WAIT_OBJECTS || !handles) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return WAIT_FAILED;
  }
  std::vector<std::shared_ptr<Waitable>> objects(count);
  for (DWORD index = 0; index < count; ++index) {
    objects[index] = findObject<Waitable>(handles[index]);
    if (!objects[index]) {
      SetLastError(ERROR_INVALID_HANDLE);
      return WAIT_FAILED;
    }
  }
  return waitFor(objects, waitAll != FALSE, hostTimeOf(milliseconds));
}
