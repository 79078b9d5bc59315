/*
 * Puts the kernel's threads, waits and handles through the Win32 calls a program would make, and
 * checks suspend counts, exit codes and wait results. A typical test creates a thread, waits for
 * its handle and only then reads what the thread left behind, so the wait orders the two sides.
 * What a thread body shares with its test is mostly static, because only a lambda without captures
 * converts to the plain function pointer that CreateThread takes. The waiting tests put LocalEvent
 * and LocalMutex objects behind handles with addObject, so that they can look at the object as
 * well as at the result of the wait.
 */
#include "platform/kernel/processes/threads.h"

#include <gmock/gmock.h>

#include "platform/kernel/errors.h"
#include "platform/kernel/processes/local_objects.h"
#include "platform/kernel/processes/processes.h"

using namespace platform;

namespace {

// The parameter comes back as the exit code, so a test that passes 42 and reads 42 knows that both
// ways work.
DWORD returnParameter(LPVOID parameter) {
  return static_cast<DWORD>(reinterpret_cast<std::uintptr_t>(parameter));
}

// Carries a small integer in a pointer that is never dereferenced; returnParameter turns it back.
LPVOID number(std::uintptr_t value) { return reinterpret_cast<LPVOID>(value); }

// Counts destructor runs in an int that it only refers to, so the int must outlive the object.
struct CountsItsEnd {
  explicit CountsItsEnd(int& ends) : count(ends) {}
  ~CountsItsEnd() { ++count; }
  int& count;
};

}  // namespace

TEST(Threads, HeldOnesRunWhenTheLastResumeComes) {
  DWORD id = 0;
  // CREATE_SUSPENDED starts the thread with a suspend count of 1.
  const HANDLE thread =
      CreateThread(nullptr, 0, returnParameter, number(42), CREATE_SUSPENDED, &id);
  EXPECT_NE(GetCurrentThreadId(), id);
  // Both calls return the count from before: suspending returns 1 and makes it 2, resuming returns
  // 2 and makes it 1. The thread is therefore still held.
  EXPECT_EQ(1u, SuspendThread(thread));
  EXPECT_EQ(2u, ResumeThread(thread));
  EXPECT_EQ(WAIT_TIMEOUT, WaitForSingleObject(thread, 0));
  DWORD code = 0;
  EXPECT_TRUE(GetExitCodeThread(thread, &code));
  EXPECT_EQ(STILL_ACTIVE, code);
  // The count goes from 1 to 0 here, and only now does the thread run.
  EXPECT_EQ(1u, ResumeThread(thread));
  EXPECT_EQ(WAIT_OBJECT_0, WaitForSingleObject(thread, INFINITE));
  // A thread that has ended has nothing left to resume, but its handle stays valid and keeps the
  // exit code until it is closed.
  EXPECT_EQ(0u, ResumeThread(thread));
  GetExitCodeThread(thread, &code);
  EXPECT_EQ(42u, code);
  EXPECT_TRUE(CloseHandle(thread));
  EXPECT_EQ(WAIT_FAILED, WaitForSingleObject(thread, INFINITE));
  EXPECT_EQ(ERROR_INVALID_HANDLE, GetLastError());
}

TEST(Threads, OneThatNeverRanEndsWithoutRunning) {
  static std::atomic<bool> ran;
  const HANDLE thread = CreateThread(
      nullptr, 0, [](LPVOID) -> DWORD { return ran = true; }, nullptr, CREATE_SUSPENDED, nullptr);
  // The thread is still held, so it ends with code 9 before its function was ever entered. The
  // later ResumeThread must not start it after all.
  EXPECT_TRUE(TerminateThread(thread, 9));
  EXPECT_EQ(WAIT_OBJECT_0, WaitForSingleObject(thread, INFINITE));
  DWORD code = 0;
  GetExitCodeThread(thread, &code);
  EXPECT_EQ(9u, code);
  ResumeThread(thread);
  EXPECT_FALSE(ran);
}

