/*
 * Runs mail transfers one at a time, nearly all on worker threads. Start claims the single place
 * under m_lockTransfer, Run loads the settings, does the work, keeps the outcome and frees the
 * place, and End reports the thread gone after the person has been told the rest. A wish to send
 * or remove that can't be met yet waits in a flag that Run looks at as it ends. Other threads read
 * progress and results as copies under m_lockProgress. No transfer starts before Initialize.
 */
#include "suite/postcore/transfer/mail_communicator.h"

#include <algorithm>

#include "platform/windows/framework/framework.h"
#include "suite/basekit/basekit.h"
#include "suite/connclient/connclient.h"
#include "suite/pathkit/pathkit.h"
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/persons/person_questions.h"
#include "suite/postcore/store/store_folder.h"

// The thread that looks for mail every so often has its own hold on this, so that a check that is
// started anew has nothing to do with the one that is ending.
struct CMailCommunicator::TPeriodicCheck {
  explicit TPeriodicCheck(DWORD milliseconds) : m_dwMilliseconds(milliseconds) {}

  std::atomic<DWORD> m_dwMilliseconds;
  CEvent m_changed{FALSE, FALSE};
  CEvent m_stop{FALSE, TRUE};
  CEvent m_ended{FALSE, TRUE};
};

namespace {

constexpr DWORD shortestCheck = 1000;

// Never less than a second: 0 gives 1000 ms, not a wait that ends at once, and 300 gives 300000.
DWORD intervalFor(UINT seconds) { return std::max<DWORD>(seconds * 1000, shortestCheck); }

template <class Context>
void startThread(AFX_THREADPROC procedure, Context context) {
  // On the heap, as the caller may return before the thread reads it; the procedure deletes it.
  // Without a thread, a transfer runs here to its end before this returns.
  auto* const given = new Context(std::move(context));
  if (!AfxBeginThread(procedure, given)) {
    procedure(given);  // rather late than never
  }
}

}  // namespace

// --- Life ---

void CMailCommunicator::Initialize(MailStoreSession* session, CMailEngine* engine) {
  m_pSession = session;
  m_pEngine = engine;
}

void CMailCommunicator::Uninitialize() {
  if (!m_pEngine) return;
  const CLogTraceCall trace("CMailCommunicator::Uninitialize()");
  StopPeriodicMailCheck();
  {
    const CSingleLock lock(&m_lockTransfer, TRUE);
    // Must come before the cancelling: the transfer that ends, or another thread, could otherwise
    // start the next one while this waits.
    ++m_uDisableCount;  // nothing new begins
    m_bSendPending = FALSE;
    m_bRemovePending = false;
  }
  CancelCommunication();
  // m_idle is set by the last End, so boxes before the person are waited for too. Messages are
  // dispatched meanwhile: a transfer may be in a SendMessage to this thread, and neither would go
  // on.
  MsgWaitAndDispatchSingle(m_idle, INFINITE);
  const CSingleLock lock(&m_lockTransfer, TRUE);
  --m_uDisableCount;
  m_status = TLastCommunicationStatus();
  KeepStatus();
  m_pSession = nullptr;
  m_pEngine = nullptr;
}

// --- May a transfer start? ---

BOOL CMailCommunicator::IsConnectedToInternet() {
  const CSingleLock lock(&m_lockConnected, TRUE);
  if (!m_bConnectedStateKnown) {
    COHEnumConnData connections;
    if (!connections.Load(CLSID_ActiveRASConnections)) return FALSE;
    m_bConnected = connections.IsConnected();
    m_bConnectedStateKnown = TRUE;
  }
  return m_bConnected;
}

void CMailCommunicator::SetConnectedState(BOOL connected) {
  const CSingleLock lock(&m_lockConnected, TRUE);
  m_bConnected = connected;
  m_bConnectedStateKnown = TRUE;
}

BOOL CMailCommunicator::IsCommunicating() {
  const CSingleLock lock(&m_lockTransfer, TRUE);
  return m_bCommunicating;
}

