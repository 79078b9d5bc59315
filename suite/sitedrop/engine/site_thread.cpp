/*
 * Passes one function at a time through m_work to a waiting thread, which takes it out under the
 * lock, runs it unlocked and then sets the event that Start returned.
 */
#include "suite/sitedrop/engine/site_thread.h"

CSiteThread::~CSiteThread() {
  if (!m_thread.joinable()) return;
  {
    const std::lock_guard guard(m_lock);
    m_bEnds = TRUE;
  }
  m_change.notify_one();
  m_thread.join();
  CloseHandle(m_done);
}

HANDLE CSiteThread::Start(std::function<void()> work) {
  if (!m_thread.joinable()) {
    // Resets itself once a wait has seen it, so the same event serves the next piece.
    m_done = CreateEvent(nullptr, FALSE, FALSE, nullptr);
    m_thread = std::thread([this] { Run(); });
  }
  {
    const std::lock_guard guard(m_lock);
    m_work = std::move(work);
  }
  m_change.notify_one();
  return m_done;
}

void CSiteThread::Run() {
  std::unique_lock guard(m_lock);
  for (;;) {
    m_change.wait(guard, [this] { return m_bEnds || m_work; });
    if (m_bEnds) return;
    const std::function<void()> work = std::exchange(m_work, nullptr);
    guard.unlock();
    work();
    SetEvent(m_done);
    guard.lock();
  }
}
