// Copying, moving, deleting, junk and marks.
#include <utility>
#include <vector>

#include "platform/windows/framework/framework.h"
#include "suite/basekit/basekit.h"
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/messages/message_mgr.h"
#include "suite/postcore/persons/person_questions.h"
#include "suite/postcore/resource.h"
#include "suite/postcore/store/store_folder.h"

namespace {

// Wraps one message in a list, so that the methods for a single message run through the same code
// as those for many.
CMessageIDs justOne(DWORD message) {
  CMessageIDs messages;
  messages.AddTail(message);
  return messages;
}

}  // namespace

// One message on its way between folders. m_flags is read while the source still exists, since a
// move takes it away; m_copy stays 0 until the store gives the message an ID in the other folder,
// and 0 after the transfer means that it did not arrive.
struct CMessageMgr::TTransfer {
  DWORD m_source;
  DWORD m_copy = 0;
  DWORD m_flags = 0;
};

// --- What is allowed where ---

int CMessageMgr::CanMoveMessagesIntoFolder(DWORD from, DWORD to) const {
  // A move within one folder is refused, while a copy within it is allowed.
  return to != from && CanCopyMessagesIntoFolder(from, to);
}

// The Outbox takes messages from Drafts alone and the root folder takes none. Inbox to Outbox
// gives 0, Drafts to Outbox gives 1.
int CMessageMgr::CanCopyMessagesIntoFolder(DWORD from, DWORD to) const {
  const CMailFolderTree& folders = m_pEngine->GetMailFolderTree();
  if (to == folders.GetOutboxFolderID() && from != folders.GetDraftsFolderID()) return 0;
  return to != folders.GetRootFolderID();
}

int CMessageMgr::CanJunkMessagesInFolder(DWORD folder) const {
  return folder != m_pEngine->GetMailFolderTree().GetSpamFolderID();
}

// DeleteMultipleMessages asks this to choose between DeleteForGood and a move to Trash.
int CMessageMgr::MessageDeletionWillBePermanent(DWORD folder) const {
  const CMailFolderTree& folders = m_pEngine->GetMailFolderTree();
  return folders.IsChildOfTrash(folder) || folder == folders.GetInvisibleTempFolderID();
}

// A folder that can't be opened counts as empty, and so does one where the store reports anything
// but success for the first message.
int CMessageMgr::FolderIsEmpty(DWORD folder) {
  const CStoreFolder open(m_pSession, folder);
  DWORD message = 0;
  return !open.IsOpen() || MailStore_MoveFirst(m_pSession, &message) != 0;
}

// --- Copy and move ---

// Leaves those that are in the other folder now. 0: that was all; else the store's result.
int CMessageMgr::TransferInStore(std::vector<TTransfer>& batch, DWORD from, DWORD to, BOOL remove) {
  // Kept because the batch shrinks twice below; a difference at the end shows that some messages
  // were not transferred.
  const std::size_t wanted = batch.size();
  // On failure the batch is emptied, so that Transfer neither announces nor counts anything for
  // it.
  if (const int result = MailStore_OpenFolder(m_pSession, from)) return batch.clear(), result;
  // The seek does two jobs: it fetches the flags needed later for the unread count and the Outbox
  // marks, and it drops messages that no longer exist before the store is given the list.
  std::erase_if(batch, [&](TTransfer& transfer) {
    const int result = MailStore_Seek(m_pSession, transfer.m_source, &transfer.m_flags);
    if (result == MAILSTORE_NO_MESSAGE)
      TellDeleted(from, transfer.m_source);  // another program did
    return result == MAILSTORE_NO_MESSAGE;
  });
  // The two arrays run in parallel: copies[i] receives the new ID of sources[i]. They are built
  // after the erasing above, so their indexes match the batch.
  std::vector<DWORD> sources, copies(batch.size());
  for (const TTransfer& transfer : batch) sources.push_back(transfer.m_source);
  const auto transferAll = remove ? MailStore_MoveMessages : MailStore_CopyMessages;
  // A sent letter shows when it left the Outbox, wherever it is filed.
  const bool keepTimes = from != m_pEngine->GetMailFolderTree().GetOutboxFolderID();
  // The store gets the whole batch in one call. Any failure counts for all of it, and the caller
  // may try again with smaller batches.
  if (const int result = transferAll(m_pSession, sources.data(), static_cast<DWORD>(sources.size()),
                                     to, copies.data(), keepTimes)) {
    return batch.clear(), result;
  }
  // The IDs must be assigned before the erasing that follows, which would shift the indexes. With
  // 250 wanted, 3 gone at the seek and 2 left with a copy of 0, the batch ends with 245 and the
  // result is MAILSTORE_NO_MESSAGE; those 245 are still announced.
  for (std::size_t i = 0; i < batch.size(); ++i) batch[i].m_copy = copies[i];
  std::erase_if(batch, [](const TTransfer& transfer) { return !transfer.m_copy; });
  return batch.size() == wanted ? 0 : MAILSTORE_NO_MESSAGE;
}

