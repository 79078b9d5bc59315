/*
 * Runs queued functions on threads that are made as needed. Start wakes the waiting thread or adds
 * one; Run works the queue off and then lets at most one thread wait. m_idle is set while no
 * thread is left, which is what Finish waits for.
 */
#include "suite/postview/module/background_work.h"

#include "platform/windows/framework/framework.h"
#include "suite/basekit/basekit.h"

CBackgroundWork& getBackgroundWork() {
  static CBackgroundWork work;
  return work;
}

void CBackgroundWork::Start(std::function<void()> work) {
  {
    const std::lock_guard lock(m_lock);
    m_tasks.push_back(std::move(work));
    // With one thread free, a single queued task wakes it; a second makes it 2 against 1 and gets
    // a new thread.
    if (m_tasks.size() <= m_nFree) return m_news.notify_one();
    // Counted before the thread exists, so that a Finish right after this waits for it.
    ++m_nThreads;
    m_idle.ResetEvent();
  }
  const AFX_THREADPROC procedure = [](void* self) -> UINT {
    static_cast<CBackgroundWork*>(self)->Run(TRUE);
    return 0;
  };
  if (!AfxBeginThread(procedure, this)) Run(FALSE);  // rather late than never
}

// One thread stays when there is nothing to do: making one takes long while a library is loaded.
void CBackgroundWork::Run(BOOL mayStay) {
  std::unique_lock lock(m_lock);
  for (;;) {
    if (!m_tasks.empty()) {
      std::function<void()> task = std::move(m_tasks.front());
      m_tasks.pop_front();
      lock.unlock();
      task();
      // What the function holds is destroyed while the lock is open, since a destructor might call
      // Start, which takes the same lock.
      task = nullptr;
      lock.lock();
    } else if (mayStay && m_nFree == 0 && !m_bFinishing) {
      ++m_nFree;
      m_news.wait(lock, [this] { return !m_tasks.empty() || m_bFinishing; });
      --m_nFree;
    } else {
      break;
    }
  }
  if (--m_nThreads == 0) m_idle.SetEvent();
}

void CBackgroundWork::Finish() {
  const auto setFinishing = [this](BOOL finishing) {
    const std::lock_guard lock(m_lock);
    m_bFinishing = finishing;
    m_news.notify_all();
  };
  setFinishing(TRUE);
  MsgWaitAndDispatchSingle(m_idle, INFINITE);
  // Later work may keep a waiting thread again.
  setFinishing(FALSE);
}
