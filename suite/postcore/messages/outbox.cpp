// The way of a letter through the Outbox.
#include <utility>

#include "suite/postcore/mail_engine.h"
#include "suite/postcore/messages/message_mgr.h"
#include "suite/postcore/persons/person_questions.h"
#include "suite/postcore/store/store_folder.h"

// Adds the IDs of letters whose flags, cut down to the mask, equal the given ones: messageRefused
// with 0 finds those not refused. The result is false only when the Outbox can't be opened.
// Callers change or move letters after the walk, not during it.
bool CMessageMgr::CollectInOutbox(DWORD mask, DWORD flags, CMessageIDs& messages) {
  const CStoreFolder open(m_pSession, m_pEngine->GetMailFolderTree().GetOutboxFolderID());
  DWORD message = 0, own = 0;
  if (!open.IsOpen()) return false;
  for (int end = MailStore_MoveFirst(m_pSession, &message); end == 0;
       end = MailStore_MoveNext(m_pSession, &message)) {
    // A letter that can't be read is left out without turning the result false.
    if (MailStore_Seek(m_pSession, message, &own) == 0 && (own & mask) == flags)
      messages.AddTail(message);
  }
  return true;
}

bool CMessageMgr::ChangeFlags(DWORD folder, DWORD message, DWORD clear, DWORD set) {
  const CStoreFolder open(m_pSession, folder);
  DWORD flags = 0;
  // Clearing comes before setting, so messageTypeMask with messageSent swaps the type and keeps
  // the held and refused bits.
  return open.IsOpen() && MailStore_Seek(m_pSession, message, &flags) == 0 &&
         MailStore_SetFlags(m_pSession, message, (flags & ~clear) | set) == 0;
}

bool CMessageMgr::ChangeMessageType(DWORD folder, DWORD message, EMessageType type) {
  const CStoreLock lock;  // windows learn of changes in their order
  if (!ChangeFlags(folder, message, messageTypeMask, type)) return false;
  Tell(folder, message, WM_MAIL_MESSAGE_TYPE_CHANGED, type);
  return true;
}

// --- Letters that the person is writing ---

int CMessageMgr::HoldMessage(DWORD folder, DWORD message) {
  // Outside the Outbox there is nothing to hold, which counts as success; 0 means that the letter
  // can't be held.
  if (folder != m_pEngine->GetMailFolderTree().GetOutboxFolderID()) return 1;
  const CStoreFolder open(m_pSession, folder);
  DWORD flags = 0;
  // A letter that is being sent, or is sent but not yet marked so, can't be taken back. The held
  // flag is stored last, after every check.
  if (message == m_dwOnItsWay || m_gone.contains(message) || !open.IsOpen() ||
      MailStore_Seek(m_pSession, message, &flags) != 0 ||
      MessageFlagsToType(flags) == messageSent ||
      MailStore_SetFlags(m_pSession, message, flags | messageHeld) != 0)
    return 0;
  // A release still waiting from before would take away this new hold.
  m_released.erase(message);
  return 1;
}

void CMessageMgr::ReleaseMessage(DWORD folder, DWORD message) {
  if (folder != m_pEngine->GetMailFolderTree().GetOutboxFolderID()) return;
  const CStoreLock lock;
  // Noted before it is stored, so that a failure leaves it for the next StoreReleases.
  m_released.insert(message);
  static_cast<void>(StoreReleases());  // else a later pass does
}

int CMessageMgr::StoreReleases() {
  const DWORD outbox = m_pEngine->GetMailFolderTree().GetOutboxFolderID();
  // ReleaseMessage and MarkAllDraftsInOutboxAsReadyToSend hold this lock already when they come
  // here, so it has to allow nesting.
  const CStoreLock lock;
  std::erase_if(m_released, [&](DWORD message) {
    const CStoreFolder open(m_pSession, outbox);
    // An entry goes when its letter is gone or the flag is cleared. An Outbox that can't be opened
    // proves neither, so the entry stays.
    return open.IsOpen() && (IsGone(message) || ChangeFlags(outbox, message, messageHeld, 0));
  });
  return m_released.empty();
}

void CMessageMgr::PutHeldMessagesIntoDrafts() {
  const CMailFolderTree& folders = m_pEngine->GetMailFolderTree();
  CMessageIDs held;
  CollectInOutbox(messageHeld, messageHeld, held);
  if (!held.IsEmpty())
    Transfer(folders.GetOutboxFolderID(), held, folders.GetDraftsFolderID(), TRUE);
}

// --- A send pass ---

BOOL CMessageMgr::IsMailWaitingToBeSent() {
  CMessageIDs waiting;
  // Only the refused bit is tested: drafts and held letters count as waiting too.
  CollectInOutbox(messageRefused, 0, waiting);
  return !waiting.IsEmpty();
}

int CMessageMgr::MarkAllDraftsInOutboxAsReadyToSend(BOOL withRefused) {
  const DWORD outbox = m_pEngine->GetMailFolderTree().GetOutboxFolderID();
  CMessageIDs drafts;
  const CStoreLock lock;
  // Letters released earlier must lose their held flag first, or the search below passes them
  // over.
  int isAllMarked = StoreReleases();
  // Without withRefused the refused bit joins the mask and has to be 0; with it the bit is not
  // looked at. Held letters are left out either way.
  if (!CollectInOutbox(messageTypeMask | messageHeld | (withRefused ? 0 : messageRefused),
                       messageDraft, drafts))
    isAllMarked = 0;
  while (!drafts.IsEmpty()) {
    const DWORD message = drafts.RemoveHead();
    // A letter in m_gone has been sent although its type may still say draft; marking it would
    // send it twice. One failure doesn't stop the others but turns the result to 0.
    if (!m_gone.contains(message) && !ChangeMessageType(outbox, message, messageReadyToSend))
      isAllMarked = 0;
  }
  return isAllMarked;
}