// The store waits for the disk once for a whole batch.
bool CMessageMgr::Transfer(DWORD from, const CMessageIDs& messages, DWORD to, BOOL remove,
                           DWORD* newID, CMessageIDs* withoutRoom) {
  // Messages for each call to the store. It falls to 1 when a move meets a full disk and stays
  // there for the rest of the list.
  std::size_t batchSize = 250;
  constexpr DWORD outboxFlags = messageHeld | messageRefused;
  // Who deletes makes room.
  const bool isDeleting = remove && to == m_pEngine->GetMailFolderTree().GetTrashFolderID();
  // The test for deleting comes first, so a move to Trash neither warns nor stops here. Otherwise
  // low space ends the call before any message is touched.
  if (!isDeleting && warnWhenLowOnDiskSpace()) return false;
  bool isAllDone = true;
  const CStoreFolder open(m_pSession, from);
  for (POSITION position = messages.GetHeadPosition(); position;) {
    // GetNext moves position past the batch; begin is kept to go back to its first message or to
    // name it when there is no room.
    const POSITION begin = position;
    std::vector<TTransfer> batch;
    while (position && batch.size() < batchSize) batch.push_back({messages.GetNext(position)});
    const int result = TransferInStore(batch, from, to, remove);
    // The exchange sets batchSize to 1 and compares the old value, so going back happens once at
    // most. With 600 messages and a full disk in the second batch, 250 > 1 holds and the work
    // resumes at message 251, one at a time. If that fails too, 1 > 1 is false and it counts as
    // not done. A copy frees no room, so it isn't tried again.
    if (result == MAILSTORE_DISK_FULL && remove && std::exchange(batchSize, 1) > 1) {
      position = begin;  // each that has moved leaves its room to the next
      continue;
    }
    // MoveToTrash, which passes this list, removes its sources, so the batch has shrunk to one
    // message by now and begin is exactly the one that found no room.
    if (result == MAILSTORE_DISK_FULL && withoutRoom) withoutRoom->AddTail(messages.GetAt(begin));
    // A failed batch spoils the result but doesn't end the loop; later batches are still tried.
    if (result != 0) isAllDone = false;
    // These are matters of the Outbox alone.
    for (const TTransfer& each : batch)
      if (each.m_flags & outboxFlags) ChangeFlags(to, each.m_copy, outboxFlags, 0);
    // Comes after the Outbox flags are cleared on the copies, so the new messages are announced
    // with those marks gone.
    TellTransferred(batch, from, to, remove);
    // The last copy wins, which for a single message is its new ID. When nothing arrived, newID
    // keeps what the caller put there.
    if (newID && !batch.empty()) *newID = batch.back().m_copy;
  }
  return isAllDone;
}

// Announces each message and then adjusts the counts once for the batch. Moving 3 messages of
// which 2 are unread changes the source by -3 and -2 and the target by +3 and +2; a copy changes
// the target alone.
void CMessageMgr::TellTransferred(const std::vector<TTransfer>& done, DWORD from, DWORD to,
                                  BOOL isRemoved) {
  if (done.empty()) return;
  int unread = 0;
  for (const TTransfer& transfer : done) {
    unread += MessageFlagsToIsUnread(transfer.m_flags);
    if (isRemoved) TellDeleted(from, transfer.m_source);
    Tell(to, transfer.m_copy, WM_MAIL_INSERT_MESSAGE);
  }
  const int count = static_cast<int>(done.size());
  CMailFolderTree& folders = m_pEngine->GetMailFolderTree();
  if (isRemoved) folders.ChangeMessageCounts(from, -count, -unread);
  folders.ChangeMessageCounts(to, count, unread);
}