TEST(Threads, ExitThreadDestroysLocalObjectsAndRunsTheHooks) {
  static int ends;
  static std::vector<std::string> calls;
  static std::mutex lock;
  // Static, so that the hooks can call it without capturing it. It takes the lock because hooks
  // run on the thread that starts or ends, not on the one that checks the list.
  static const auto note = [](const char* call) {
    std::lock_guard guard(lock);
    calls.push_back(call);
  };
  addThreadHooks({[] { note("first starts"); }, [] { note("first ends"); }, {}});
  addThreadHooks({[] { note("second starts"); }, [] { note("second ends"); }, {}});
  const HANDLE thread = CreateThread(
      nullptr, 0,
      [](LPVOID) -> DWORD {
        // ExitThread doesn't return, so the end of the scope is never reached in the usual way.
        // The count becomes 1 only if ExitThread unwinds the stack.
        const CountsItsEnd end(ends);
        ExitThread(7);
      },
      nullptr, 0, nullptr);
  // Must come before ends is read, which has no lock of its own.
  WaitForSingleObject(thread, INFINITE);
  DWORD code = 0;
  GetExitCodeThread(thread, &code);
  EXPECT_EQ(7u, code);
  EXPECT_EQ(1, ends);
  std::lock_guard guard(lock);
  // Hooks for the start run in the order they were added and those for the end in reverse, as
  // nested scopes would.
  EXPECT_THAT(calls,
              testing::ElementsAre("first starts", "second starts", "second ends", "first ends"));
}

// As libraries like OpenSSL do; the program might end before they were done.
TEST(Threads, EndWhenAllThatCleansUpAfterThemHasRun) {
  static HANDLE thread;
  static std::atomic<DWORD> seen;
  const auto work = [](LPVOID) -> DWORD {
    pthread_key_t key;
    // The destructor of a pthread key runs after the thread's function has returned, and only if
    // the key's value isn't null. That is why &seen is stored, though the destructor ignores it.
    pthread_key_create(&key, [](void*) { seen = WaitForSingleObject(thread, 0); });
    pthread_setspecific(key, &seen);
    return 0;
  };
  // Held at first, so that the handle is assigned before the destructor on the other thread reads
  // it.
  thread = CreateThread(nullptr, 0, work, nullptr, CREATE_SUSPENDED, nullptr);
  ResumeThread(thread);
  EXPECT_EQ(WAIT_OBJECT_0, WaitForSingleObject(thread, INFINITE));
  // WAIT_TIMEOUT shows that the thread didn't yet count as ended while its cleanup ran. Had the
  // destructor not run, seen would still be 0, which is WAIT_OBJECT_0, and this would fail too.
  EXPECT_EQ(WAIT_TIMEOUT, seen);
}

TEST(Threads, ManyCanBeWaitedForTogether) {
  std::vector<HANDLE> threads;
  for (std::uintptr_t index = 0; index < 200; ++index)
    threads.push_back(CreateThread(nullptr, 0, returnParameter, number(index), 0, nullptr));
  // Windows itself refuses more than 64 handles in one wait; here 200 must work. The limit of 20
  // seconds turns a hang into a failure.
  EXPECT_EQ(WAIT_OBJECT_0, WaitForMultipleObjects(200, threads.data(), TRUE, 20000));
  for (const HANDLE thread : threads) CloseHandle(thread);
}

TEST(Threads, CriticalSectionsLetTheirOwnerInAgain) {
  static CRITICAL_SECTION section;
  static int total = 0;
  const auto add = [](LPVOID) -> DWORD {
    for (int round = 0; round < 10000; ++round) {
      EnterCriticalSection(&section);
      // The owner enters a second time without blocking, and the section is free for the other
      // thread only after as many leaves. total is a plain int, so a lock that let both threads in
      // could lose additions and miss 2 * 10000.
      EnterCriticalSection(&section);
      ++total;
      LeaveCriticalSection(&section);
      LeaveCriticalSection(&section);
    }
    return 0;
  };
  const HANDLE threads[] = {CreateThread(nullptr, 0, add, nullptr, 0, nullptr),
                            CreateThread(nullptr, 0, add, nullptr, 0, nullptr)};
  WaitForMultipleObjects(2, threads, TRUE, INFINITE);
  EXPECT_EQ(20000, total);
}

TEST(Waiting, TheLowestSignalledIndexWins) {
  // The first argument tells whether the event stays signalled after a wait, the second whether it
  // starts signalled. Index 0 isn't signalled, so index 1 wins over 2 and is reset by the wait;
  // the same wait then returns index 2.
  const auto automatic = std::make_shared<LocalEvent>(false, true);
  const HANDLE handles[] = {addObject(std::make_shared<LocalEvent>(true, false)),
                            addObject(automatic),
                            addObject(std::make_shared<LocalEvent>(true, true))};
  EXPECT_EQ(WAIT_OBJECT_0 + 1, WaitForMultipleObjects(3, handles, FALSE, INFINITE));
  EXPECT_FALSE(automatic->signalled());
  EXPECT_EQ(WAIT_OBJECT_0 + 2, WaitForMultipleObjects(3, handles, FALSE, INFINITE));
}

