/*
 * Runs one POP3 session per call of ReceiveMail, from connecting to the final disconnect. The
 * messages on the server are listed with their unique IDs and split into those already in the
 * account's list and new ones, and the new ones are fetched, stored, noted and, unless they are to
 * stay, deleted on the server. The steps return false once they have put the reason into m_status,
 * or once a cancel has stopped them. Flags reset at the start of each session gather what went
 * wrong on the way, and decide at its end whether deletions may take effect and which notes
 * survive.
 */
#include "suite/postcore/transfer/mail_receiver.h"

#include <algorithm>
#include <ranges>

#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/persons/person_questions.h"
#include "suite/postcore/store/known_mails.h"
#include "suite/postcore/transfer/mail_communicator.h"

namespace {

// In bytes, and itself still allowed: a message of 512,000 is fetched like any small one, one of
// 512,001 counts as large.
constexpr DWORD largestMessage = 512'000;

// The words must be given in capitals, as only the reply is converted. It comes by value, so the
// caller's text keeps its case.
bool containsAnyOf(CString reply, std::initializer_list<const char*> words) {
  reply.MakeUpper();
  return std::ranges::any_of(words, [&](const char* word) { return reply.Find(word) >= 0; });
}

// Why a server lets nobody in. Another password helps only when it refuses this one.
EReceiveError reasonOf(int result, const CString& reply) {
  if (result == POP3_TIMED_OUT) return receiveTimedOut;
  // These codes are tested before the words below because a reply such as "-ERR [IN-USE] login
  // elsewhere" also contains LOGIN, yet no new password would help. "[SYS/" is left open at its
  // end to match both the temporary and the permanent kind.
  if (result != POP3_REFUSED || containsAnyOf(reply, {"[IN-USE]", "[LOGIN-DELAY]", "[SYS/"}))
    return receiveCommandFailed;
  // "-ERR invalid password" gives receiveWrongPassword, "-ERR denied" gives receiveLoginRefused.
  // CMailCommunicator::ReceiveFrom may ask for a new password after either.
  return containsAnyOf(reply, {"PASSWORD", "LOGON", "LOGIN"}) ? receiveWrongPassword
                                                              : receiveLoginRefused;
}

// A file that can't be opened counts as 0 bytes, which RetrieveWhole takes for a message that came
// too short.
DWORD sizeOf(const CString& path) {
  CFile file;
  return file.Open(path, CFile::modeRead) ? static_cast<DWORD>(file.GetLength()) : 0;
}

bool willDelete(const TReceiveOptions& options) {
  return !options.m_bCheckOnly && !options.m_bLeaveOnServer;
}

}  // namespace

// --- The way to the mailbox ---

void CMailReceiver::OnStep(Step step, const TMailAccount& account) {
  if (step == Step::Create) {
    // From here on each reply is noted, also those to the login, which OnFailure needs to find the
    // reason of a refusal.
    POP3_SetProgressCallback(GetClient(), OnProgress, this);
  } else if (step == Step::Connect) {
    m_pCommunicator->SendCommunicationStateChangedNotification(communicationConnecting, 0, 0,
                                                               account.m_strServer, "");
  } else {
    m_pCommunicator->SendCommunicationStateChangedNotification(
        communicationLoggingIn, 0, 0, account.m_strServer, account.m_strAccount);
  }
}

// A cancel leaves m_eError at receiveNoError; ReceiveMail reports it through m_bCancelled instead.
// Only a failed login is judged by the text of the reply, the other steps by the result alone.
void CMailReceiver::OnFailure(Step step, int result) {
  if (WasCancelled() || result == POP3_CANCELLED) return;
  m_status.m_eError = step == Step::Create           ? receiveNoClient
                      : step == Step::LogIn          ? reasonOf(result, m_status.m_strLastReply)
                      : result == POP3_TIMED_OUT     ? receiveTimedOut
                      : result == POP3_NOT_TRUSTED   ? receiveNotTrusted
                      : result == POP3_NOT_ENCRYPTED ? receiveNotEncrypted
                                                     : receiveNotConnected;
}

