// Events and mutexes as objects. Whoever includes this links platform-desktop, which keeps the
// named ones.
#pragma once

#include "platform/classlib/exception.h"
#include "platform/classlib/sync.h"
#include "platform/desktop/objects.h"
#include "platform/kernel/processes/objects.h"

class CWaitableObject : public CSyncObject {
 public:
  ~CWaitableObject() override { CloseHandle(m_hObject); }
  BOOL Lock(DWORD milliseconds = INFINITE) override {
    const DWORD result = WaitForSingleObject(m_hObject, milliseconds);
    return result == WAIT_OBJECT_0 || result == WAIT_ABANDONED;
  }
  operator HANDLE() const { return m_hObject; }

  HANDLE m_hObject;

 protected:
  explicit CWaitableObject(HANDLE object) : m_hObject(object) {
    if (!object) AfxThrowResourceException();
  }
};

class CEvent : public CWaitableObject {
 public:
  explicit CEvent(BOOL signalled = FALSE, BOOL manualReset = FALSE, LPCSTR name = nullptr,
                  LPSECURITY_ATTRIBUTES security = nullptr)
      : CWaitableObject(CreateEvent(security, manualReset, signalled, name)) {}
  BOOL SetEvent() { return ::SetEvent(m_hObject); }
  BOOL ResetEvent() { return ::ResetEvent(m_hObject); }
  BOOL Unlock() override { return TRUE; }
};

class CMutex : public CWaitableObject {
 public:
  explicit CMutex(BOOL owned = FALSE, LPCSTR name = nullptr,
                  LPSECURITY_ATTRIBUTES security = nullptr)
      : CWaitableObject(CreateMutex(security, owned, name)) {}
  BOOL Unlock() override { return ReleaseMutex(m_hObject); }
};
