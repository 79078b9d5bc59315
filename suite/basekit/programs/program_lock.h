// Library-internal: work that only one program of the user does at a time.
#pragma once

#include "platform/desktop/objects.h"

// Waits for the named mutex and holds it for the length of a scope.
class ProgramLock {
 public:
  explicit ProgramLock(LPCSTR name) : m_mutex(CreateMutex(nullptr, FALSE, name)) {
    if (m_mutex) WaitForSingleObject(m_mutex, INFINITE);
  }
  ~ProgramLock() {
    if (!m_mutex) return;
    ReleaseMutex(m_mutex);
    CloseHandle(m_mutex);
  }
  ProgramLock(const ProgramLock&) = delete;
  ProgramLock& operator=(const ProgramLock&) = delete;

 private:
  const HANDLE m_mutex;
};