int CMailReceiver::OnProgress(const char* text, int kind, DWORD current, DWORD, void* receiver) {
  CMailReceiver& own = *static_cast<CMailReceiver*>(receiver);
  if (kind == POP3_PROGRESS_BYTES && current) own.m_pCommunicator->SetBytesTransferred(current);
  // Empty replies are passed over so that the last one with words in it remains for the status.
  if (kind == POP3_PROGRESS_REPLY && text && *text) own.m_status.m_strLastReply = text;
  // This is how a cancel reaches a command that is still running.
  return own.WasCancelled();
}

// Results of POP3 commands go through here so that the error is set in one place. A cancel gives
// false but sets no error.
bool CMailReceiver::Succeeds(int result) {
  if (result == 0) return true;
  // This holds for the rest of the session: one senseless reply is enough for ReceiveMail to break
  // off instead of disconnecting in the regular way.
  if (result == POP3_BAD_REPLY) m_bMakesSense = FALSE;
  if (result != POP3_CANCELLED) {
    m_status.m_eError = result == POP3_TIMED_OUT ? receiveTimedOut : receiveCommandFailed;
  }
  return false;
}

// --- Receiving ---

void CMailReceiver::ReceiveMail(CMailCommunicator& communicator, const TMailAccount& account,
                                const TReceiveOptions& options) {
  const CLogTraceCall trace("CMailReceiver::ReceiveMail()");
  // Must be set before Connect, since OnStep and OnProgress use it.
  m_pCommunicator = &communicator;
  m_status = TReceiveStatus();
  m_status.m_bStarted = TRUE;
  m_status.m_odtStarted = COleDateTime::GetCurrentTime();
  m_bListIsOver = FALSE;
  m_bIsCleared = TRUE;
  m_bMakesSense = TRUE;
  m_nOtherSizes = 0;
  m_bIsLargeTooLarge = FALSE;
  m_bIsListWhole = FALSE;
  // Holds only what this session stores. The list of earlier sessions is a separate object that
  // ReceiveMessages loads.
  CDownloadedMessageList stored(account);
  m_status.m_bLoggedIn = Connect(account);
  const BOOL isReceived = m_status.m_bLoggedIn && ReceiveMessages(account, options, stored);
  // Disconnecting brings a reply of its own, which OnProgress would put in place of the one that
  // explains the error. So the earlier one is kept and restored if there was an error.
  const CString reason = m_status.m_strLastReply;
  // A POP3 server carries out deletions when the session ends with QUIT, so breaking off leaves
  // the mail there. The result is then neither 0 nor POP3_NO_FILE, and the branches below that
  // drop notes are not taken.
  const int result = m_bMakesSense ? Disconnect() : (BreakOff(), POP3_BAD_REPLY);
  if (m_status.m_eError != receiveNoError) m_status.m_strLastReply = reason;
  if (result == POP3_NO_FILE) {
    stored.ForgetJournal();  // the disk has refused some of it, so all comes again
  } else if (options.m_bLeaveOnServer) {
    // Without new entries there is nothing to write, and the saved list stays as it is.
    if (stored.GetCount() > 0) static_cast<void>(stored.SaveNew());  // the journal has it too
  } else if (result == 0 && isReceived && m_bIsCleared && !options.m_bCheckOnly) {
    // The server has deleted what was fetched, so nothing of it can come again.
    CDownloadedMessageList none(account);
    // `none` was never loaded, so saving all of it empties the account's list. That is right only
    // if no listed message remains on the server; otherwise the list stays and only the journal
    // goes.
    m_bListIsOver ? static_cast<void>(none.SaveAll()) : none.ForgetJournal();
  }
  m_status.m_bCancelled = WasCancelled();
}