BOOL CMailCommunicator::DisableCommunication() {
  const CSingleLock lock(&m_lockTransfer, TRUE);
  if (m_bCommunicating) return FALSE;
  ++m_uDisableCount;
  return TRUE;
}

void CMailCommunicator::EnableCommunication() {
  {
    const CSingleLock lock(&m_lockTransfer, TRUE);
    // One call too many leaves 0 and doesn't wrap round to a huge count that would block the
    // transfers.
    if (m_uDisableCount > 0) --m_uDisableCount;
  }
  SendIfPending();
}

bool CMailCommunicator::IsFree() {
  const CSingleLock lock(&m_lockTransfer, TRUE);
  return m_pEngine && m_uDisableCount == 0 && !m_bCommunicating;
}

bool CMailCommunicator::IsFreeAndOnline() {
  return IsFree() && IsConnectedToInternet() && !GetOfflineMode();
}

// --- Running one ---

void CMailCommunicator::Begin() {
  m_bCommunicating = TRUE;
  m_bCancelRequested = false;
  // Counted apart from m_bCommunicating: one thread may still show a box while the next transfer
  // runs. The count is then 2, and only the second End sets m_idle.
  ++m_uThreads;
  m_idle.ResetEvent();
}

void CMailCommunicator::End() {
  const CSingleLock lock(&m_lockTransfer, TRUE);
  if (--m_uThreads == 0) m_idle.SetEvent();
}

bool CMailCommunicator::Start(ECommunicationType type, CTransfer transfer,
                              std::function<void()> afterwards) {
  // Asks about the connection without holding the lock. What counts is the look below, under the
  // lock, which IsFree may take again on the same thread.
  if (!IsFreeAndOnline()) return false;
  {
    const CSingleLock lock(&m_lockTransfer, TRUE);
    if (!IsFree()) return false;  // another thread was faster
    Begin();
    // Whatever waits in the Outbox goes along.
    if (type == sendCommunication || type == sendAndReceiveCommunication) m_bSendPending = FALSE;
  }
  // End must come last: once m_idle is set, Uninitialize may return and the object may go.
  startThread(TransferThread, std::function<void()>([this, type, transfer, afterwards] {
                Run(type, transfer);
                if (afterwards) afterwards();
                End();
              }));
  return true;
}

UINT CMailCommunicator::TransferThread(void* given) {
  const std::unique_ptr<std::function<void()>> run(static_cast<std::function<void()>*>(given));
  (*run)();
  return 0;
}

void CMailCommunicator::Run(ECommunicationType type, const CTransfer& transfer) {
  m_status = TLastCommunicationStatus();
  m_status.m_eType = type;
  m_status.m_odtStarted = COleDateTime::GetCurrentTime();
  SendCommunicationStateChangedNotification(communicationStarted, 0, 0, "", "");
  {
    CMail mail;
    mail.Load(m_pEngine->GetCurrentProfileName());
    transfer(mail);
  }
  // What is needed later is copied before m_bCommunicating falls; from then on another transfer
  // may begin and clear m_status.
  KeepStatus();
  const BOOL isDelivered =
      m_status.m_dwSent > 0 && m_status.m_bSendCompleted && !m_status.m_nSendError;
  const CString profile = m_pEngine->GetCurrentProfileName();
  const std::vector<TUnsentMessage> unsent = m_status.m_unsent;
  const std::vector<CString> ruleFailures = m_pEngine->GetMessageMgr().TakeRuleFailures();
  {
    const CSingleLock lock(&m_lockTransfer, TRUE);
    m_bCommunicating = FALSE;
  }
  SendCommunicationStateChangedNotification(communicationIdle, 0, 0, "", "");
  SendIfPending();
  // When SendIfPending has just begun a transfer, this start is refused, but the flag stays set,
  // and the end of that transfer comes back to it.
  if (m_bRemovePending) RemoveDeletedMessagesFromServer(FALSE);
  // Mail goes on coming and going while the box waits for the person.
  if (!ruleFailures.empty()) tellRuleFailures(ruleFailures);
  if (!unsent.empty()) tellUnsent(unsent);
  if (isDelivered) confirmDelivery(profile);
}

