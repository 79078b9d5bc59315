/*
 * Keeps the one queue thread: the first job starts it, later jobs go to the same thread, and
 * stopping it waits until it has gone.
 */
#include "suite/postview/print/print_queue.h"

#include "platform/classlib/events.h"
#include "suite/basekit/basekit.h"
#include "suite/postview/print/print_threads.h"

namespace {

CPrintQueueThread* thread = nullptr;  // from the first job on; of the main thread

// Once it returns, the printing window is there.
void StartPrintQueueThread() {
  auto* const started = static_cast<CPrintQueueThread*>(AfxBeginThread(
      RUNTIME_CLASS(CPrintQueueThread), THREAD_PRIORITY_LOWEST, 0, CREATE_SUSPENDED));
  if (!started) return;
  // The object has to outlive its thread, because the stop waits on its handle and then deletes
  // it.
  started->m_bAutoDelete = FALSE;
  CEvent ready(FALSE, TRUE);
  started->SetStartEvent(ready);
  started->ResumeThread();
  MsgWaitAndDispatchSingle(ready, INFINITE);
  thread = started;
}

}  // namespace

bool QueuePrintJob(DWORD folder, DWORD message) {
  if (!thread) StartPrintQueueThread();
  return thread && thread->AddJob(folder, message);
}

bool StopPrintQueueThread() {
  // Cleared before the wait, so a job queued by a message served meanwhile isn't given to the
  // ending thread.
  CPrintQueueThread* const ending = std::exchange(thread, nullptr);
  if (!ending) return true;
  ending->PostThreadMessage(WM_QUIT, 0, 0);
  MsgWaitAndDispatchSingle(ending->m_hThread, INFINITE);
  delete ending;
  return true;
}