bool CMailReceiver::ListMessages(std::vector<TServerMessage>& messages) {
  int count = 0;
  DWORD size = 0;
  if (!Succeeds(POP3_GetStatus(GetClient(), &count, &size))) return false;
  // An empty mailbox is a success, but m_bIsListWhole stays FALSE, so ReceiveMessages doesn't
  // prune the list because of it.
  if (count == 0) return true;
  POP3_UIDL* list = nullptr;
  const int result = POP3_GetUIDLList(GetClient(), &list);
  // Unique IDs are optional in POP3, so a failure other than a cancel or a timeout is taken to
  // mean that the server has none. Without them no message could be known again.
  if (result != 0 && result != POP3_CANCELLED && result != POP3_TIMED_OUT) {
    m_status.m_eError = receiveNoUniqueIDs;
    return false;
  }
  if (!Succeeds(result)) return false;
  for (const POP3_UIDL* entry = list; entry; entry = entry->next)
    messages.push_back({entry->number, entry->uniqueId});
  POP3_FreeUIDLList(list);
  // If the server counts 12 messages but lists 11, the missing one may still be there, and its
  // entry must not be dropped from the list.
  m_bIsListWhole = static_cast<int>(messages.size()) == count;
  if (messages.empty()) m_status.m_eError = receiveNoUniqueIDs;
  return !messages.empty();
}

bool CMailReceiver::ReceiveMessages(const TMailAccount& account, const TReceiveOptions& options,
                                    CDownloadedMessageList& stored) {
  m_pCommunicator->SendCommunicationStateChangedNotification(
      communicationLooking, 0, 0, account.m_strServer, account.m_strAccount);
  std::vector<TServerMessage> onServer;
  // The conversion has to come before Load below, because it writes the list that Load reads.
  if (!ListMessages(onServer) || !ConvertLastMsgValues(account, onServer)) return false;
  CDownloadedMessageList downloaded(account);
  DWORD lastStored = 0;
  if (!m_pCommunicator->GetLastStoredMessage(lastStored) || !downloaded.Load(lastStored)) {
    m_status.m_eError = receiveCommandFailed;
    return false;
  }
  if (options.m_bLeaveOnServer && m_bIsListWhole) {
    // The server may give the IDs of those that are gone to new mail.
    std::set<CString> there;
    for (const TServerMessage& message : onServer) there.insert(message.m_strUniqueID);
    downloaded.KeepOnly(there);
  }
  std::vector<TServerMessage> known;
  // From here on `onServer` holds only what has to be fetched, and `known` the rest.
  if (!FindKnownMessages(onServer, known, downloaded, options)) return false;
  if (options.m_bCheckOnly) {
    m_status.m_dwNew = static_cast<DWORD>(onServer.size());
    if (!onServer.empty()) m_pCommunicator->NewMailAvailable();
    return true;
  }
  // New mail comes first, so trouble with clearing up old messages can't hold it back.
  if (!FetchMessages(onServer, options, stored)) return false;
  if (willDelete(options) && !known.empty() && !WasCancelled()) {
    if (!ClearKnownMessages(known, downloaded)) return false;
    // ClearKnownMessages has reduced `known` to messages that merely carry an old ID. They are new
    // mail after all and are fetched like the others.
    if (!known.empty() && !FetchMessages(known, options, stored)) return false;
  }
  // ReceiveMail empties the account's list on the strength of this, so a skipped message or a
  // cancel is enough to keep the list.
  m_bListIsOver = downloaded.GetCount() > 0 && m_status.m_dwSkipped == 0 && !WasCancelled();
  return true;
}