void CMailCommunicator::KeepStatus() {
  const CSingleLock lock(&m_lockProgress, TRUE);
  m_lastStatus = m_status;
}

void CMailCommunicator::CancelCommunication() {
  if (!IsCommunicating()) return;
  const CLogTraceCall trace("CMailCommunicator::CancelCommunication()");
  // Set first, so that what runs between two workers sees it too. Nobody is waited for here.
  m_bCancelRequested = true;
  const auto cancel = [](auto& worker, const char* name) {
    if (!worker.IsBusy()) return;
    CLogTrace::sTrace(1, "About to call %s.Cancel()", name);
    worker.Cancel();
  };
  cancel(m_MailSender, "m_MailSender");
  cancel(m_MailReceiver, "m_MailReceiver");
  cancel(m_MailDeleter, "m_MailDeleter");
  cancel(m_MailHeaderReceiver, "m_MailHeaderReceiver");
}

void CMailCommunicator::StartSending(BOOL byPerson) {
  Start(sendCommunication, [this, byPerson](CMail& mail) {
    m_status.m_bCancelled = !SendAllOutgoingMessages(mail, byPerson);
  });
}

void CMailCommunicator::SendNow() { StartSending(TRUE); }

void CMailCommunicator::SendWhenAvailable() {
  if (!IsConnectedToInternet()) return;
  {
    const CSingleLock lock(&m_lockTransfer, TRUE);
    // Set before the attempt: Start clears it under the same lock when a sending transfer begins.
    // If Start refuses, the wish is still there for the end of Run or for EnableCommunication.
    m_bSendPending = TRUE;  // until a transfer that sends begins
  }
  StartSending(FALSE);
}

void CMailCommunicator::SendIfPending() {
  {
    const CSingleLock lock(&m_lockTransfer, TRUE);
    if (!m_bSendPending) return;
  }
  StartSending(FALSE);
}

void CMailCommunicator::ReceiveNow(BOOL checkOnly, BOOL interactive) {
  Start(receiveCommunication, [this, checkOnly, interactive](CMail& mail) {
    // Set on the transfer's thread, so a refused call can't change it for the transfer that is
    // running.
    m_bInteractive = interactive;
    ReceiveFromAllIncomingServers(mail, checkOnly);
  });
}

void CMailCommunicator::SendAndReceiveNow(BOOL interactive) {
  Start(sendAndReceiveCommunication, [this, interactive](CMail& mail) {
    m_bInteractive = interactive;
    SendAndReceive(mail);
  });
}

// Letters go first, so that one to oneself comes back at once. But no new mail waits for a server
// that is silent: then both go on side by side.
void CMailCommunicator::SendAndReceive(CMail& mail) {
  constexpr DWORD longestSilence = 3000;
  // Still set from the pass before, it would end the wait below at once.
  m_sendingEnded.ResetEvent();
  startThread(TransferThread, std::function<void()>([this] {
                CMail settings;
                settings.Load(m_pEngine->GetCurrentProfileName());
                SendAllOutgoingMessages(settings, FALSE);
                m_sendingEnded.SetEvent();
              }));
  const HANDLE events[] = {m_sendingEnded, m_sendingMoves};
  DWORD result = WAIT_FAILED;
  do {
    // Each sign of progress sets m_sendingMoves and starts the three seconds anew: a large letter
    // that moves every second is waited for to its end, a server silent for three seconds is not.
    result = WaitForMultipleObjects(2, events, FALSE, longestSilence);
  } while (result == WAIT_OBJECT_0 + 1);
  if (!m_bCancelRequested) ReceiveFromAllIncomingServers(mail, FALSE);
  // Sending may have ended while mail was received, hence the second look. If not, this waits: the
  // side thread isn't counted in m_uThreads, and Run mustn't go on while it works on this object.
  if (result == WAIT_TIMEOUT && WaitForSingleObject(m_sendingEnded, 0) == WAIT_TIMEOUT) {
    SendCommunicationStateChangedNotification(communicationSending, 0, 0, mail.GetOutServer(), "");
    WaitForSingleObject(m_sendingEnded, INFINITE);
  }
  m_status.m_bCancelled = m_status.m_bCancelled || m_bCancelRequested;
}

