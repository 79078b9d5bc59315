// The threads that print in the background. One keeps the messages that wait and tells the person
// about them, the other prints one at a time.
#pragma once

#include <deque>

#include "suite/postview/print/html_print_mgr.h"
#include "suite/postview/print/print_progress_dialog.h"

class CPrintQueueThread;

struct CPrintJob {
  DWORD m_dwFolderID;
  DWORD m_dwMessageID;
};

class CPrintThread : public CWinThread {
  DECLARE_DYNCREATE(CPrintThread)
 public:
  // Before it starts.
  void SetEvents(HANDLE started, CPrintQueueThread* queue) {
    m_hStarted = started;
    m_pQueue = queue;
  }
  void Print(const CPrintJob& job);  // on any thread

 protected:
  CPrintThread() : m_printer([this] { Finished(); }) {}

  BOOL InitInstance() override;
  int ExitInstance() override;
  void OnPrintMessage(WPARAM folder, LPARAM message);
  DECLARE_MESSAGE_MAP()

 private:
  void Finished();

  HANDLE m_hStarted;
  CPrintQueueThread* m_pQueue = nullptr;
  CHTMLPrintMgr m_printer;
};

class CPrintQueueThread : public CWinThread {
  DECLARE_DYNCREATE(CPrintQueueThread)
 public:
  void SetStartEvent(HANDLE started) { m_hStarted = started; }  // before it starts

  // On any thread
  bool AddJob(DWORD folder, DWORD message);
  void PrinterIsReady();

 protected:
  CPrintQueueThread() = default;

  BOOL InitInstance() override;
  BOOL OnIdle(LONG count) override;
  int ExitInstance() override;

 private:
  void HandOver(const CPrintJob& job, std::size_t remaining);
  void HideProgress();
  void WakeUp() { PostThreadMessage(WM_NULL, 0, 0); }

  HANDLE m_hStarted;
  CCriticalSection m_lock;
  std::deque<CPrintJob> m_jobs;
  BOOL m_bPrinterReady = TRUE;
  CPrintProgressDlg m_progress;
  CPrintThread* m_pPrinter = nullptr;
};
