// What a transfer does, on its own thread.
#include <algorithm>

#include "platform/windows/framework/framework.h"
#include "suite/basekit/basekit.h"
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/persons/person_questions.h"
#include "suite/postcore/resource.h"
#include "suite/postcore/transfer/mail_communicator.h"

namespace {

TMailAccount primaryAccount(const CMail& mail) {
  // The order of the values must match the fields of TMailAccount, as nothing but their position
  // assigns them. The same holds for accountOf below.
  return {mail.GetSTR(CProfile::EmailAddress), mail.GetInServer(),
          static_cast<LONG>(mail.GetInServerPort()), mail.GetSTR(CProfile::PrimEmailID),
          mail.GetSTR(CProfile::PW2, TRUE)};
}

TMailAccount accountOf(const CMailServer& server) {
  return {server.GetEmailAddress(), server.GetIncomingServer(),
          static_cast<LONG>(server.GetPortNumber()), server.GetAccountName(),
          server.GetAccountPassword()};
}

struct TOutgoingServer {
  CString m_strServer;
  CString m_strAddress;
  LONG m_nPort;
};

// A message goes out by the server of the account that it is from.
TOutgoingServer serverFor(const CMail& mail, const MAILSTORE_BIN& message) {
  // A message without a sender gives an empty string, which the loop never matches, not even with
  // an account whose address is empty.
  const CString sender = message.sender ? message.sender->address : nullptr;
  for (int i = 0; i < mail.GetServers().GetSize(); ++i) {
    const CMailServer& server = mail.GetServers()[i];
    if (!sender.IsEmpty() && server.GetEmailAddress().CompareNoCase(sender) == 0) {
      return {server.GetOutgoingServer(), server.GetEmailAddress(),
              static_cast<LONG>(server.GetSMTPPortNumber())};
    }
  }
  // No further account has this address, so the primary account's server is used.
  return {mail.GetOutServer(), mail.GetSTR(CProfile::EmailAddress),
          static_cast<LONG>(mail.GetOutServerPort())};
}

// A server that refuses to talk at all may do so tomorrow; what it says of one letter stays true.
TUnsentMessage reasonOf(const CMailSender& sender, const CString& subject) {
  const int error = sender.GetLastError();
  const CString refusal = sender.GetRefusal();
  // In SMTP a code that starts with 5 is permanent and one that starts with 4 is temporary. A
  // recipient refused with "550 unknown" waits for the person, one refused with "450 busy"
  // doesn't.
  const BOOL isForGood = refusal.Left(1) == "5";
  BOOL waitsForPerson = FALSE;
  switch (error) {
    case SMTP_SENDER_REFUSED:
    case SMTP_RECIPIENT_REFUSED:  // without a word when it is no address at all
      waitsForPerson = isForGood || refusal.IsEmpty();
      break;
    case SMTP_BAD_MESSAGE:
      waitsForPerson = isForGood;
      break;
    case SMTP_TOO_LARGE:
    case SMTP_MAY_HAVE_GONE:
      // These wait whatever the server said: a letter that is too large doesn't shrink, and one
      // that may have gone could arrive twice if it were sent again.
      waitsForPerson = TRUE;
      break;
    default:
      break;
  }
  return {subject, error, refusal, sender.GetRefusedRecipients(), waitsForPerson};
}

}  // namespace

// --- Sending ---

bool CMailCommunicator::SendAllOutgoingMessages(const CMail& mail, BOOL byPerson) {
  CMessageMgr& messages = m_pEngine->GetMessageMgr();
  m_status.m_bSendAttempted = TRUE;
  // Reset for each pass, then shared by all its messages through MessageSent.
  m_eAddressAnswer = answerYes;
  m_status.m_strOutgoingServer = mail.GetOutServer();
  // Servers are remembered as unavailable for one pass only, so the next pass tries them again.
  m_unavailable.clear();
  SendCommunicationStateChangedNotification(communicationSending, 0, 0, mail.GetOutServer(), "");
  CDWordArray waiting;
  // m_toldUnsent keeps repeated passes from reporting the same message again and again. When the
  // person asks for sending, each failure is news once more.
  if (byPerson) m_toldUnsent.clear();
  messages.FileSentMessagesOfOutbox();  // what an earlier pass couldn't
  if (!messages.MarkAllDraftsInOutboxAsReadyToSend(byPerson))
    m_status.m_nSendError = SMTP_FILE_NOT_WRITTEN;
  // The numbers are collected before the first message goes out, so the loop doesn't depend on
  // what sending changes in the Outbox.
  messages.GetMessageCollection(waiting);
  for (int i = 0; i < waiting.GetSize() && !m_bCancelRequested; ++i)
    SendMessageOfOutbox(mail, waiting[i], static_cast<DWORD>(i + 1), i + 1 < waiting.GetSize());
  // Runs after a cancel too, so that messages not reached by the loop don't stay marked as ready.
  messages.MarkAllReadyToSendInOutboxAsDrafts();
  m_status.m_bSendCompleted = !m_bCancelRequested;
  return !m_bCancelRequested;
}