// A refused copy stops at the first condition and leaves newID as it was.
int CMessageMgr::CopyMessage(DWORD from, DWORD message, DWORD to, DWORD& newID) {
  return CanCopyMessagesIntoFolder(from, to) && Transfer(from, justOne(message), to, FALSE, &newID);
}

int CMessageMgr::CopyMultipleMessages(DWORD from, const CMessageIDs& messages, DWORD to,
                                      CWnd* done) {
  // The && keeps Transfer from running when the folders don't allow it. The window in done is told
  // in either case, so it isn't left waiting after a refusal.
  const int result = CanCopyMessagesIntoFolder(from, to) && Transfer(from, messages, to, FALSE);
  TellDone(done, WM_MAIL_COPY_MULTIPLE_DONE);
  return result;
}

int CMessageMgr::MoveMessage(DWORD from, DWORD message, DWORD to, DWORD& newID) {
  return CanMoveMessagesIntoFolder(from, to) && Transfer(from, justOne(message), to, TRUE, &newID);
}

int CMessageMgr::MoveMultipleMessages(DWORD from, const CMessageIDs& messages, DWORD to,
                                      CWnd* done) {
  const int result = CanMoveMessagesIntoFolder(from, to) && Transfer(from, messages, to, TRUE);
  TellDone(done, WM_MAIL_MOVE_MULTIPLE_DONE);
  return result;
}

// The IDs are listed before the first move, so the list doesn't change while its messages leave
// the folder.
int CMessageMgr::MoveAllMessages(DWORD from, DWORD to) {
  if (!CanMoveMessagesIntoFolder(from, to)) return 0;
  CMessageIDs messages;
  m_pEngine->GetMailFolderTree().GetMessageIDs(from, messages);
  return Transfer(from, messages, to, TRUE);
}

// --- Delete ---

bool CMessageMgr::DeleteForGood(DWORD folder, const CMessageIDs& messages) {
  // Works in stages: look up each message, read the identities for the server, delete in one call,
  // then announce and count. Only messages deleted by this call change the counts; one that was
  // already gone is announced but not subtracted.
  bool isAllDone = true;
  int unread = 0;
  std::vector<DWORD> deleted;
  std::vector<CString> onServer;
  {
    const CStoreFolder open(m_pSession, folder);
    if (!open.IsOpen()) return false;
    for (POSITION position = messages.GetHeadPosition(); isAllDone && position;) {
      const DWORD message = messages.GetNext(position);
      DWORD flags = 0;
      const int result = MailStore_Seek(m_pSession, message, &flags);
      if (result == MAILSTORE_NO_MESSAGE) {  // another program was quicker
        TellDeleted(folder, message);
        continue;
      }
      // Any other failure ends the search, yet what was collected before it is still deleted. If
      // the fourth of ten can't be read, the first three go and the result is false.
      isAllDone = result == 0;
      if (!isAllDone) break;
      deleted.push_back(message);
      unread += MessageFlagsToIsUnread(flags);
    }
    // Must come before the deletion, because the identities are read from headers that are still
    // in the store.
    onServer = GetIdentitiesForServer(folder, deleted);
    // When the store refuses, the call ends before any notice, count or request to the server, so
    // none of them speaks of a deletion that didn't happen.
    if (MailStore_DeleteMessages(m_pSession, deleted.data(), static_cast<DWORD>(deleted.size())))
      return false;
    for (const DWORD message : deleted) TellDeleted(folder, message);
  }
  // Reached with true when each message had already gone: nothing is left to subtract or to pass
  // on.
  if (deleted.empty()) return isAllDone;
  m_pEngine->GetMailFolderTree().ChangeMessageCounts(folder, -static_cast<int>(deleted.size()),
                                                     -unread);
  // The server is asked only after the local deletion succeeded.
  RemoveFromServer(onServer);
  return isAllDone;
}

