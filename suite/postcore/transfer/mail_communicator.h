// All transfers of the open profile. Each runs on a thread of its own, one at a time, and tells the
// registered windows how far it is. The person's settings are read anew for each.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>

#include "platform/classlib/events.h"
#include "suite/postcore/messages/message_mgr.h"
#include "suite/postcore/transfer/communication_status.h"
#include "suite/postcore/transfer/mail_sender.h"
#include "suite/postcore/transfer/server_messages.h"

class CMail;
class CMailServer;
class CMailEngine;
class CWnd;

class EXPORTED CMailCommunicator {
 public:
  CMailCommunicator() = default;
  ~CMailCommunicator() { Uninitialize(); }
  CMailCommunicator(const CMailCommunicator&) = delete;
  CMailCommunicator& operator=(const CMailCommunicator&) = delete;

  void Initialize(MailStoreSession* session, CMailEngine* engine);
  // Cancels what runs and waits for its end; the calling thread's windows stay alive meanwhile, and
  // registered.
  void Uninitialize();

  // --- May a transfer start? ---
  BOOL IsConnectedToInternet();
  void SetConnectedState(BOOL connected);  // from now on nobody else is asked
  BOOL IsCommunicating();
  // No transfer starts until each is taken back. FALSE, and nothing changed, while one runs.
  BOOL DisableCommunication();
  void EnableCommunication();
  BOOL CanConnectAndSendNow() { return IsFree(); }
  BOOL CanConnectAndReceiveNow() { return IsFree(); }
  BOOL CanConnectAndSendAndReceiveNow() { return IsFree(); }
  BOOL CanSendNow() { return IsFreeAndOnline(); }
  BOOL CanReceiveNow() { return IsFreeAndOnline(); }
  BOOL CanSendAndReceiveNow() { return IsFreeAndOnline(); }
  BOOL CanRemoveDeletedMessagesFromServerNow() { return IsFreeAndOnline(); }
  BOOL CanGetMessageHeadersOnServerNow() { return IsFreeAndOnline(); }

  // --- Starting one; nothing happens when it may not. `interactive`: passwords may be asked for
  // ---
  void SendNow();            // also what a server refused for good
  void SendWhenAvailable();  // or as soon as others are done
  void ReceiveNow(BOOL checkOnly, BOOL interactive);
  void SendAndReceiveNow(BOOL interactive);
  void ReceiveSkippedLargeMessagesNow(BOOL interactive);
  void RemoveDeletedMessagesFromServer(BOOL interactive);  // or as soon as others are done
  BOOL GetMessageHeadersOnServer(const char* emailAddress, const char* server, LONG port,
                                 const char* account, const char* password, HWND window);
  // On the caller's thread, also while transfers are disabled; nothing happens while one runs. TRUE
  // when none of them is there any more.
  [[nodiscard]] BOOL DeleteMessagesOnServer(const char* emailAddress, const char* server, LONG port,
                                            const char* account, const char* password,
                                            const CMessageHeaders& headers);
  void CancelCommunication();
  BOOL IsCancelRequested() const { return m_bCancelRequested; }

  // --- Every so often ---
  void StartPeriodicMailCheck(UINT seconds);
  void ChangePeriodicMailCheckTimerInterval(UINT seconds);
  void StopPeriodicMailCheck();
  BOOL PeriodicMailCheckIsRunning() const { return m_pCheck != nullptr; }

  // --- What the windows are told ---
  void RegisterNotificationWnd(CWnd* window) { m_notificationWnds.Add(window); }
  void UnregisterNotificationWnd(CWnd* window) { m_notificationWnds.Remove(window); }
  void SetAskPasswordWnd(CWnd* window) { m_pAskPasswordWnd = window; }
  TCommunicationProgress GetCommunicationState();
  TLastCommunicationStatus GetLastCommunicationStatus();  // of the last one that ended

