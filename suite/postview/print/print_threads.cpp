/*
 * Prints in the background with two threads. AddJob appends to the list under the lock and wakes
 * the queue thread, whose OnIdle takes one job when the printer is ready and passes it on as a
 * posted message. The print thread handles that message with its own printing window and calls
 * PrinterIsReady at the end, which wakes the queue for the next job. m_bPrinterReady keeps a
 * second job from being handed over before that.
 */
#include "suite/postview/print/print_threads.h"

#include "suite/basekit/basekit.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"

IMPLEMENT_DYNCREATE(CPrintThread, CWinThread)
IMPLEMENT_DYNCREATE(CPrintQueueThread, CWinThread)

namespace {

const UINT& printMessageNumber() {
  static const UINT number = RegisterWindowMessage("OHPrintMessage");
  return number;
}

// Ends a thread and serves the caller's own messages until it has gone.
void endThread(CWinThread& thread) {
  thread.PostThreadMessage(WM_QUIT, 0, 0);
  MsgWaitAndDispatchSingle(thread.m_hThread, INFINITE);
}

}  // namespace

// ---- Printing ----------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CPrintThread, CWinThread)
ON_REGISTERED_THREAD_MESSAGE(printMessageNumber(), &CPrintThread::OnPrintMessage)
END_MESSAGE_MAP()

BOOL CPrintThread::InitInstance() {
  const BOOL made = m_printer.CreatePrintWindow();
  // Set even if the window wasn't made, because the starter waits for this event without a time
  // limit.
  SetEvent(m_hStarted);
  return made;
}

int CPrintThread::ExitInstance() {
  if (m_printer.m_hWnd) m_printer.DestroyWindow();
  return CWinThread::ExitInstance();
}

void CPrintThread::Print(const CPrintJob& job) {
  PostThreadMessage(printMessageNumber(), job.m_dwFolderID, LPARAM{job.m_dwMessageID});
}

void CPrintThread::OnPrintMessage(WPARAM folder, LPARAM message) {
  // When printing didn't begin, the end is reported here; otherwise that is left to the callback
  // given to m_printer. Without a report m_bPrinterReady would stay FALSE and the queue would
  // stand still.
  if (!m_printer.PrintMessage(static_cast<DWORD>(folder), static_cast<DWORD>(message))) Finished();
}

void CPrintThread::Finished() { m_pQueue->PrinterIsReady(); }

// ---- The queue ---------------------------------------------------------------------------------

BOOL CPrintQueueThread::InitInstance() {
  m_progress.Create(CWnd::GetDesktopWindow());
  m_pPrinter = static_cast<CPrintThread*>(AfxBeginThread(
      RUNTIME_CLASS(CPrintThread), THREAD_PRIORITY_BELOW_NORMAL, 0, CREATE_SUSPENDED));
  if (!m_pPrinter) {
    // There is no print thread to set the event now, and the starter would wait forever.
    SetEvent(m_hStarted);
    return FALSE;
  }
  m_pPrinter->m_bAutoDelete = FALSE;
  // The event is passed on, so the starter goes on only after the print thread has tried to make
  // its window.
  m_pPrinter->SetEvents(m_hStarted, this);
  m_pPrinter->ResumeThread();
  return TRUE;
}

int CPrintQueueThread::ExitInstance() {
  // A window can only be destroyed by the thread that made it, so it is done here and not by the
  // one that stops the queue.
  if (m_progress.m_hWnd) m_progress.DestroyWindow();
  if (m_pPrinter) {
    // The print thread calls back into this object, so it must have ended before this one goes.
    endThread(*m_pPrinter);
    delete m_pPrinter;
  }
  return CWinThread::ExitInstance();
}

bool CPrintQueueThread::AddJob(DWORD folder, DWORD message) {
  {
    const CSingleLock lock(&m_lock, TRUE);
    m_jobs.push_back({folder, message});
  }
  WakeUp();
  return true;
}

void CPrintQueueThread::PrinterIsReady() {
  // Asked before the lock is taken, so AddJob needn't wait for the list of printers.
  const bool hasPrinter = !platform::printers().empty();
  {
    const CSingleLock lock(&m_lock, TRUE);
    m_bPrinterReady = TRUE;
    if (!hasPrinter) m_jobs.clear();  // the person was told, and needn't be for each of them
  }
  WakeUp();
}

// Each job and each printed message wake the thread, so it needs no turns in between.
BOOL CPrintQueueThread::OnIdle(LONG count) {
  CWinThread::OnIdle(count);
  const CSingleLock lock(&m_lock, TRUE);
  if (!m_bPrinterReady) return FALSE;
  // Only waiting jobs are dropped. What the printer already has goes on.
  if (m_progress.IsCancelRequested()) m_jobs.clear();
  if (m_jobs.empty()) {
    HideProgress();
    return FALSE;
  }
  const CPrintJob job = m_jobs.front();
  m_jobs.pop_front();
  m_bPrinterReady = FALSE;
  // Counted after the removal: of three waiting jobs one is handed over and 2 are shown as
  // remaining.
  HandOver(job, m_jobs.size());
  return FALSE;
}

void CPrintQueueThread::HandOver(const CPrintJob& job, std::size_t remaining) {
  CMessageInfo* found = nullptr;
  if (GetMessageMgr().GetMessageInfo(job.m_dwFolderID, job.m_dwMessageID, found)) {
    const std::unique_ptr<CMessageInfo> info(found);
    CString title;
    title.Format(CString(MAKEINTRESOURCE(IDS_PRINTING_SUBJECT)), info->m_strSubject.GetString());
    m_progress.SetTitleLine(title);
  }
  m_pPrinter->Print(job);
  // The last job needs no window, so a single message is printed without one appearing.
  if (remaining == 0) return HideProgress();
  CString queue;
  queue.Format(CString(MAKEINTRESOURCE(IDS_PRINT_REMAINING)), static_cast<LONG>(remaining));
  m_progress.SetQueueLine(queue);
  if (m_progress.IsWindowVisible()) return;
  m_progress.CenterWindow();
  m_progress.ShowWindow(SW_SHOWNOACTIVATE);
  m_progress.UpdateWindow();
}

void CPrintQueueThread::HideProgress() {
  if (!m_progress.m_hWnd || !m_progress.IsWindowVisible()) return;
  m_progress.ShowWindow(SW_HIDE);
  m_progress.Reset();
}