void CMailCommunicator::ReceiveSkippedLargeMessagesNow(BOOL interactive) {
  std::vector<TReceiveServerResult> skipped;
  if (!IsFree()) return;
  // With skipped counts of 0, 2 and 0 only the middle server is asked. The list is copied before
  // the transfer starts, and when it is empty none starts.
  std::ranges::copy_if(GetLastCommunicationStatus().m_results, std::back_inserter(skipped),
                       [](const TReceiveServerResult& result) { return result.m_dwSkipped > 0; });
  if (skipped.empty()) return;
  Start(receiveCommunication, [this, interactive, skipped](CMail& mail) {
    m_bInteractive = interactive;
    ReceiveSkippedMessages(mail, skipped);
  });
}

void CMailCommunicator::RemoveDeletedMessagesFromServer(BOOL interactive) {
  // Stays set when Start refuses; Run then tries again as it ends, without asking for passwords.
  m_bRemovePending = true;  // until one reads the list
  Start(removeCommunication, [this, interactive](CMail& mail) {
    m_bInteractive = interactive;
    RemoveDeletedMessagesFromAllServers(mail);
  });
}

BOOL CMailCommunicator::GetMessageHeadersOnServer(const char* emailAddress, const char* server,
                                                  LONG port, const char* account,
                                                  const char* password, HWND window) {
  const TMailAccount mailAccount{emailAddress, server, port, account, password};
  // Shared, because both functions are copied on their way to the thread: the first writes it, the
  // second sends it to the window, 1 for failure.
  const auto isFailed = std::make_shared<BOOL>(FALSE);
  return Start(
      headersCommunication,
      [this, mailAccount, window, isFailed](CMail&) {
        *isFailed = !m_MailHeaderReceiver.ListHeaders(mailAccount, window);
      },
      [window, isFailed] { SendMessage(window, WM_MAIL_SERVER_HEADERS_DONE, *isFailed != 0, 0); });
}

BOOL CMailCommunicator::DeleteMessagesOnServer(const char* emailAddress, const char* server,
                                               LONG port, const char* account, const char* password,
                                               const CMessageHeaders& headers) {
  {
    const CSingleLock lock(&m_lockTransfer, TRUE);
    // Claims the place itself, as Start would refuse while transfers are disabled. Without the End
    // below m_idle would stay unset and Uninitialize wait for ever.
    if (!m_pEngine || m_bCommunicating) return FALSE;
    Begin();
  }
  BOOL isDone = FALSE;
  Run(headersCommunication, [&](CMail&) {
    isDone = m_MailHeaderReceiver.DeleteHeaders({emailAddress, server, port, account, password},
                                                headers);
  });
  End();
  return isDone;
}

// --- Every so often ---

void CMailCommunicator::StartPeriodicMailCheck(UINT seconds) {
  if (m_pCheck) {
    ChangePeriodicMailCheckTimerInterval(seconds);
    return;
  }
  m_pCheck = std::make_shared<TPeriodicCheck>(intervalFor(seconds));
  // The thread casts its pointer back to exactly this kind of pair, so the two must change
  // together.
  startThread(PeriodicMailCheckThread, std::pair(this, m_pCheck));
}

void CMailCommunicator::ChangePeriodicMailCheckTimerInterval(UINT seconds) {
  // exchange gives the old length: from 300 to 300 seconds the wait goes on undisturbed, from 300
  // to 600 it starts anew with the full 600.
  if (m_pCheck && m_pCheck->m_dwMilliseconds.exchange(intervalFor(seconds)) != intervalFor(seconds))
    m_pCheck->m_changed.SetEvent();
}

