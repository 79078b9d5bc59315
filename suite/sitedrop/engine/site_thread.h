// The thread on which a site's connection works.
#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>
#include <utility>

#include "platform/desktop/objects.h"

// Made at the first piece of work and kept for the next ones: on a busy computer a new thread for
// each of a thousand small files waits longer for its turn than the file takes.
class CSiteThread {
 public:
  CSiteThread() = default;
  ~CSiteThread();
  CSiteThread(const CSiteThread&) = delete;
  CSiteThread& operator=(const CSiteThread&) = delete;

  // One piece at a time. The event that it gives is set at the end, once.
  HANDLE Start(std::function<void()> work);

 private:
  void Run();

  std::mutex m_lock;
  std::condition_variable m_change;
  std::function<void()> m_work;
  BOOL m_bEnds = FALSE;
  HANDLE m_done;
  std::thread m_thread;
};