// Asking about each would take long where all mail stays on the server. New mail that got the ID of
// an old one stands among the last there, so a few that are still the same end the search.
bool CMailReceiver::FindKnownMessages(std::vector<TServerMessage>& messages,
                                      std::vector<TServerMessage>& known,
                                      const CDownloadedMessageList& downloaded,
                                      const TReceiveOptions& options) {
  constexpr int few = 10;
  // A mere check starts as if the search had already ended, so the ID alone decides and no headers
  // are asked for.
  int sameInARow = options.m_bCheckOnly ? few : 0;
  std::vector<int> compared;
  // These are the newest listed messages, at most ten, which are the first that the loop below
  // compares.
  for (auto each = messages.rbegin(); each != messages.rend() && compared.size() < few; ++each)
    if (downloaded.Find(each->m_strUniqueID)) compared.push_back(each->m_nNumber);
  if (!options.m_bCheckOnly) AnnounceHeaders(compared);
  std::vector<TServerMessage> unknown;
  for (auto each = messages.rbegin(); each != messages.rend(); ++each) {
    const TServerMessage& message = *each;
    const TDownloadedMessage* const earlier = downloaded.Find(message.m_strUniqueID);
    int comparison = earlier ? sameMessage : otherMessage;
    // With 200 listed messages, ten equal ones at the end let the other 190 pass by ID alone. If
    // the fourth differs, the count goes back to 0 and ten more in a row are needed.
    if (earlier && sameInARow < few) {
      comparison = CompareIdentity(message.m_nNumber, earlier->m_strMessageID);
      // A server that shows no headers: what isn't deleted can't be lost.
      if (comparison == POP3_REFUSED) comparison = willDelete(options) ? otherMessage : sameMessage;
      // The comparison returns either a verdict or a POP3 error in the same number. IsKnown tells
      // them apart, and only an error ends the search.
      if (!IsKnown(comparison) && !Succeeds(comparison)) return false;
      sameInARow = comparison == sameMessage ? sameInARow + 1 : 0;
    }
    (comparison == sameMessage ? known : unknown).push_back(message);
  }
  // The search ran from the newest to the oldest; this restores the server's order for fetching.
  messages.assign(unknown.rbegin(), unknown.rend());
  return true;
}

// What an earlier transfer left there. Those that turn out to be others with old IDs stay in
// `messages`.
bool CMailReceiver::ClearKnownMessages(std::vector<TServerMessage>& messages,
                                       const CDownloadedMessageList& downloaded) {
  m_pCommunicator->SendCommunicationStateChangedNotification(communicationDeletingOnServer, 0, 0,
                                                             "", "");
  std::vector<TListedMessage> listed;
  for (const TServerMessage& message : messages) {
    // Find can't return null here: a message gets into `known` only if it had an entry, and the
    // list hasn't changed since.
    listed.push_back({message.m_nNumber, downloaded.Find(message.m_strUniqueID)->m_strMessageID,
                      message.m_strUniqueID});
  }
  // This time all are compared, also those that FindKnownMessages let pass by ID alone, because
  // what is deleted now can't be fetched again.
  const std::vector<int> comparisons = CompareIdentities(listed);
  std::vector<TListedMessage> old;
  std::vector<TServerMessage> others;
  for (std::size_t i = 0; i < messages.size(); ++i) {
    const int comparison = comparisons[i];
    // A refusal is no reason to stop, but no proof of sameness either. Such a message goes to
    // `others` and is fetched again rather than deleted.
    if (!IsKnown(comparison) && comparison != POP3_REFUSED && !Succeeds(comparison)) return false;
    if (comparison == sameMessage)
      old.push_back(listed[i]);
    else
      others.push_back(messages[i]);
  }
  // A failed deletion doesn't fail the transfer. It only keeps ReceiveMail from dropping the
  // notes, so the message is still known next time.
  if (DeleteFetched(old, downloaded) != 0) m_bIsCleared = FALSE;
  messages = others;
  return true;
}

// Fills in the size and the skip mark of each message, on which FetchMessages and FetchMessage
// rely, and announces only those that will really be fetched.
bool CMailReceiver::AnnounceMessages(std::vector<TServerMessage>& messages,
                                     const TReceiveOptions& options) {
  std::vector<int> numbers;
  for (TServerMessage& message : messages) {
    DWORD size = 0;
    if (!Succeeds(POP3_GetMessageSize(GetClient(), message.m_nNumber, &size))) return false;
    message.m_dwSize = size;
    message.m_bSkipped =
        message.m_strUniqueID.IsEmpty() || (!options.m_bIncludeLarge && size > largestMessage);
    if (!message.m_bSkipped) numbers.push_back(message.m_nNumber);
  }
  return Succeeds(
      POP3_AnnounceMessages(GetClient(), numbers.data(), static_cast<DWORD>(numbers.size())));
}