// Deletes one message without Trash and without noting it for the server. The flags are read
// first, since they tell whether the unread count must fall too. Unlike DeleteForGood, it reports
// failure for a message that is already gone.
int CMessageMgr::PermanentlyDeleteMessage(DWORD folder, DWORD message) {
  DWORD flags = 0;
  {
    const CStoreFolder open(m_pSession, folder);
    if (!open.IsOpen() || MailStore_Seek(m_pSession, message, &flags) != 0 ||
        MailStore_DeleteMessage(m_pSession, message) != 0) {
      return 0;
    }
    m_pEngine->GetMailFolderTree().DecrementMessageCount(folder, MessageFlagsToIsUnread(flags));
  }
  TellDeleted(folder, message);
  return 1;
}

// On a full disk there may be no room for them in Trash.
bool CMessageMgr::MoveToTrash(DWORD folder, const CMessageIDs& messages) {
  // Transfer fills this with the messages that met a full disk even one at a time. Only these are
  // offered for permanent deletion, and a person who declines leaves them where they are.
  CMessageIDs withoutRoom;
  const int isAllMoved =
      Transfer(folder, messages, m_pEngine->GetMailFolderTree().GetTrashFolderID(), TRUE, nullptr,
               &withoutRoom);
  return withoutRoom.IsEmpty()
             ? isAllMoved
             : askPerson(IDS_NO_ROOM_IN_TRASH) && DeleteForGood(folder, withoutRoom);
}

int CMessageMgr::DeleteMessage(DWORD folder, DWORD message) {
  return DeleteMultipleMessages(folder, justOne(message), nullptr);
}

int CMessageMgr::DeleteMultipleMessages(DWORD folder, const CMessageIDs& messages, CWnd* done) {
  const int result = MessageDeletionWillBePermanent(folder) ? DeleteForGood(folder, messages)
                                                            : MoveToTrash(folder, messages);
  TellDone(done, WM_MAIL_DELETE_MULTIPLE_DONE);
  return result;
}

// Messages go first and folders below Trash second. If the messages can't all be deleted, the
// folders are left alone.
int CMessageMgr::EmptyTrash(CWnd* done) {
  CMailFolderTree& folders = m_pEngine->GetMailFolderTree();
  const DWORD trash = folders.GetTrashFolderID();
  CMessageIDs messages;
  folders.GetMessageIDs(trash, messages);
  int isEmpty = DeleteForGood(trash, messages);
  if (isEmpty) {
    // DeleteForGood has subtracted what it deleted itself; setting zero also clears what was still
    // counted for messages that had vanished earlier.
    folders.SetMessageCounts(trash, 0, 0);
    // The child folders are listed before any is deleted, since deleting while walking would
    // change the list under the position.
    std::vector<DWORD> below;
    for (POSITION position = folders.GetFirstChildFolderPosition(trash); position;)
      below.push_back(folders.GetNextChildFolderID(trash, position));
    // A folder that resists makes the result 0, but the remaining ones are still tried.
    for (const DWORD folder : below)
      if (!folders.DeleteFolder(folder)) isEmpty = 0;
  }
  TellDone(done, WM_MAIL_DELETE_MULTIPLE_DONE);
  return isEmpty;
}

// --- Junk ---

bool CMessageMgr::JunkMessages(DWORD folder, const CMessageIDs& messages) {
  // Senders are blocked before the move, because the messages can be looked up under these IDs
  // only while they are in this folder. One whose details can't be read blocks nobody but is still
  // moved.
  if (!CanJunkMessagesInFolder(folder)) return false;
  for (POSITION position = messages.GetHeadPosition(); position;) {
    CMessageInfo* found = nullptr;
    if (!GetMessageInfo(folder, messages.GetNext(position), found)) continue;
    // The info is handed over by GetMessageInfo and has to be freed here; the pointer does so on
    // each way out of the loop body.
    const std::unique_ptr<CMessageInfo> info(found);
    unsigned int ignored = 0;
    if (info->m_pFrom) {  // who can't be blocked, such as the mail system itself, is junk this once
      static_cast<void>(m_pEngine->GetBlockedSenderList().AddPersonIfNew(
          info->m_pFrom->m_strDisplayName, info->m_pFrom->m_strAddress, ignored));
    }
  }
  return Transfer(folder, messages, m_pEngine->GetMailFolderTree().GetSpamFolderID(), TRUE);
}

int CMessageMgr::JunkMessage(DWORD folder, DWORD message) {
  return JunkMessages(folder, justOne(message));
}

int CMessageMgr::JunkMultipleMessages(DWORD folder, const CMessageIDs& messages, CWnd* done) {
  const int result = JunkMessages(folder, messages);
  TellDone(done, WM_MAIL_JUNK_MULTIPLE_DONE);
  return result;
}

