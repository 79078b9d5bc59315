/*
 * Keeps the state of events and mutexes under a lock of their own and reports changes to waiting
 * threads through changed(). A mutex also registers with the thread that owns it, so that the
 * thread's end can abandon it.
 */
#include "platform/kernel/processes/local_objects.h"

#include "platform/kernel/processes/thread_object.h"
#include "platform/kernel/processes/threads.h"

namespace platform {

void LocalEvent::set() {
  {
    std::lock_guard guard(lock_);
    signalled_ = true;
  }
  // Called after the lock is free, or the woken threads would run into it.
  changed();
}

void LocalEvent::reset() {
  std::lock_guard guard(lock_);
  signalled_ = false;
}

bool LocalEvent::signalled() {
  std::lock_guard guard(lock_);
  return signalled_;
}

bool LocalEvent::take(bool& abandoned) {
  abandoned = false;
  std::lock_guard guard(lock_);
  if (!signalled_) return false;
  // Tested and cleared under one lock, so a single set() lets one thread through.
  if (!manualReset_) signalled_ = false;
  return true;
}

void LocalEvent::giveBack() {
  if (!manualReset_) set();
}

std::shared_ptr<LocalMutex> LocalMutex::create(bool ownedByCaller) {
  const std::shared_ptr<LocalMutex> mutex(new LocalMutex);
  bool abandoned = false;
  // Needs the shared pointer above: take() calls weak_from_this().
  if (ownedByCaller) mutex->take(abandoned);
  return mutex;
}

bool LocalMutex::signalled() {
  std::lock_guard guard(lock_);
  return owner_ == 0 || owner_ == GetCurrentThreadId();
}

bool LocalMutex::take(bool& abandoned) {
  const DWORD caller = GetCurrentThreadId();
  {
    std::lock_guard guard(lock_);
    if (owner_ != 0 && owner_ != caller) return false;
    abandoned = std::exchange(abandoned_, false);
    owner_ = caller;
    // Only the first of nested takes registers with the thread.
    if (++depth_ > 1) return true;
  }
  ThreadObject::current()->owns(this, [self = weak_from_this()] {
    if (const auto mutex = self.lock()) mutex->abandon();
  });
  return true;
}

bool LocalMutex::release() {
  {
    std::lock_guard guard(lock_);
    if (owner_ != GetCurrentThreadId()) return false;
    if (--depth_ > 0) return true;
    owner_ = 0;
  }
  ThreadObject::current()->released(this);
  changed();
  return true;
}

void LocalMutex::abandon() {
  {
    std::lock_guard guard(lock_);
    owner_ = 0;
    depth_ = 0;
    // Told once: the next take() reports and clears it.
    abandoned_ = true;
  }
  changed();
}

}  // namespace platform