// A message that can't be stored ends the transfer: neither could those behind it. One that the
// server doesn't give, or that is too large for the disk, holds up no other.
bool CMailReceiver::FetchMessages(std::vector<TServerMessage>& messages,
                                  const TReceiveOptions& options, CDownloadedMessageList& stored) {
  if (!AnnounceMessages(messages, options)) return false;
  // Passed by reference from message to message, so an answer given for one can hold for those
  // that follow.
  UserResponseType answer = answerYes;
  bool isAllFetched = true;
  const DWORD count = static_cast<DWORD>(messages.size());
  for (DWORD i = 1; i <= count && !WasCancelled(); ++i) {
    const TServerMessage& message = messages[i - 1];
    if (message.m_bSkipped) {
      ++m_status.m_dwSkipped;
      continue;
    }
    const EFetched fetched = FetchMessage(message, i, count, answer, stored);
    if (fetched == EFetched::None) return false;
    // One message that couldn't be had makes the whole result false although the loop goes on.
    // ReceiveMail then keeps its notes, and ReceiveMessages doesn't go on to the known ones.
    isAllFetched = isAllFetched && fetched == EFetched::Stored;
    if (fetched == EFetched::Stored && !options.m_bLeaveOnServer &&
        DeleteFetched({{message.m_nNumber, "", message.m_strUniqueID}}, stored) != 0)
      m_bIsCleared = FALSE;
  }
  return isAllFetched;
}

// Each stored message is noted before the server is told to delete it, and the notes go when the
// server has done so: a transfer that breaks off makes no message come twice.
CMailReceiver::EFetched CMailReceiver::FetchMessage(const TServerMessage& message, DWORD number,
                                                    DWORD count, UserResponseType& answer,
                                                    CDownloadedMessageList& stored) {
  m_pCommunicator->SendCommunicationStateChangedNotification(communicationReceivingMessage, number,
                                                             count, "", "");
  m_pCommunicator->StartDownloadProgress(message.m_dwSize);
  CString file;
  // Once a large message is too much for the disk, later large ones are passed over without
  // another warning, even smaller ones. Small messages are not checked here.
  if (message.m_dwSize > largestMessage && !m_bIsLargeTooLarge)
    m_bIsLargeTooLarge = warnWhenLowOnDiskSpace(message.m_dwSize);
  if (message.m_dwSize > largestMessage && m_bIsLargeTooLarge) {
    m_status.m_eError = receiveCommandFailed;
    return EFetched::Others;
  }
  const int result = RetrieveWhole(message, file);
  // A refusal concerns this message alone. After a timeout, a cancel or a senseless reply the next
  // command would fare no better, so the loop has to end.
  if (!Succeeds(result)) return result == POP3_REFUSED ? EFetched::Others : EFetched::None;
  m_pCommunicator->SendCommunicationStateChangedNotification(communicationMessageReceived, number,
                                                             count, "", "");
  CString messageID;
  SYSTEMTIME received{};
  // The last argument is true for the first message of the session only, so m_dwReceived must not
  // be raised before this call.
  const BOOL isStored = m_pCommunicator->MessageReceived(file, number < count, answer, messageID,
                                                         received, m_status.m_dwReceived == 0);
  ++m_status.m_dwReceived;
  DWORD lastStored = 0;
  if (!isStored || !m_pCommunicator->GetLastStoredMessage(lastStored)) {
    m_status.m_eError = receiveCommandFailed;
    return EFetched::None;
  }
  // The journal entry has to exist before FetchMessages asks for the deletion.
  stored.Add(message.m_strUniqueID, messageID, received, CDownloadedMessageList::Journal::Note,
             lastStored);
  return EFetched::Stored;
}

