// Locks that belong to a scope. The ones with a handle, for waiting and between programs, are in
// events.h.
#pragma once

#include <mutex>

#include "platform/classlib/object.h"
#include "platform/kernel/processes/threads.h"

class CSyncObject {
 public:
  CSyncObject() = default;
  virtual ~CSyncObject() = default;
  CSyncObject(const CSyncObject&) = delete;
  CSyncObject& operator=(const CSyncObject&) = delete;

  virtual BOOL Lock(DWORD milliseconds = INFINITE) = 0;
  virtual BOOL Unlock() = 0;
};

// The owner may enter again. Entering waits as long as it takes.
class CCriticalSection : public CSyncObject {
 public:
  BOOL Lock(DWORD = INFINITE) override {
    EnterCriticalSection(&m_sect);
    return TRUE;
  }
  BOOL Unlock() override {
    LeaveCriticalSection(&m_sect);
    return TRUE;
  }
  operator CRITICAL_SECTION*() { return &m_sect; }

  CRITICAL_SECTION m_sect;
};

// Holds one object for a scope, once.
class CSingleLock {
 public:
  explicit CSingleLock(CSyncObject* object, BOOL lockNow = FALSE) : object_(object) {
    if (lockNow) Lock();
  }
  ~CSingleLock() { Unlock(); }
  CSingleLock(const CSingleLock&) = delete;
  CSingleLock& operator=(const CSingleLock&) = delete;

  BOOL Lock(DWORD milliseconds = INFINITE) {
    if (!locked_) locked_ = object_->Lock(milliseconds);
    return locked_;
  }
  BOOL Unlock() {
    if (locked_) locked_ = !object_->Unlock();
    return !locked_;
  }

 private:
  CSyncObject* object_;
  BOOL locked_ = FALSE;
};
