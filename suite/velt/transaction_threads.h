// The two threads of a transaction.
#pragma once

#include <atomic>

#include "platform/classlib/events.h"
#include "suite/velt/progress_reporter.h"
#include "suite/velt/transaction.h"

// The controller talks with the program's progress object and decides how things go on, the worker
// talks with the server. They take turns, so only one of them uses the transaction at any moment.
class CTransactionThreads {
 public:
  CTransactionThreads(std::unique_ptr<CTransaction> transaction,
                      const std::optional<CLSID>& progressClass);
  // Stops first.
  ~CTransactionThreads();
  CTransactionThreads(const CTransactionThreads&) = delete;
  CTransactionThreads& operator=(const CTransactionThreads&) = delete;

  bool Start();
  // Waits for both threads while the caller's messages are dispatched.
  void Stop();

  // The controller's, signalled when all is over.
  HANDLE GetThread() const { return m_controller; }
  LONG GetResult() const { return m_result; }

 private:
  DWORD Control();
  void RunTransaction(CProgressReporter& progress);
  bool TakeSteps(CProgressReporter& progress);
  void TraceStep() const;
  bool ShowMessage(CProgressReporter& progress);
  void ReportEnd(CProgressReporter& progress, bool stopped);
  DWORD Work();
  // False: the transaction was stopped.
  bool WaitForTurn(CEvent& turn);

  const std::unique_ptr<CTransaction> m_transaction;
  const std::optional<CLSID> m_progressClass;
  CEvent m_stop{FALSE, TRUE};
  CEvent m_controllersTurn;
  CEvent m_workersTurn;
  HANDLE m_controller;
  HANDLE m_worker;
  bool m_done = false;
  std::atomic<LONG> m_result = 0;
};
