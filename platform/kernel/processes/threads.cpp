/*
 * Runs Windows-style threads on pthreads. CreateThread hands a ThreadObject to a new detached
 * pthread, which adopts it as its own record, waits until it may start, and runs the hooks and the
 * routine; threads made elsewhere get a record when they first ask for it. The record is held in
 * thread-local storage and by a pthread key, whose destructor finally marks it as ended and wakes
 * those who wait for it. Callers reach the same record through handles, so its state is guarded by
 * a lock.
 */
#include "platform/kernel/processes/threads.h"

#include <locale.h>
#include <sched.h>
#include <time.h>
#include <unistd.h>

#include "platform/kernel/errors.h"
#include "platform/kernel/processes/pace.h"
#include "platform/kernel/processes/thread_object.h"

namespace platform {
namespace {

// Lives as long as the process: threads may end while static objects die.
struct HookList {
  std::mutex lock;
  std::vector<ThreadHooks> hooks;

  static HookList& instance() {
    static HookList& list = *new HookList;
    return list;
  }
  // Hooks run from a copy, without the lock held: a hook may then call addThreadHooks() itself,
  // which would otherwise block on this mutex.
  std::vector<ThreadHooks> copy() {
    std::lock_guard guard(lock);
    return hooks;
  }
};

void runEndingHooks() {
  const auto hooks = HookList::instance().copy();
  for (auto hook = hooks.rbegin(); hook != hooks.rend(); ++hook)
    if (hook->ending) hook->ending();
}

// The calling thread's own record. The key's destructor runs after all objects of the thread are
// gone, so a thread counts as ended only when none of its code will run any more.
using OwnRecord = std::shared_ptr<ThreadObject>;
// Plain values without destructors, so endRecord() can still use them when the thread's other
// objects are gone.
thread_local OwnRecord* ownRecord = nullptr;
thread_local bool othersCleanedUp = false;
thread_local DWORD ownId = 0;

void endRecord(void* value);

pthread_key_t recordKey() {
  static const pthread_key_t key = [] {
    pthread_key_t made;
    pthread_key_create(&made, endRecord);
    return made;
  }();
  return key;
}

void endRecord(void* value) {
  // Libraries clean up by keys of their own: another round lets all of them go first.
  if (!std::exchange(othersCleanedUp, true)) {
    // pthreads clears the value before it calls the destructor and starts another round while a
    // key has a value again. Setting it once more brings the second call, which does the work.
    pthread_setspecific(recordKey(), value);
    return;
  }
  // Frees only this thread's share; the object lives on while a handle holds it. ownRecord stays
  // set during finish(), so what runs there still finds the thread's record through current().
  const std::unique_ptr<OwnRecord> record(static_cast<OwnRecord*>(value));
  (*record)->finish();
  ownRecord = nullptr;
}

void giveId(ThreadObject& record) {
  ownId = static_cast<DWORD>(gettid());
  record.announce(ownId);
}

// A forked process is another one with threads of its own.
const int forkHandler = pthread_atfork(nullptr, nullptr, [] { ownId = 0; });

// Numbers, dates and letters of files, protocols and other programs are the same in every country,
// also where a library switches the process to the user's locale.
void useOwnLocale() {
  // Made once and shared, but uselocale() works for the calling thread alone, so adopt() calls
  // this for each one. If the locale can't be made, the thread keeps the one it has.
  static const locale_t own = newlocale(LC_ALL_MASK, "C.UTF-8", nullptr);
  if (own) uselocale(own);
}

void adopt(OwnRecord record) {
  useOwnLocale();
  // The id is announced before any waiting for the start. CreateThread waits for it, and with
  // CREATE_SUSPENDED it would otherwise never return to the one who could resume the thread.
  giveId(*record);
  ownRecord = new OwnRecord(std::move(record));
  pthread_setspecific(recordKey(), ownRecord);
}

struct EndOfForeignThread {
  ~EndOfForeignThread() { runEndingHooks(); }
};

}  // namespace

// A thread from elsewhere runs already, so its suspend count is 0 and waitForStart() only marks it
// as begun. The thread_local object runs the ending hooks when the thread ends; threads of
// CreateThread don't come here, as adopt() has set ownRecord, and use EndOfThread instead.
const OwnRecord& ThreadObject::current() {
  if (!ownRecord) {
    adopt(std::make_shared<ThreadObject>(0));
    (*ownRecord)->waitForStart();
    thread_local const EndOfForeignThread end;
  }
  return *ownRecord;
}

DWORD ThreadObject::id() {
  std::unique_lock guard(lock_);
  change_.wait(guard, [this] { return id_ != 0; });
  return id_;
}

DWORD ThreadObject::resume() {
  std::lock_guard guard(lock_);
  if (suspendCount_ == 0) return 0;
  // Only the step from 1 to 0 lets the thread go. The woken thread can't check the count before
  // the guard is released, and by then it has been lowered.
  if (suspendCount_ == 1) change_.notify_all();
  return suspendCount_--;
}

DWORD ThreadObject::suspend() {
  std::lock_guard guard(lock_);
  if (begun_ || ended_) return 0xFFFFFFFF;
  return suspendCount_++;
}

// Setting ended_ makes waitForStart() return false, so runThread() leaves without calling hooks or
// routine. Both are decided under one lock: either the thread has begun, or it never will.
bool ThreadObject::cancelStart(DWORD exitCode) {
  {
    std::lock_guard guard(lock_);
    if (begun_ || ended_) return false;
    ended_ = true;
    exitCode_ = exitCode;
    change_.notify_all();
  }
  // By now lock_ is free again, so signalled() can take it.
  changed();
  return true;
}

void ThreadObject::abandon(DWORD exitCode) {
  {
    std::lock_guard guard(lock_);
    if (ended_) return;
    ended_ = true;
    exitCode_ = exitCode;
  }
  changed();
}

DWORD ThreadObject::exitCode() {
  std::lock_guard guard(lock_);
  // The code is kept back until the end, even when setExitCode() has stored it already. A routine
  // that returns 259 can't be told from one that still runs.
  return ended_ ? exitCode_ : STILL_ACTIVE;
}

bool ThreadObject::signalled() {
  std::lock_guard guard(lock_);
  return ended_;
}

void ThreadObject::announce(DWORD id) {
  std::lock_guard guard(lock_);
  id_ = id;
  change_.notify_all();
}

bool ThreadObject::waitForStart() {
  std::unique_lock guard(lock_);
  change_.wait(guard, [this] { return suspendCount_ == 0 || ended_; });
  begun_ = !ended_;
  return begun_;
}

void ThreadObject::setExitCode(DWORD exitCode) {
  std::lock_guard guard(lock_);
  // After abandon() the thread may still return from its routine; the code given to
  // TerminateThread stands.
  if (!ended_) exitCode_ = exitCode;
}

void ThreadObject::finish() {
  // The list is taken out first, so a callback that calls released() doesn't change what is being
  // walked through. Owned objects are given up before the thread counts as ended.
  for (const auto& [object, abandon] : std::exchange(owned_, {})) abandon();
  {
    std::lock_guard guard(lock_);
    ended_ = true;
  }
  changed();
}

void ThreadObject::owns(const void* object, std::function<void()> abandon) {
  owned_.emplace_back(object, std::move(abandon));
}

void ThreadObject::released(const void* object) {
  // Searches from the back, so the latest entry for an object goes first: A, B, A becomes A, B.
  // std::next(found).base() is the forward iterator to the element that was found. An object that
  // isn't listed is ignored.
  const auto found = std::find_if(owned_.rbegin(), owned_.rend(),
                                  [object](const auto& owned) { return owned.first == object; });
  if (found != owned_.rend()) owned_.erase(std::next(found).base());
}

void addThreadHooks(ThreadHooks hooks) {
  HookList& list = HookList::instance();
  std::lock_guard guard(list.lock);
  list.hooks.push_back(std::move(hooks));
}

// A count and not a flag, so that NoWaiting objects may be nested.
static thread_local int noWaiting = 0;
NoWaiting::NoWaiting() { ++noWaiting; }
NoWaiting::~NoWaiting() { --noWaiting; }

bool mayWaitForOthers() {
  if (noWaiting == 0) return true;
  SetLastError(ERROR_POSSIBLE_DEADLOCK);
  return false;
}

std::shared_ptr<KernelObject> currentThreadObject() { return ThreadObject::current(); }

}  // namespace platform