// Sends one message or, if its server has already failed in this pass, treats it as unsent without
// trying. The record read here must be freed on every path that got one.
void CMailCommunicator::SendMessageOfOutbox(const CMail& mail, DWORD message, DWORD number,
                                            BOOL moreToCome) {
  CMessageMgr& messages = m_pEngine->GetMessageMgr();
  MAILSTORE_BIN* record = nullptr;
  const int isRead = messages.GetReadyToSendInOutbox(record, message);
  if (!record) {
    // No record but a successful read is passed over in silence; only a failed read is an error.
    if (!isRead) m_status.m_nSendError = SMTP_NO_MESSAGE;
    return;
  }
  SendCommunicationStateChangedNotification(communicationSendingMessage, number, 0, "", "");
  const TOutgoingServer outgoing = serverFor(mail, *record);
  m_status.m_strOutgoingServer = outgoing.m_strServer;
  // Name and port together form the key, so accounts that share an outgoing server also share its
  // failure. With ten letters for a dead server, only the first has to wait for it.
  const std::pair server(outgoing.m_strServer, outgoing.m_nPort);
  const auto unavailable = m_unavailable.find(server);
  const BOOL isTried = unavailable == m_unavailable.end();
  const BOOL isSent =
      isTried && m_MailSender.SendMail(*this, outgoing.m_strServer, outgoing.m_strAddress,
                                       outgoing.m_nPort, record);
  // Taken before the record is freed, because the report below still needs it.
  const CString subject = record->subject;
  MailStore_FreeBINMessage(record);
  if (isSent) {
    messages.MessageSent(message, moreToCome, m_eAddressAnswer);
    ++m_status.m_dwSent;
    SendCommunicationStateChangedNotification(communicationMessageSent, number, 0, "", "");
    return;
  }
  TUnsentMessage unsent = isTried ? reasonOf(m_MailSender, subject) : unavailable->second;
  // A reason taken from m_unavailable carries the subject of the letter that failed first.
  unsent.m_strSubject = subject;
  messages.MessageNotSent(message, unsent.m_bWaitsForPerson);
  // A cancel is no failure to report, but the message had to be marked as not sent before.
  if (unsent.m_nError == SMTP_CANCELLED) return;
  if (isTried && m_MailSender.IsServerUnavailable()) {
    TUnsentMessage& others = m_unavailable.emplace(server, unsent).first->second;
    // Only this one was on its way.
    if (unsent.m_nError == SMTP_MAY_HAVE_GONE) others = {"", SMTP_CONNECT_TIMED_OUT, "", "", FALSE};
  }
  m_status.m_nSendError = unsent.m_nError;
  m_status.m_strSendRefusal = unsent.m_strRefusal;
  m_status.m_strRefusedRecipients = unsent.m_strRefusedRecipients;
  // Only the first report of a message enters the list, whereas the error fields above are set
  // each time.
  if (m_toldUnsent.insert(message).second) m_status.m_unsent.push_back(unsent);
}

// --- Receiving ---