// A server that garbles its answers may have left something out. One that merely counts in another
// way gives the same again and again.
int CMailReceiver::RetrieveWhole(const TServerMessage& message, CString& file) {
  // Each call makes a new file, whose path is handed back even if the command fails.
  const auto retrieve = [&](CString& target) {
    char path[MAX_PATH] = "";
    const int result = POP3_RetrieveMessage(GetClient(), message.m_nNumber, path);
    target = path;
    return result;
  };
  if (const int result = retrieve(file)) return result;
  const DWORD size = sizeOf(file);
  constexpr int enough = 3;  // one size may itself be garbled
  // After three messages whose size differed but whose content came the same again, sizes are no
  // longer compared for the rest of the session.
  if (m_nOtherSizes >= enough || size == message.m_dwSize) return 0;
  int result = 0;
  BOOL isSame = TRUE;
  // A message that came too short is fetched up to twice more, one that came too long once. With
  // 10,000 bytes announced, 9,800 mean up to three fetches in all and 10,200 mean two. The first
  // difference ends the loop.
  for (int left = size < message.m_dwSize ? 2 : 1; isSame && left > 0; --left) {
    CString again;
    result = retrieve(again);
    isSame = result == 0 && isSameMail(file, again);
    if (!again.IsEmpty()) DeleteFile(again);
  }
  // Adds 1 only if all copies were the same.
  m_nOtherSizes += isSame;
  if (isSame) return 0;
  DeleteFile(file);
  // Copies that differ count as a senseless reply, which makes Succeeds mark the whole session, so
  // that it ends without deleting.
  return result == POP3_CANCELLED || result == POP3_TIMED_OUT ? result : POP3_BAD_REPLY;
}

// An earlier release noted only the last message that it had fetched, and the last large one that
// it had left. They become a list once.
bool CMailReceiver::ConvertLastMsgValues(const TMailAccount& account,
                                         const std::vector<TServerMessage>& messages) {
  CProfileReg profile(nullptr);
  CString lastName, lastLargeName;
  // For account "ann" on server "mail" with port 110 the name is "ann_mail:110_LastMsg".
  lastName.Format("%s_%s:%ld_LastMsg", account.m_strAccount.GetString(),
                  account.m_strServer.GetString(), account.m_nPort);
  lastLargeName.Format("%s_%s:%ld_LastLargeMsg", account.m_strAccount.GetString(),
                       account.m_strServer.GetString(), account.m_nPort);
  const CString last = profile.GetProfileString("postcore", lastName, "");
  const CString lastLarge = profile.GetProfileString("postcore", lastLargeName, "");
  // Either there never was such a value or it has been converted already, since it is emptied at
  // the end.
  if (last.IsEmpty()) return true;
  const auto found = std::ranges::find(messages, last, &TServerMessage::m_strUniqueID);
  if (found == messages.end() && !messages.empty()) return true;  // perhaps next time

  CDownloadedMessageList downloaded(account);
  const auto large = std::ranges::find(messages, lastLarge, &TServerMessage::m_strUniqueID);
  // The loop includes `found` itself. In an empty mailbox `found` equals both begin and end, so
  // without the test for empty it would read past the end.
  for (auto message = messages.begin(); !messages.empty() && message <= found; ++message) {
    DWORD size = 0;
    if (!Succeeds(POP3_GetMessageSize(GetClient(), message->m_nNumber, &size))) return false;
    // If messages 2 and 4 are large, the last one is 5 and the last large one is 2, then 1, 2, 3
    // and 5 enter the list. Message 4 stays out and counts as new.
    const bool wasLeft = size > largestMessage && (large == messages.end() || message > large);
    if (!wasLeft) {
      downloaded.Add(message->m_strUniqueID, "", SYSTEMTIME{},
                     CDownloadedMessageList::Journal::Leave);
    }
  }
  // If the list can't be saved, the old values stay and the next transfer tries again. They are
  // emptied only after the list is on disk.
  if (!messages.empty() && !downloaded.SaveAll()) return true;
  profile.WriteProfileString("postcore", lastName, "");
  profile.WriteProfileString("postcore", lastLargeName, "");
  return true;
}