// Blocked senders are known by their address, whatever name stands in the list.
bool CMessageMgr::UnjunkMessages(DWORD from, DWORD to, const CMessageIDs& messages) {
  // Senders are unblocked first, while the IDs still belong to the source folder.
  for (POSITION position = messages.GetHeadPosition(); position;) {
    CMessageInfo* found = nullptr;
    if (!GetMessageInfo(from, messages.GetNext(position), found)) continue;
    const std::unique_ptr<CMessageInfo> info(found);
    if (info->m_pFrom)
      m_pEngine->GetBlockedSenderList().DeletePersonsWithAddress(info->m_pFrom->m_strAddress);
  }
  // With both folders the same, unblocking is all there is to do, and that counts as success.
  return from == to || Transfer(from, messages, to, TRUE);
}

// With equal folders this gives 0 and leaves the blocked list alone, whereas
// UnjunkMultipleMessages would still unblock the senders.
int CMessageMgr::UnjunkMessage(DWORD from, DWORD to, DWORD message) {
  return from != to && UnjunkMessages(from, to, justOne(message));
}

int CMessageMgr::UnjunkMultipleMessages(DWORD from, DWORD to, const CMessageIDs& messages,
                                        CWnd* done) {
  const int result = UnjunkMessages(from, to, messages);
  TellDone(done, WM_MAIL_UNJUNK_MULTIPLE_DONE);
  return result;
}

// --- Marks ---

bool CMessageMgr::ChangeReadState(DWORD folder, const CMessageIDs& messages, BOOL unread,
                                  BOOL tellAlways) {
  // Counts real changes only. Messages that can't be found or written are skipped, and the result
  // is false only when the folder can't be opened.
  int changed = 0;
  const CStoreFolder open(m_pSession, folder);
  if (!open.IsOpen()) return false;
  for (POSITION position = messages.GetHeadPosition(); position;) {
    const DWORD message = messages.GetNext(position);
    DWORD flags = 0;
    if (MailStore_Seek(m_pSession, message, &flags) != 0) continue;
    // The message already has the wanted state, so nothing is written or counted. MarkMessage
    // still wants the notice sent; MarkMultipleMessages doesn't.
    if (MessageFlagsToIsUnread(flags) == (unread != 0)) {
      if (tellAlways) Tell(folder, message, WM_MAIL_MESSAGE_READ_STATE_CHANGED, unread != 0);
      continue;
    }
    SetIsUnreadInMessageFlags(unread, flags);
    if (MailStore_SetFlags(m_pSession, message, flags) != 0) continue;
    Tell(folder, message, WM_MAIL_MESSAGE_READ_STATE_CHANGED, unread != 0);
    ++changed;
  }
  // The total stays, only the unread count moves. Marking 5 messages as read when 2 already were
  // gives changed = 3 and a change of -3.
  if (changed)
    m_pEngine->GetMailFolderTree().ChangeMessageCounts(folder, 0, unread ? changed : -changed);
  return true;
}

int CMessageMgr::MarkMessage(DWORD folder, DWORD message, BOOL unread) {
  return ChangeReadState(folder, justOne(message), unread, TRUE);
}

int CMessageMgr::MarkMultipleMessages(DWORD folder, const CMessageIDs& messages, BOOL unread,
                                      CWnd* done) {
  const int result = ChangeReadState(folder, messages, unread, FALSE);
  TellDone(done, WM_MAIL_MARK_MULTIPLE_DONE);
  return result;
}

