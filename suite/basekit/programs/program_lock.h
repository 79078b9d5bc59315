// For the suite's libraries: work that only one program of the user does at a time.
#pragma once

#include "platform/desktop/objects.h"

// Waits for the named mutex, by default as long as it takes, and holds it for the length of a
// scope.
class ProgramLock {
 public:
  explicit ProgramLock(LPCSTR name, DWORD patience = INFINITE)
      : m_mutex(CreateMutex(nullptr, FALSE, name)),
        m_isHeld(m_mutex && WaitForSingleObject(m_mutex, patience) != WAIT_TIMEOUT) {}
  ~ProgramLock() {
    if (m_isHeld) ReleaseMutex(m_mutex);
    if (m_mutex) CloseHandle(m_mutex);
  }
  explicit operator bool() const { return m_isHeld; }
  ProgramLock(const ProgramLock&) = delete;
  ProgramLock& operator=(const ProgramLock&) = delete;

 private:
  const HANDLE m_mutex;
  const bool m_isHeld;
};
