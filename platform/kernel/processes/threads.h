// Threads, what belongs to one of them, and quick locks inside a process.
#pragma once

#include <pthread.h>

#include <functional>

#include "platform/kernel/processes/objects.h"
#include "platform/kernel/types.h"

namespace platform {

// What a module does for every thread (its message queue, its COM state). `started` runs on a
// thread made by CreateThread before its routine; `ending` runs on any thread that is about to
// end, the last module first, while its handle is not signalled yet; `abandoned` runs on the
// thread that called TerminateThread for one that can't be stopped. Each may be empty.
struct ThreadHooks {
  std::function<void()> started;
  std::function<void()> ending;
  std::function<void(DWORD threadId)> abandoned;
};
void addThreadHooks(ThreadHooks hooks);

// While one exists, its thread holds what other programs wait for, so it must not wait for them:
// whatever would, for a window's answer or an object's, asks mayWaitForOthers() first and fails.
class NoWaiting {
 public:
  NoWaiting();
  ~NoWaiting();
  NoWaiting(const NoWaiting&) = delete;
  NoWaiting& operator=(const NoWaiting&) = delete;
};
// False sets the last error to ERROR_POSSIBLE_DEADLOCK.
bool mayWaitForOthers();

// What GetCurrentThread() stands for.
std::shared_ptr<KernelObject> currentThreadObject();

}  // namespace platform

using LPTHREAD_START_ROUTINE = DWORD (*)(LPVOID);

inline constexpr DWORD CREATE_SUSPENDED = 4;
inline constexpr DWORD STILL_ACTIVE = 259;
inline constexpr int THREAD_PRIORITY_LOWEST = -2;
inline constexpr int THREAD_PRIORITY_BELOW_NORMAL = -1;
inline constexpr int THREAD_PRIORITY_NORMAL = 0;
inline constexpr int THREAD_PRIORITY_HIGHEST = 2;
inline constexpr int THREAD_PRIORITY_ERROR_RETURN = 0x7FFFFFFF;

HANDLE CreateThread(LPSECURITY_ATTRIBUTES security, SIZE_T stackSize, LPTHREAD_START_ROUTINE start,
                    LPVOID parameter, DWORD flags, LPDWORD threadId);
// Ends the calling thread; its local objects are destroyed.
[[noreturn]] void ExitThread(DWORD exitCode);
// Both return the suspend count before the call, 0xFFFFFFFF on failure. A thread that has begun
// to run can't be suspended.
DWORD ResumeThread(HANDLE thread);
DWORD SuspendThread(HANDLE thread);
// One that never ran ends without running. One that runs is abandoned: its handle is signalled
// and its windows go, but nothing is torn out of its hands.
BOOL TerminateThread(HANDLE thread, DWORD exitCode);
BOOL GetExitCodeThread(HANDLE thread, LPDWORD exitCode);
// Priorities are kept for those who ask; the host schedules all threads alike.
BOOL SetThreadPriority(HANDLE thread, int priority);
int GetThreadPriority(HANDLE thread);
inline HANDLE GetCurrentThread() { return HANDLE(0xFFFFFFFEu); }
// A number that no other thread of the desktop has, in any program.
DWORD GetCurrentThreadId();
void Sleep(DWORD milliseconds);

// The owner may enter again. Usable from its definition on until the last thread has ended, also
// as a static object, with or without the calls that initialise and delete it.
struct CRITICAL_SECTION {
  pthread_mutex_t mutex = PTHREAD_RECURSIVE_MUTEX_INITIALIZER_NP;
};
using LPCRITICAL_SECTION = CRITICAL_SECTION*;
void EnterCriticalSection(LPCRITICAL_SECTION section);
void LeaveCriticalSection(LPCRITICAL_SECTION section);

// Return the new value.
inline LONG InterlockedIncrement(volatile LONG* number) {
  return __atomic_add_fetch(number, 1, __ATOMIC_SEQ_CST);
}
inline LONG InterlockedDecrement(volatile LONG* number) {
  return __atomic_sub_fetch(number, 1, __ATOMIC_SEQ_CST);
}