using namespace platform;

namespace {

std::shared_ptr<ThreadObject> findThread(HANDLE handle) {
  // This handle is a fixed number that means a different thread for each caller, so it is answered
  // before any lookup.
  if (handle == GetCurrentThread()) return ThreadObject::current();
  auto thread = findObject<ThreadObject>(handle);
  if (!thread) SetLastError(ERROR_INVALID_HANDLE);
  return thread;
}

struct StartOrder {
  std::shared_ptr<ThreadObject> thread;
  LPTHREAD_START_ROUTINE routine;
  LPVOID parameter;
};

// Also runs when ExitThread leaves the routine.
struct EndOfThread {
  ~EndOfThread() { runEndingHooks(); }
};

void* runThread(void* value) {
  const std::unique_ptr<StartOrder> order(static_cast<StartOrder*>(value));
  adopt(order->thread);
  if (!order->thread->waitForStart()) return nullptr;
  // Made only after the start is granted, so a cancelled thread runs no ending hooks, and before
  // the started hooks, so that leaving one of them by ExitThread still runs the ending ones.
  const EndOfThread end;
  for (const ThreadHooks& hook : HookList::instance().copy())
    if (hook.started) hook.started();
  order->thread->setExitCode(order->routine(order->parameter));
  return nullptr;
}

}  // namespace

