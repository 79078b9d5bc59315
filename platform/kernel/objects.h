// The table behind every HANDLE, and what a thread can wait for. A module that has an object
// of its own kind (a mutex shared by programs, a thread's message queue) derives from Waitable
// and puts it into the table; waiting, duplicating and closing then work without knowing it.
#pragma once

#include <chrono>
#include <memory>

#include "platform/kernel/types.h"

namespace platform {

class KernelObject {
 public:
  virtual ~KernelObject() = default;
};

// Derived classes call changed() whenever signalled() may have become true.
class Waitable : public KernelObject {
 public:
  // Asked with the wait lock held: must not block and must not call back into waiting.
  virtual bool signalled() = 0;
  // Takes what a satisfied wait takes (an auto-reset event, a mutex). False: another was
  // quicker. `abandoned` reports an owner that died.
  virtual bool take(bool& abandoned) {
    abandoned = false;
    return true;
  }
  // Objects that live in another program get told when somebody starts or stops waiting.
  virtual void waitBegins() {}
  virtual void waitEnds() {}

 protected:
  static void changed();
};

// Handle numbers are small, fit in 31 bits, and are not reused soon.
HANDLE addObject(std::shared_ptr<KernelObject> object);
std::shared_ptr<KernelObject> findObject(HANDLE handle);
bool removeObject(HANDLE handle);

template <class Kind>
std::shared_ptr<Kind> findObject(HANDLE handle) {
  return std::dynamic_pointer_cast<Kind>(findObject(handle));
}

}  // namespace platform

inline constexpr DWORD WAIT_OBJECT_0 = 0;
inline constexpr DWORD WAIT_ABANDONED = 0x80;
inline constexpr DWORD WAIT_ABANDONED_0 = 0x80;
inline constexpr DWORD WAIT_TIMEOUT = 258;
inline constexpr DWORD WAIT_FAILED = 0xFFFFFFFF;
inline constexpr DWORD MAXIMUM_WAIT_OBJECTS = 1024;

BOOL CloseHandle(HANDLE handle);
DWORD WaitForSingleObject(HANDLE handle, DWORD milliseconds);
// The lowest signalled index wins.
DWORD WaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL waitAll, DWORD milliseconds);