TEST(Waiting, ForAllTakesNothingBeforeAllAreThere) {
  const auto first = std::make_shared<LocalEvent>(false, true);
  const auto second = std::make_shared<LocalEvent>(false, false);
  const HANDLE handles[] = {addObject(first), addObject(second)};
  // Only first is signalled. A wait for all that took it before second was there would leave it
  // reset, and another waiter would miss it.
  EXPECT_EQ(WAIT_TIMEOUT, WaitForMultipleObjects(2, handles, TRUE, 5));
  EXPECT_TRUE(first->signalled());
  second->set();
  EXPECT_EQ(WAIT_OBJECT_0, WaitForMultipleObjects(2, handles, TRUE, 5));
  EXPECT_FALSE(first->signalled());
}

TEST(Waiting, AMutexOfADeadThreadIsAbandoned) {
  static HANDLE mutex;
  mutex = addObject(LocalMutex::create(false));
  // The thread takes the mutex and ends without a release. Its exit code is the result of its own
  // wait.
  const HANDLE thread = CreateThread(
      nullptr, 0, [](LPVOID) -> DWORD { return WaitForSingleObject(mutex, INFINITE); }, nullptr, 0,
      nullptr);
  EXPECT_EQ(WAIT_OBJECT_0, WaitForSingleObject(thread, INFINITE));
  // WAIT_ABANDONED still makes this thread the owner. The next wait enters a second time, so two
  // releases succeed and the third finds nothing owned.
  EXPECT_EQ(WAIT_ABANDONED, WaitForSingleObject(mutex, INFINITE));
  EXPECT_EQ(WAIT_OBJECT_0, WaitForSingleObject(mutex, 0));
  const auto object = findObject<LocalMutex>(mutex);
  EXPECT_TRUE(object->release());
  EXPECT_TRUE(object->release());
  EXPECT_FALSE(object->release());
}

TEST(Waiting, TwoThreadsHandOverInTurn) {
  static HANDLE ping, pong;
  constexpr int rounds = 2000;
  const auto first = std::make_shared<LocalEvent>(false, false);
  // Static because the thread sets this event directly; first it reaches only through the handle
  // ping.
  static std::shared_ptr<LocalEvent> second;
  second = std::make_shared<LocalEvent>(false, false);
  ping = addObject(first);
  pong = addObject(second);
  const HANDLE thread = CreateThread(
      nullptr, 0,
      [](LPVOID) -> DWORD {
        for (int round = 0; round < rounds; ++round) {
          WaitForSingleObject(ping, INFINITE);
          second->set();
        }
        return 0;
      },
      nullptr, 0, nullptr);
  const auto start = std::chrono::steady_clock::now();
  for (int round = 0; round < rounds; ++round) {
    first->set();
    ASSERT_EQ(WAIT_OBJECT_0, WaitForSingleObject(pong, 20000));
  }
  const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - start;
  // Each round has two handovers, there and back: 40000 microseconds for 2000 rounds would be
  // recorded as 10.
  RecordProperty("microseconds", std::to_string(time.count() / rounds / 2));
  WaitForSingleObject(thread, INFINITE);
}

TEST(Handles, DuplicatesLiveOnTheirOwn) {
  HANDLE self;
  // GetCurrentThread gives a pseudo handle that means whichever thread uses it. Duplicating it
  // makes a real handle to this thread.
  ASSERT_TRUE(DuplicateHandle(GetCurrentProcess(), GetCurrentThread(), GetCurrentProcess(), &self,
                              0, FALSE, DUPLICATE_SAME_ACCESS));
  HANDLE copy;
  // DUPLICATE_CLOSE_SOURCE closes self in the same step, so the CloseHandle below must fail while
  // copy goes on working.
  ASSERT_TRUE(DuplicateHandle(GetCurrentProcess(), self, GetCurrentProcess(), &copy, 0, FALSE,
                              DUPLICATE_CLOSE_SOURCE));
  EXPECT_FALSE(CloseHandle(self));
  EXPECT_EQ(WAIT_TIMEOUT, WaitForSingleObject(copy, 0));
  EXPECT_TRUE(SetThreadPriority(copy, THREAD_PRIORITY_LOWEST));
  // The priority was set through the copy and is read through the pseudo handle, so both must lead
  // to the same thread.
  EXPECT_EQ(THREAD_PRIORITY_LOWEST, GetThreadPriority(GetCurrentThread()));
  EXPECT_TRUE(CloseHandle(copy));
}