HANDLE CreateThread(LPSECURITY_ATTRIBUTES, SIZE_T, LPTHREAD_START_ROUTINE start, LPVOID parameter,
                    DWORD flags, LPDWORD threadId) {
  if (!start) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return nullptr;
  }
  const auto thread = std::make_shared<ThreadObject>(flags & CREATE_SUSPENDED ? 1 : 0);
  auto order = std::make_unique<StartOrder>(StartOrder{thread, start, parameter});
  pthread_attr_t attributes;
  pthread_attr_init(&attributes);
  pthread_attr_setdetachstate(&attributes, PTHREAD_CREATE_DETACHED);
  pthread_t made;
  const int failure = pthread_create(&made, &attributes, runThread, order.get());
  pthread_attr_destroy(&attributes);
  if (failure) {
    SetLastError(ERROR_NOT_ENOUGH_MEMORY);
    return nullptr;
  }
  // The thread may have deleted the order already; release() only forgets the pointer. If
  // pthread_create failed, the unique_ptr still owns and frees it.
  order.release();  // the thread's own now
  if (threadId) *threadId = thread->id();
  return addObject(thread);
}

void ExitThread(DWORD exitCode) {
  ThreadObject::current()->setExitCode(exitCode);
  pthread_exit(nullptr);
}

DWORD ResumeThread(HANDLE thread) {
  const auto object = findThread(thread);
  return object ? object->resume() : 0xFFFFFFFF;
}

DWORD SuspendThread(HANDLE thread) {
  const auto object = findThread(thread);
  if (!object) return 0xFFFFFFFF;
  const DWORD before = object->suspend();
  if (before == 0xFFFFFFFF) SetLastError(ERROR_NOT_SUPPORTED);
  return before;
}

BOOL TerminateThread(HANDLE thread, DWORD exitCode) {
  const auto object = findThread(thread);
  if (!object) return FALSE;
  // Doesn't return.
  if (object == ThreadObject::current()) ExitThread(exitCode);
  // Tries the clean way first: a thread that hasn't begun is stopped for good, and one that has
  // ended needs nothing more. Only a running one is abandoned, and the hooks then clear up on the
  // calling thread under the other's id.
  if (object->cancelStart(exitCode) || object->signalled()) return TRUE;
  object->abandon(exitCode);
  for (const ThreadHooks& hook : HookList::instance().copy())
    if (hook.abandoned) hook.abandoned(object->id());
  return TRUE;
}

BOOL GetExitCodeThread(HANDLE thread, LPDWORD exitCode) {
  const auto object = findThread(thread);
  if (!object) return FALSE;
  if (exitCode) *exitCode = object->exitCode();
  return TRUE;
}

BOOL SetThreadPriority(HANDLE thread, int priority) {
  const auto object = findThread(thread);
  if (!object) return FALSE;
  // Accepts -2 to 2 and the two extremes -15 and 15; 3, for instance, is refused.
  if (std::abs(priority) > THREAD_PRIORITY_HIGHEST && std::abs(priority) != 15) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return FALSE;
  }
  object->priority = priority;
  return TRUE;
}

int GetThreadPriority(HANDLE thread) {
  const auto object = findThread(thread);
  return object ? object->priority.load() : THREAD_PRIORITY_ERROR_RETURN;
}

DWORD GetCurrentThreadId() {
  // Zero before the first question and again in a forked child, whose copied record gets the new
  // number here.
  if (ownId == 0) giveId(*ThreadObject::current());
  return ownId;
}

void Sleep(DWORD milliseconds) {
  if (milliseconds == 0) {
    sched_yield();
    return;
  }
  if (milliseconds == INFINITE)
    for (;;) pause();
  milliseconds = platform::hostTimeOf(milliseconds);
  // 1500 ms become 1 s and 500,000,000 ns. A signal cuts nanosleep short and leaves the remaining
  // time in rest, with which the loop goes on.
  timespec rest{milliseconds / 1000, milliseconds % 1000 * 1'000'000L};
  while (nanosleep(&rest, &rest) != 0) {
  }
}

void EnterCriticalSection(LPCRITICAL_SECTION section) { pthread_mutex_lock(&section->mutex); }
void LeaveCriticalSection(LPCRITICAL_SECTION section) { pthread_mutex_unlock(&section->mutex); }