TReceiveServerResult CMailCommunicator::ReceiveFrom(TMailAccount account,
                                                    const TReceiveOptions& options) {
  // `account` is a copy, so a new password stays in it and reaches the caller only through the
  // result.
  const CString oldPassword = account.m_strPassword;
  // Repeats the whole session while the login is refused and the person gives another password.
  // Only the last session counts in the totals below.
  for (BOOL isAgain = TRUE; isAgain;) {
    SendCommunicationStateChangedNotification(communicationReceiving, 0, 0, account.m_strServer,
                                              account.m_strAccount);
    m_MailReceiver.ReceiveMail(*this, account, options);
    const EReceiveError error = m_MailReceiver.GetStatus().m_eError;
    // The order matters: the question is put only if someone is there to answer and the login was
    // what failed.
    isAgain = m_bInteractive && (error == receiveLoginRefused || error == receiveWrongPassword) &&
              AskForNewPassword(account);
  }
  const TReceiveStatus& status = m_MailReceiver.GetStatus();
  // A password counts as changed only after a login with it, so the callers never save one that
  // the server has refused.
  const TReceiveServerResult result{account,
                                    status.m_bLoggedIn && account.m_strPassword != oldPassword,
                                    status.m_dwNew,
                                    status.m_dwReceived,
                                    status.m_dwSkipped,
                                    status.m_bCancelled,
                                    status.m_eError,
                                    status.m_strLastReply};
  m_status.m_dwNew += result.m_dwNew;
  m_status.m_dwReceived += result.m_dwReceived;
  m_status.m_dwSkipped += result.m_dwSkipped;
  m_status.m_bCancelled = m_status.m_bCancelled || result.m_bCancelled;
  m_status.m_results.push_back(result);
  const std::pair server(account.m_strServer, account.m_nPort);
  // ReceiveFromAllIncomingServers orders the accounts by this at the next check. Any other
  // outcome, even a refused login, takes the server off the list.
  if (status.m_eError == receiveNotConnected || status.m_eError == receiveTimedOut)
    m_notReached.insert(server);
  else
    m_notReached.erase(server);
  return result;
}

bool CMailCommunicator::AskForNewPassword(TMailAccount& account) {
  if (!m_pAskPasswordWnd) return false;
  // The first two strings tell the window what to ask for, and it puts its answer into the third.
  // SendMessage returns only when the window has handled it, so the local array lives long enough.
  CString question[3] = {account.m_strAccount, account.m_strServer, ""};
  if (!m_pAskPasswordWnd->SendMessage(WM_MAIL_ASK_PASSWORD, 0, reinterpret_cast<LPARAM>(question)))
    return false;
  // The same again would be refused again.
  return std::exchange(account.m_strPassword, question[2]) != question[2];
}

bool CMailCommunicator::ReceiveFromPrimaryAccount(CMail& mail, BOOL checkOnly) {
  const TReceiveServerResult result = ReceiveFrom(
      primaryAccount(mail), {checkOnly, mail.GetLeaveOnServer(), !mail.GetLimitAttachmentSize()});
  if (result.m_bPasswordChanged) {
    const CString& password = result.m_account.m_strPassword;
    // The password goes both into the saved profile and into `mail`, which the next check reads.
    // If saving fails, `mail` still has it for as long as it lives.
    CProfile profile(CProfile::GetDefault());
    profile.SetSTR(CProfile::PW2, password, TRUE);
    static_cast<void>(profile.Save());  // else it is asked for again
    mail.SetSTR(CProfile::PW2, password, TRUE);
  }
  return !result.m_bCancelled;
}

bool CMailCommunicator::ReceiveFromServer(CMail& mail, CMailServer& server, BOOL checkOnly) {
  const TReceiveServerResult result =
      ReceiveFrom(accountOf(server),
                  {checkOnly, server.GetLeaveMessagesOnServer(), !mail.GetLimitAttachmentSize()});
  if (result.m_bPasswordChanged) {
    server.SetAccountPassword(result.m_account.m_strPassword);
    // `server` belongs to the list in `mail`, so saving `mail` saves the new password with it.
    static_cast<void>(mail.Save());  // else it is asked for again
  }
  return !result.m_bCancelled;
}

// Those that weren't reached the last time come last, so that the mail of the others doesn't wait
// for them at each check.
bool CMailCommunicator::ReceiveFromAllIncomingServers(CMail& mail, BOOL checkOnly) {
  // Too little disk space is no cancel, so the result is true although nothing was received.
  if (warnWhenLowOnDiskSpace()) return true;
  m_status.m_bReceiveAttempted = TRUE;
  m_bNewMailNotified = FALSE;
  std::vector<CMailServer*> accounts = {nullptr};  // the primary one
  // The pointers lead into the list in `mail`, which must keep its elements in place until the
  // loop below is done.
  for (int i = 0; i < mail.GetServers().GetSize(); ++i) accounts.push_back(&mail.GetServers()[i]);
  // Both groups keep their order. If only the primary account wasn't reached last time, then
  // primary, A, B becomes A, B, primary.
  std::ranges::stable_partition(accounts, [&](const CMailServer* server) {
    const TMailAccount account = server ? accountOf(*server) : primaryAccount(mail);
    return !m_notReached.contains({account.m_strServer, account.m_nPort});
  });
  bool isCancelled = false;
  for (CMailServer* const server : accounts) {
    // Without a connection the further accounts are passed over, but the primary one is tried all
    // the same. It may stand last, so the loop has to go on rather than end here.
    if (isCancelled || (server && !IsConnectedToInternet())) continue;
    isCancelled = server ? !ReceiveFromServer(mail, *server, checkOnly)
                         : !ReceiveFromPrimaryAccount(mail, checkOnly);
  }
  if (m_status.HasNoMail()) Tell(WM_MAIL_NO_NEW_MAIL);
  // Also what was deleted while nobody was connected.
  if (!isCancelled && CMailDeleter::IsWanted(mail))
    isCancelled = !RemoveDeletedMessagesFromAllServers(mail);
  return !isCancelled;
}

