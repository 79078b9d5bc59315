// Work that only one program of the user does at a time.
#pragma once

#include "platform/desktop/objects.h"
#include "suite/basekit/programs/waiting.h"

// Waits for the others while this program's windows go on living. After some minutes it goes on all
// the same: what it waits for may in turn be waiting for this program.
class Turn {
 public:
  explicit Turn(LPCSTR name)
      : m_mutex(CreateMutex(nullptr, FALSE, name)),
        m_isOwn(MsgWaitAndDispatchSingle(m_mutex, longestWait) != WAIT_TIMEOUT) {}
  ~Turn() {
    if (m_isOwn) ReleaseMutex(m_mutex);
    CloseHandle(m_mutex);
  }
  Turn(const Turn&) = delete;
  Turn& operator=(const Turn&) = delete;

 private:
  static constexpr DWORD longestWait = 300'000;

  const HANDLE m_mutex;
  const bool m_isOwn;
};

// Whose turn it is to put files into their places, or to take them away.
inline constexpr char filesTurn[] = "Q50_Install_Files_Mutex";
