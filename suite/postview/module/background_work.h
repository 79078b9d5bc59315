// Work of the windows that would hold them up: reading large folders, searching, moving thousands
// of messages. It may use the mail engine, so the profile closes only once all of it has ended.
#pragma once

#include <atomic>
#include <functional>

#include "platform/classlib/events.h"

class CBackgroundWork {
 public:
  CBackgroundWork() = default;
  CBackgroundWork(const CBackgroundWork&) = delete;
  CBackgroundWork& operator=(const CBackgroundWork&) = delete;

  // On a thread of its own, beside what runs already.
  void Start(std::function<void()> work);
  // Waits for the end of all; the calling thread's windows stay alive meanwhile.
  void Finish();

 private:
  void End();

  CCriticalSection m_lock;
  int m_nRunning = 0;
  CEvent m_idle{TRUE, TRUE};
};

CBackgroundWork& GetBackgroundWork();
