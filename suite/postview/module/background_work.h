// Work of the windows that would hold them up: reading large folders, searching, moving thousands
// of messages. It may use the mail engine, so the profile closes only once all of it has ended.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>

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
  void Run(BOOL mayStay);

  std::mutex m_lock;
  std::condition_variable m_news;
  std::deque<std::function<void()>> m_tasks;
  std::size_t m_nThreads = 0;
  std::size_t m_nFree = 0;  // of them
  BOOL m_bFinishing = FALSE;
  CEvent m_idle{TRUE, TRUE};  // no thread is left
};

CBackgroundWork& getBackgroundWork();