void CMessageMgr::MarkAllReadyToSendInOutboxAsDrafts() {
  CMessageIDs ready;
  CollectInOutbox(messageTypeMask, messageReadyToSend, ready);
  while (!ready.IsEmpty()) {
    ChangeMessageType(m_pEngine->GetMailFolderTree().GetOutboxFolderID(), ready.RemoveHead(),
                      messageDraft);
  }
}

int CMessageMgr::GetMessageCollection(CDWordArray& messages) {
  messages.RemoveAll();
  CMessageIDs ready;
  const int isRead = CollectInOutbox(messageTypeMask, messageReadyToSend, ready);
  while (!ready.IsEmpty()) messages.Add(ready.RemoveHead());
  // Tells an Outbox with nothing ready, 1 and an empty array, from one that couldn't be read, 0.
  return isRead;
}

// Returns 0 on failure. With 1 and a null record the letter is to be passed over; with 1 and a
// record it is on its way until MessageSent or MessageNotSent is called.
int CMessageMgr::GetReadyToSendInOutbox(MAILSTORE_BIN*& record, DWORD message) {
  record = nullptr;
  const CStoreFolder open(m_pSession, m_pEngine->GetMailFolderTree().GetOutboxFolderID());
  DWORD flags = 0;
  if (!open.IsOpen() || MailStore_Seek(m_pSession, message, &flags) != 0) return 0;
  // Looked at again, since the person may have taken hold of the letter after it was collected.
  if (MessageFlagsToType(flags) != messageReadyToSend || flags & messageHeld) return 1;
  if (MailStore_GetBINMessage(m_pSession, message, &record) != 0) return 0;
  // No record is handed out unless the note has been begun; exchange makes sure that the caller
  // isn't left with a freed one.
  if (!m_sentNote.Begin(message)) {
    MailStore_FreeBINMessage(std::exchange(record, nullptr));
    return 0;
  }
  m_dwOnItsWay = message;
  return 1;
}

void CMessageMgr::MessageSent(DWORD message, int moreFollow, UserResponseType& answer) {
  const DWORD outbox = m_pEngine->GetMailFolderTree().GetOutboxFolderID();
  {
    // Before anything else can fail: it must not go out again.
    const CStoreLock lock;
    m_gone.insert(message);
    m_sentNote.End(TRUE);
    m_dwOnItsWay = 0;
    MarkGoneMessages();
  }
  CMessageInfo* found = nullptr;
  if (m_pEngine->GetProfile().GetAutoAddToAddressBookOnSend() &&
      GetMessageInfo(outbox, message, found)) {
    const std::unique_ptr<CMessageInfo> info(found);
    const BOOL hasBcc = !info->m_lstBcc.IsEmpty(), hasCc = !info->m_lstCc.IsEmpty();
    // Each call is told whether more addresses may follow. With To and Cc, no Bcc and no further
    // letter, the first gets true and the second false. The same answer goes through all three.
    AddRecipientAddressesToAddressBook(info->m_lstTo, moreFollow || hasCc || hasBcc, answer);
    AddRecipientAddressesToAddressBook(info->m_lstCc, moreFollow || hasBcc, answer);
    AddRecipientAddressesToAddressBook(info->m_lstBcc, moreFollow, answer);
  }
  // Comes last, because the addresses above are read from the letter while it is still in the
  // Outbox.
  FileSentMessagesOfOutbox();
}

void CMessageMgr::MessageNotSent(DWORD message, BOOL isRefusedForGood) {
  const CStoreLock lock;
  m_sentNote.End(FALSE);
  m_dwOnItsWay = 0;
  if (isRefusedForGood) {
    // This flag keeps the letter out of later passes that run without withRefused.
    ChangeFlags(m_pEngine->GetMailFolderTree().GetOutboxFolderID(), message, 0, messageRefused);
  }
}

void CMessageMgr::MarkGoneMessages() {
  const DWORD outbox = m_pEngine->GetMailFolderTree().GetOutboxFolderID();
  const CStoreFolder open(m_pSession, outbox);
  if (m_gone.empty() || !open.IsOpen()) return;
  std::erase_if(m_gone, [&](DWORD message) {
    // What can't be marked now stays in m_gone for the next call. The folder is opened again for
    // each letter, and without it the letter isn't taken for gone.
    return MailStore_OpenFolder(m_pSession, outbox) == 0 &&
           (IsGone(message) || ChangeMessageType(outbox, message, messageSent));
  });
  // The note may go only when no sent letter is left unmarked.
  if (m_gone.empty()) m_sentNote.Clear();
}

void CMessageMgr::FileSentMessagesOfOutbox() {
  const CMailFolderTree& folders = m_pEngine->GetMailFolderTree();
  const DWORD outbox = folders.GetOutboxFolderID();
  // Done before the search, so that letters marked just now are moved along with those left from
  // earlier passes.
  MarkGoneMessages();
  CMessageIDs sent;
  CollectInOutbox(messageTypeMask, messageSent, sent);
  if (sent.IsEmpty()) return;
  // Must come before the transfer, while the IDs still belong to the Outbox.
  ChangeReadState(outbox, sent, FALSE, FALSE);
  Transfer(outbox, sent, folders.GetSentFolderID(), TRUE);
}
