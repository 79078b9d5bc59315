// The table behind every HANDLE, and what a thread can wait for. A module that has an object
// of its own kind (a mutex shared by programs, a thread's message queue) derives from Waitable
// and puts it into the table; waiting, duplicating and closing then work without knowing it.
#pragma once

#include <memory>
#include <mutex>
#include <span>
#include <vector>

#include "platform/kernel/types.h"

namespace platform {

class KernelObject {
 public:
  virtual ~KernelObject() = default;
};

class Waiter;

// Derived classes call changed() whenever signalled() may have become true; their own lock may
// be held then. Waiting asks signalled() and take() with no lock of the layer held.
class Waitable : public KernelObject {
 public:
  // Must not block.
  virtual bool signalled() = 0;
  // Takes what a satisfied wait takes (an auto-reset event, a mutex). False: another was
  // quicker. `abandoned` reports an owner that died.
  virtual bool take(bool& abandoned) {
    abandoned = false;
    return true;
  }
  // A wait for several objects together takes all or none: undoes one take() of this thread.
  virtual void giveBack() {}
  // Objects that live in another program get told when somebody starts or stops waiting. A
  // wait of no length counts too: signalled() is asked after waitBegins().
  virtual void waitBegins() {}
  virtual void waitEnds() {}

 protected:
  void changed();

 private:
  friend class Waiter;
  std::mutex waitersLock_;
  std::vector<Waiter*> waiters_;
};

// Handle numbers are small, fit in 31 bits, and are not reused soon.
HANDLE addObject(std::shared_ptr<KernelObject> object);
std::shared_ptr<KernelObject> findObject(HANDLE handle);
bool removeObject(HANDLE handle);

template <class Kind>
std::shared_ptr<Kind> findObject(HANDLE handle) {
  return std::dynamic_pointer_cast<Kind>(findObject(handle));
}

// What the functions below do, for objects that need no handle. The results are the same.
DWORD waitFor(std::span<const std::shared_ptr<Waitable>> objects, bool all, DWORD milliseconds);

}  // namespace platform

inline constexpr DWORD WAIT_OBJECT_0 = 0;
inline constexpr DWORD WAIT_ABANDONED = 0x80;
inline constexpr DWORD WAIT_ABANDONED_0 = 0x80;
inline constexpr DWORD WAIT_TIMEOUT = 258;
inline constexpr DWORD WAIT_FAILED = 0xFFFFFFFF;
inline constexpr DWORD MAXIMUM_WAIT_OBJECTS = 1024;
inline constexpr DWORD DUPLICATE_CLOSE_SOURCE = 1;
inline constexpr DWORD DUPLICATE_SAME_ACCESS = 2;

BOOL CloseHandle(HANDLE handle);
// Within this process; access and inheritance have no meaning here.
BOOL DuplicateHandle(HANDLE sourceProcess, HANDLE source, HANDLE targetProcess, HANDLE* target,
                     DWORD access, BOOL inherit, DWORD options);
DWORD WaitForSingleObject(HANDLE handle, DWORD milliseconds);
// The lowest signalled index wins.
DWORD WaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL waitAll, DWORD milliseconds);