// Each account keeps its own choice of leaving mail on its server.
void CMailCommunicator::ReceiveSkippedMessages(CMail& mail,
                                               const std::vector<TReceiveServerResult>& skipped) {
  if (warnWhenLowOnDiskSpace()) return;
  m_status.m_bReceiveAttempted = TRUE;
  m_bNewMailNotified = FALSE;
  for (const TReceiveServerResult& earlier : skipped) {
    if (!IsConnectedToInternet()) break;
    // The primary account's choice holds unless one of the further accounts matches in both
    // address and server.
    BOOL leaveOnServer = mail.GetLeaveOnServer();
    for (int i = 0; i < mail.GetServers().GetSize(); ++i) {
      const CMailServer& server = mail.GetServers()[i];
      if (server.GetEmailAddress() == earlier.m_account.m_strEmailAddress &&
          server.GetIncomingServer() == earlier.m_account.m_strServer) {
        leaveOnServer = server.GetLeaveMessagesOnServer();
      }
    }
    // The last option lifts the size limit, without which large messages would be skipped once
    // more. A cancel ends the loop for the remaining accounts too.
    if (ReceiveFrom(earlier.m_account, {FALSE, leaveOnServer, TRUE}).m_bCancelled) break;
  }
  if (m_status.HasNoMail()) Tell(WM_MAIL_NO_NEW_MAIL);
}

// --- Removing what was deleted here ---

// Only what all servers have answered for is forgotten: more may be deleted here meanwhile.
bool CMailCommunicator::RemoveDeletedMessagesFromAllServers(const CMail& mail) {
  m_status.m_bRemoveAttempted = TRUE;
  std::vector<TMailAccount> accounts = {primaryAccount(mail)};
  for (int i = 0; i < mail.GetServers().GetSize(); ++i)
    accounts.push_back(accountOf(mail.GetServers()[i]));
  for (bool isAllDone = true; isAllDone;) {
    // Lowered before the list is read: if it is raised during the round, it stays raised.
    m_bRemovePending = false;
    // Each round works on a fixed list. What is deleted here meanwhile isn't in it and gets its
    // turn in the next round, which comes if all accounts succeeded.
    const std::vector<CString> listed = CMailDeleter::GetMessagesToRemove();
    if (listed.empty()) break;
    for (const TMailAccount& account : accounts) {
      // isAllDone stands last on purpose: placed first, one failed account would keep the
      // following ones from being run at all.
      isAllDone = IsConnectedToInternet() && m_MailDeleter.Run(*this, account) && isAllDone;
      // Sets the status to cancelled and returns false in one expression. Nothing of this round is
      // forgotten.
      if (m_bCancelRequested) return !(m_status.m_bCancelled = TRUE);
      // With nothing left to remove, the remaining accounts needn't be asked.
      if (CMailDeleter::GetMessagesToRemoveCount() == 0) break;
    }
    // A failed account leaves the list untouched and ends the loop, as does a failure to forget,
    // which would otherwise repeat the same round without end.
    isAllDone = isAllDone && CMailDeleter::Forget(listed);
  }
  return true;
}

// Looks through all results gathered in the status, so an account counts as failed even if a later
// attempt went well. Server, port and account name identify it; the password is left out, as it
// may have changed in between.
BOOL CMailCommunicator::HasFailed(const TMailAccount& account) const {
  return std::ranges::any_of(m_status.m_results, [&](const TReceiveServerResult& result) {
    return result.m_eError != receiveNoError &&
           result.m_account.m_strServer == account.m_strServer &&
           result.m_account.m_nPort == account.m_nPort &&
           result.m_account.m_strAccount == account.m_strAccount;
  });
}