void CMailCommunicator::StopPeriodicMailCheck() {
  const CLogTraceCall trace("CMailCommunicator::StopPeriodicMailCheck()");
  const std::shared_ptr<TPeriodicCheck> check = std::exchange(m_pCheck, nullptr);
  if (!check) return;
  check->m_stop.SetEvent();
  MsgWaitAndDispatchSingle(check->m_ended, INFINITE);
}

UINT CMailCommunicator::PeriodicMailCheckThread(void* given) {
  const CLogTraceCall trace("CMailCommunicator::PeriodicMailCheckThread()");
  using CContext = std::pair<CMailCommunicator*, std::shared_ptr<TPeriodicCheck>>;
  const std::unique_ptr<CContext> context(static_cast<CContext*>(given));
  const auto& [communicator, check] = *context;
  const HANDLE events[] = {check->m_changed, check->m_stop};
  for (;;) {
    // The wait is the clock, so the first check comes after one full interval. A change of length
    // leads round the loop and starts a new wait.
    const DWORD result = WaitForMultipleObjects(2, events, FALSE, check->m_dwMilliseconds);
    if (result == WAIT_TIMEOUT) {
      communicator->SendAndReceiveNow(FALSE);  // nothing happens when it may not start
    } else if (result != WAIT_OBJECT_0) {
      break;
    }
  }
  check->m_ended.SetEvent();
  return 0;
}

// --- What the windows are told ---

void CMailCommunicator::Tell(UINT message) {
  for (const HWND window : m_notificationWnds.Get())
    m_pEngine->ProduceMessage(window, message, 0, 0);
}

TLastCommunicationStatus CMailCommunicator::GetLastCommunicationStatus() {
  const CSingleLock lock(&m_lockProgress, TRUE);
  return m_lastStatus;
}

TCommunicationProgress CMailCommunicator::GetCommunicationState() {
  const CSingleLock lock(&m_lockProgress, TRUE);
  return m_progress;
}

void CMailCommunicator::SendCommunicationStateChangedNotification(EMailCommunicationState state,
                                                                  DWORD counter1, DWORD counter2,
                                                                  const CString& text1,
                                                                  const CString& text2) {
  {
    const CSingleLock lock(&m_lockProgress, TRUE);
    m_progress = {state, counter1, counter2, text1, text2, 0, 0};
  }
  // Tells SendAndReceive that something moves. The lock is free again, so a window can ask for the
  // progress while it is being told.
  m_sendingMoves.SetEvent();
  Tell(WM_MAIL_COMMUNICATION_STATE_CHANGED);
}

void CMailCommunicator::StartDownloadProgress(DWORD total) {
  const CSingleLock lock(&m_lockProgress, TRUE);
  m_progress.m_dwBytesTransferred = 0;
  m_progress.m_dwBytesExpected = total;
}

void CMailCommunicator::SetBytesTransferred(DWORD bytes) {
  const CSingleLock lock(&m_lockProgress, TRUE);
  m_progress.m_dwBytesTransferred = bytes;
  m_sendingMoves.SetEvent();
}

BOOL CMailCommunicator::MessageReceived(const char* file, BOOL moreToCome, UserResponseType& answer,
                                        CString& messageID, SYSTEMTIME& received,
                                        BOOL mayBeStored) {
  if (!m_pEngine->GetMessageMgr().MessageReceived(file, moreToCome, answer, messageID, received,
                                                  mayBeStored))
    return FALSE;
  if (!std::exchange(m_bNewMailNotified, TRUE)) Tell(WM_MAIL_NEW_MAIL);
  return TRUE;
}

BOOL CMailCommunicator::GetLastStoredMessage(DWORD& message) {
  // The store call names no folder and answers for the one that is open, so `inbox` has to live
  // until it returns.
  const CStoreFolder inbox(m_pSession, m_pEngine->GetMailFolderTree().GetInboxFolderID());
  return inbox.IsOpen() && MailStore_GetLastMessage(m_pSession, &message) == 0;
}

void CMailCommunicator::NewMailAvailable() { Tell(WM_MAIL_NEW_MAIL_AVAILABLE); }
