/*
 * Runs a transaction on two threads that take turns. The worker performs the steps, which may
 * block on the network, while the controller owns the progress object, shows messages and decides
 * what comes next. m_workersTurn and m_controllersTurn hand over control, and with it the
 * transaction and m_result; m_stop ends the waiting on both sides. The controller reports the end
 * only after the worker has closed the session and exited.
 */
#include "suite/velt/transaction_threads.h"

#include "platform/windows/manager/dialogs/dialogs.h"
#include "suite/basekit/basekit.h"
#include "suite/interfaces/registration_client.h"
#include "suite/velt/resource.h"

namespace {

// The server reports a success in this form too, and numbers that it can't place.
constexpr const char* silentMessages[] = {"ORDER ACCEPTED", "UNKNOWN AREA CODE / PREFIX"};

bool isSilent(const CString& text) {
  // Looks for the phrase anywhere and in any case, so "Order accepted, thank you" is silent too.
  CString upper = text;
  upper.MakeUpper();
  return std::ranges::any_of(silentMessages,
                             [&](const char* silent) { return upper.Find(silent) >= 0; });
}

void showMissingClass(const CLSID& clsid, HRESULT error) {
  CString text;
  text.Format(
      "CoCreateInstance failed for %s.\n(Error = 0x%08lX).\nMake sure IProgress interface is "
      "registered.",
      platform::guidText(clsid), error);
  MessageBox(nullptr, text, "Quorvanta Velt COM Error", MB_ICONSTOP);
}

}  // namespace

CTransactionThreads::CTransactionThreads(std::unique_ptr<CTransaction> transaction,
                                         const std::optional<CLSID>& progressClass)
    : m_transaction(std::move(transaction)), m_progressClass(progressClass) {}

CTransactionThreads::~CTransactionThreads() {
  // Both threads work on this object, so they must be gone before its members are.
  Stop();
  CloseHandle(m_controller);
}

bool CTransactionThreads::Start() {
  const auto run = [](LPVOID threads) {
    return static_cast<CTransactionThreads*>(threads)->Control();
  };
  m_controller = CreateThread(nullptr, 0, run, this, 0, nullptr);
  return m_controller != HANDLE();
}

void CTransactionThreads::Stop() {
  // The event wakes a thread that is waiting for its turn; the call below is for a worker that is
  // inside a step. Waiting for the controller is enough, since it waits for the worker itself.
  m_stop.SetEvent();
  m_transaction->Stop();
  if (!m_controller) return;
  MsgWaitAndDispatchSingle(m_controller, INFINITE);
  _TRACE("*** WorkerThread exited.\n");
}

bool CTransactionThreads::WaitForTurn(CEvent& turn) {
  // m_stop stands first because WaitForMultipleObjects reports the lowest signalled index: if both
  // are set, stopping wins. A failed wait returns false as well.
  const HANDLE handles[] = {m_stop, turn};
  return WaitForMultipleObjects(2, handles, FALSE, INFINITE) == WAIT_OBJECT_0 + 1;
}

// --- The controller ---

DWORD CTransactionThreads::Control() {
  AFX_MANAGE_STATE(AfxGetStaticModuleState());
  CoInitialize(nullptr);
  {
    CProgressReporter progress;
    if (const HRESULT error = progress.Create(m_progressClass); FAILED(error)) {
      m_result = veltInternalFailure;
      // Create can fail only when a class was given, so the optional holds a value here.
      showMissingClass(*m_progressClass, error);
    } else {
      RunTransaction(progress);
    }
  }
  CoUninitialize();
  _TRACE("Leaving Controller Thread (0x%08X)...\n", GetCurrentThreadId());
  return 0;
}

void CTransactionThreads::RunTransaction(CProgressReporter& progress) {
  const auto run = [](LPVOID threads) {
    return static_cast<CTransactionThreads*>(threads)->Work();
  };
  m_worker = CreateThread(nullptr, 0, run, this, 0, nullptr);
  bool stopped = false;
  if (m_worker) {
    _TRACE("Just started worker thread!!!\n");
    stopped = !TakeSteps(progress);
    // The worker may still be finishing a step or closing the session; m_result and the message
    // are final only after this.
    WaitForSingleObject(m_worker, INFINITE);
    CloseHandle(m_worker);
  } else {
    m_result = veltInternalFailure;
  }
  // An error that the last step returned is kept, so a stop doesn't hide it.
  if (stopped && m_result == 0) m_result = veltCancelled;
  ReportEnd(progress, stopped);
}