  // --- For the parts of a transfer ---
  void SendCommunicationStateChangedNotification(EMailCommunicationState state, DWORD counter1,
                                                 DWORD counter2, const CString& text1,
                                                 const CString& text2);
  void StartDownloadProgress(DWORD total);
  void SetBytesTransferred(DWORD bytes);
  BOOL MessageReceived(const char* file, BOOL moreToCome, UserResponseType& answer,
                       CString& messageID, SYSTEMTIME& received, BOOL mayBeStored);
  void NewMailAvailable();
  // When this transfer asked it for mail.
  BOOL HasFailed(const TMailAccount& account) const;
  // The number that the latest message of the Inbox was given, whether it is still there or not.
  BOOL GetLastStoredMessage(DWORD& message);

 private:
  struct TPeriodicCheck;
  using CTransfer = std::function<void(CMail&)>;

  bool IsFree();
  bool IsFreeAndOnline();
  // `afterwards` runs when others may start.
  bool Start(ECommunicationType type, CTransfer transfer, std::function<void()> afterwards = {});
  void Run(ECommunicationType type, const CTransfer& transfer);
  void KeepStatus();
  void StartSending(BOOL byPerson);
  void SendIfPending();
  void Begin();  // with the lock of transfers held
  void End();
  static UINT TransferThread(void* given);
  static UINT PeriodicMailCheckThread(void* given);
  void Tell(UINT message);

  // `byPerson`: he wants all of it to go, and to hear of all that doesn't.
  bool SendAllOutgoingMessages(const CMail& mail, BOOL byPerson);
  void SendAndReceive(CMail& mail);
  void SendMessageOfOutbox(const CMail& mail, DWORD message, DWORD number, BOOL moreToCome);
  bool ReceiveFromAllIncomingServers(CMail& mail, BOOL checkOnly);
  // False: cancelled.
  bool ReceiveFromPrimaryAccount(CMail& mail, BOOL checkOnly);
  bool ReceiveFromServer(CMail& mail, CMailServer& server, BOOL checkOnly);
  void ReceiveSkippedMessages(CMail& mail, const std::vector<TReceiveServerResult>& skipped);
  TReceiveServerResult ReceiveFrom(TMailAccount account, const TReceiveOptions& options);
  bool AskForNewPassword(TMailAccount& account);
  bool RemoveDeletedMessagesFromAllServers(const CMail& mail);

  MailStoreSession* m_pSession = nullptr;
  CMailEngine* m_pEngine = nullptr;
  CNotificationWnds m_notificationWnds;
  CWnd* m_pAskPasswordWnd = nullptr;

  CCriticalSection m_lockConnected;
  BOOL m_bConnectedStateKnown = FALSE;
  BOOL m_bConnected = FALSE;

  CCriticalSection m_lockTransfer;  // who may start one
  BOOL m_bCommunicating = FALSE;
  unsigned m_uDisableCount = 0;
  BOOL m_bSendPending = FALSE;
  std::atomic<bool> m_bRemovePending = false;
  unsigned m_uThreads = 0;  // one may still tell the person something when the next one runs
  CEvent m_idle{TRUE, TRUE};
  std::atomic<bool> m_bCancelRequested = false;
  BOOL m_bInteractive = FALSE;
  BOOL m_bNewMailNotified = FALSE;
  UserResponseType m_eAddressAnswer = answerYes;  // of this send pass
  std::set<DWORD> m_toldUnsent;                   // the letters that the person knows to wait
  CEvent m_sendingMoves{FALSE, FALSE};
  CEvent m_sendingEnded{FALSE, TRUE};
  std::set<std::pair<CString, LONG>> m_notReached;  // the last time that they were asked for mail
  // The servers that this pass needn't try again, with what became of the first letter.
  std::map<std::pair<CString, LONG>, TUnsentMessage> m_unavailable;

  CMailReceiver m_MailReceiver{m_bCancelRequested};
  CMailSender m_MailSender;
  CMailDeleter m_MailDeleter{m_bCancelRequested};
  CMailHeaderReceiver m_MailHeaderReceiver{m_bCancelRequested};
  TLastCommunicationStatus m_status;  // of the transfer that runs, on its thread
  std::shared_ptr<TPeriodicCheck> m_pCheck;

  CCriticalSection m_lockProgress;  // what the windows are told
  TCommunicationProgress m_progress;
  TLastCommunicationStatus m_lastStatus;
};