// Moves read messages that were added more than the given number of days ago to Trash. They are
// gathered during the walk and moved after it, so the store's place in the folder isn't disturbed.
int CMessageMgr::CleanInbox(int days) {
  CMailFolderTree& folders = m_pEngine->GetMailFolderTree();
  const DWORD inbox = folders.GetInboxFolderID();
  SYSTEMTIME now{};
  GetSystemTime(&now);
  CMessageIDs old;
  {
    const CStoreFolder open(m_pSession, inbox);
    DWORD message = 0;
    if (!open.IsOpen()) return 0;
    for (int end = MailStore_MoveFirst(m_pSession, &message); end != MAILSTORE_END;
         end = MailStore_MoveNext(m_pSession, &message)) {
      const CEnvelope envelope = end == 0 ? readEnvelope(m_pSession, message) : nullptr;
      // An error in the walk or an unreadable envelope gives up before anything has been moved.
      if (!envelope) return 0;
      const double age = (COleDateTime(now) - COleDateTime(envelope->added)).GetTotalSeconds();
      // Unread messages stay, however old. The half second absorbs rounding in the date
      // arithmetic: for 30 days the age must exceed 2592000.5 seconds.
      if (!MessageFlagsToIsUnread(envelope->flags) && age > days * 86400.0 + 0.5)
        old.AddTail(message);
    }
  }
  if (!old.IsEmpty()) Transfer(inbox, old, folders.GetTrashFolderID(), TRUE);
  return 1;
}

// --- Messages that the servers are to delete too ---

CString CMessageMgr::GetpostcoreKeyForCurrentProfile() {
  return "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles\\" +
         CProfileReg::GetDefaultProfileName() + "\\postcore";
}

CString CMessageMgr::GetRemoveFromServerKey() {
  return GetpostcoreKeyForCurrentProfile() + "\\Message To Remove From Server";
}

// Gives a message a name by which it can be recognised on the server: its Message-ID, or else
// date, sender and subject. A date of 7 March 2004, 09:05:02 starts such a name with
// 20040307090502. A file that can't be parsed gives an empty string.
CString CMessageMgr::GetIdentity(const char* file) {
  MailParser* const parser = Parse822_Create();
  PARSE822_MESSAGE* message = nullptr;
  CString identity;
  if (Parse822_ParseMessage(parser, file, &message, true) == 0) {
    const SYSTEMTIME& date = message->date;
    identity = message->messageId;
    if (identity.IsEmpty()) {
      identity.Format("%04d%02d%02d%02d%02d%02d %s %s", date.wYear, date.wMonth, date.wDay,
                      date.wHour, date.wMinute, date.wSecond,
                      message->from ? CString(message->from->address).GetString() : "",
                      cutToSize(message->subject, 100).GetString());
    }
  }
  Parse822_Destroy(parser);
  return identity;
}

// The store writes the header to a file, which is deleted once the identity has been taken from
// it.
CString CMessageMgr::GetIdentity(DWORD message) {
  char file[MAX_PATH] = "";
  if (MailStore_GetRawHeader(m_pSession, message, file) != 0) return CString();
  const CString identity = GetIdentity(file);
  DeleteFile(file);
  return identity;
}

// The folder must be open already, as the headers are read through the session. Messages without
// an identity are left out, so the result can be shorter than the list.
std::vector<CString> CMessageMgr::GetIdentitiesForServer(DWORD folder,
                                                         const std::vector<DWORD>& messages) {
  std::vector<CString> identities;
  if (!CMailDeleter::IsWanted(m_pEngine->GetProfile()) ||
      !m_pEngine->GetMailFolderTree().IsChildOfTrash(folder)) {
    return identities;
  }
  for (const DWORD message : messages) {
    const CString identity = GetIdentity(message);
    if (!identity.IsEmpty()) identities.push_back(identity);
  }
  return identities;
}

// For a whole folder: it opens the folder itself, which the other overload leaves to its caller.
std::vector<CString> CMessageMgr::GetIdentitiesForServer(DWORD folder) {
  CMessageIDs messages;
  m_pEngine->GetMailFolderTree().GetMessageIDs(folder, messages);
  std::vector<DWORD> all;
  while (!messages.IsEmpty()) all.push_back(messages.RemoveHead());
  const CStoreFolder open(m_pSession, folder);
  return open.IsOpen() ? GetIdentitiesForServer(folder, all) : std::vector<CString>();
}

void CMessageMgr::RemoveFromServer(const std::vector<CString>& identities) {
  CRegistry registry;
  if (identities.empty() || !registry.Connect(CRegistry::keyLocalMachine) ||
      !registry.CreateKey(GetRemoveFromServerKey())) {
    return;
  }
  // The identity serves as both name and value, so one that is noted twice takes a single entry.
  // The entries are written before the mail communicator is asked to act on them.
  for (const CString& identity : identities) registry.SetValue(identity, identity);
  m_pEngine->GetMailCommunicator().RemoveDeletedMessagesFromServer(FALSE);
}