// False means stopped; true means finished or failed, which m_result tells apart.
bool CTransactionThreads::TakeSteps(CProgressReporter& progress) {
  for (bool again = false;;) {
    // A repeated step doesn't announce itself a second time.
    const UINT text = again ? 0 : m_transaction->GetProgressText();
    if (text != 0) progress.Report(veltString(text));
    m_workersTurn.SetEvent();
    if (!WaitForTurn(m_controllersTurn)) {
      _TRACE("Controller Thread Terminating (0x%08X)...\n", GetCurrentThreadId());
      return false;
    }
    // Comes before the check of m_result, so the text of a refusal is shown before the transaction
    // ends.
    again = ShowMessage(progress);
    // The worker has left its loop by itself after an error and needs no further turn.
    if (m_result != 0) return true;
    if (again) continue;
    TraceStep();
    if (!m_transaction->Advance()) break;
  }
  // Set before the event: the worker wakes, sees it and leaves, instead of running a step beyond
  // the end of the list.
  m_done = true;
  m_workersTurn.SetEvent();
  return true;
}

void CTransactionThreads::TraceStep() const {
  static constexpr const char* first[] = {
      "Controller Thread: Socket Connection Established (0x%08X)...\n",
      "Controller Thread: SID/CID exchange completed (0x%08X)...\n"};
  const std::size_t step = m_transaction->GetStep();
  _TRACE("Controller Thread Proceeding (0x%08X)...\n", GetCurrentThreadId());
  if (step < std::size(first))
    _TRACE(first[step], GetCurrentThreadId());
  else
    _TRACE("Controller Thread: Increment substep (%d)...\n", step);
}

// True when the user has answered a question, which the server still waits for.
bool CTransactionThreads::ShowMessage(CProgressReporter& progress) {
  ServerMessage& message = m_transaction->GetMessage();
  if (!(message.flags & progressMessage)) return false;
  if (isSilent(message.text)) {
    message.text.Empty();
    return false;
  }
  // Without a progress object this is true, so a question is answered with "1". The answer to a
  // plain message is dropped.
  const bool yes = progress.Show(message.text, message.flags);
  if (!(message.flags & (progressYesNo | progressOkCancel))) return false;
  m_transaction->Answer(yes);
  return true;
}

void CTransactionThreads::ReportEnd(CProgressReporter& progress, bool stopped) {
  if (m_result == 0) return progress.Done(S_OK);
  if (m_result == veltCancelled && stopped) return progress.Done(E_ABORT);
  ServerMessage& message = m_transaction->GetMessage();
  // Fills in a text for failures that brought none, such as a connection that couldn't be made; an
  // existing text stays.
  message.Explain(IDS_COMMUNICATION_ERROR, m_transaction->GetClient());
  progress.Done(message.IsAccessDenied() ? E_ACCESSDENIED : E_FAIL, message.text,
                message.firstErrorId);
}

// --- The worker ---

DWORD CTransactionThreads::Work() {
  AFX_MANAGE_STATE(AfxGetStaticModuleState());
  _TRACE("Entering Worker Thread (0x%08X)...\n", GetCurrentThreadId());
  LONG result = 0;
  while (result == 0 && WaitForTurn(m_workersTurn) && !m_done) {
    _TRACE("Worker Thread Proceeding (0x%08X)...\n", GetCurrentThreadId());
    result = m_transaction->RunStep();
    // Written before the event is set, because the controller reads it as soon as it has its turn.
    m_result = result;
    m_controllersTurn.SetEvent();
  }
  const bool stopped = WaitForSingleObject(m_stop, 0) == WAIT_OBJECT_0;
  if (stopped) _TRACE("Worker Thread Terminating (0x%08X)...\n", GetCurrentThreadId());
  if (m_done)
    _TRACE("Worker Thread completed its charter successfully (0x%08X). Closing...\n",
           GetCurrentThreadId());
  // After a stop, veltCancelled makes Close skip the wait for the server's reply, so whoever
  // called Stop isn't held up by it.
  m_transaction->Close(stopped ? LONG{veltCancelled} : result);
  _TRACE("Leaving Worker Thread (0x%08X)...\n", GetCurrentThreadId());
  return 0;
}
