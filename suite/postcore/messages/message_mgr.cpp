/*
 * Tells windows about changes to messages, reads message records out of the store and answers
 * questions about opened messages. A record is made from an envelope that is read while a
 * CStoreFolder has the folder open. The two methods that walk through a folder skip a message that
 * another program removed, but take one that can't be read for damage and offer a repair.
 * ReadMessages also notes how far it came, and TellDeleted judges by that whether a window may
 * know a message. Initialize has to come first, since session and engine are null until then.
 */
#include "suite/postcore/messages/message_mgr.h"

#include <algorithm>

#include "platform/windows/framework/framework.h"
#include "suite/pathkit/pathkit.h"
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/persons/person_questions.h"
#include "suite/postcore/resource.h"
#include "suite/postcore/store/store_folder.h"

void CMessageMgr::Initialize(MailStoreSession* session, CMailEngine* engine) {
  m_pSession = session;
  m_pEngine = engine;
  m_opened.Initialize(session, engine);
  // What went out before the program last ended is known from this file, so that it is remembered
  // even where the store still has the message.
  const std::vector<DWORD> gone = m_sentNote.Open(engine->GetMailboxDirectory() + "\\outbox.sent");
  m_gone = {gone.begin(), gone.end()};
}

// Folder and message numbers mean nothing in another store, so what was remembered by them is
// dropped. `m_gone` can stay, because Initialize replaces it.
void CMessageMgr::Uninitialize() {
  m_opened.Uninitialize();
  m_lastRead.clear();
  m_released.clear();
  m_askedAbout.clear();
  m_pSession = nullptr;
}

// --- Notices ---

void CMessageMgr::Tell(DWORD folder, DWORD message, UINT notification, WPARAM wParam) {
  // Each window gets a key of its own, which isn't freed here: it travels with the posted message.
  for (const HWND window : m_notificationWnds.Get(folder)) {
    m_pEngine->ProduceMessage(window, notification, wParam,
                              reinterpret_cast<LPARAM>(new TMessageKey{folder, message}));
  }
}

// A window that hasn't heard of the message yet needn't hear of it at all, unless it may have found
// it in the store.
void CMessageMgr::TellDeleted(DWORD folder, DWORD message) {
  const TMessageKey key{folder, message};
  const BOOL isRead = WasRead(folder, message);
  for (const HWND window : m_notificationWnds.Get(folder)) {
    // The order matters: the waiting insert notice is withdrawn in either case, and only then does
    // `isRead` decide. A window that may have read the message from the store gets the delete
    // notice even if its insert notice was still waiting.
    if (m_pEngine->GetWmProducer().CancelMessage(window, WM_MAIL_INSERT_MESSAGE, key) && !isRead)
      continue;
    m_pEngine->ProduceMessage(window, WM_MAIL_DELETE_MESSAGE, 0,
                              reinterpret_cast<LPARAM>(new TMessageKey(key)));
  }
}

bool CMessageMgr::WasRead(DWORD folder, DWORD message) const {
  const CStoreLock lock;
  const auto last = m_lastRead.find(folder);
  // Only the highest number read is kept, so this is a guess on the careful side: with 40 as the
  // mark, 37 counts as read and 41 doesn't. A folder that was never read has no mark.
  return last != m_lastRead.end() && message <= last->second;
}

// By another program: in this one the store's lock is held from the walk to the message.
bool CMessageMgr::IsGone(DWORD message) {
  DWORD flags = 0;
  // Any other error is not "gone", so that the callers go on to treat the message as damaged.
  return MailStore_Seek(m_pSession, message, &flags) == MAILSTORE_NO_MESSAGE;
}

void CMessageMgr::TellDone(CWnd* window, UINT notification) {
  if (window) m_pEngine->ProduceMessage(window->GetSafeHwnd(), notification, 0, 0);
}

// --- Records ---

int CMessageMgr::GetMessageInfo(DWORD folder, DWORD message, CMessageInfo*& info) {
  info = nullptr;
  const CStoreFolder open(m_pSession, folder);
  const CEnvelope envelope = open.IsOpen() ? readEnvelope(m_pSession, message) : nullptr;
  if (envelope) info = new CMessageInfo(folder, message, *envelope);
  return info != nullptr;
}

int CMessageMgr::GetRawMessageInfo(DWORD folder, DWORD message, CMessageInfo*& info,
                                   CString& sourceFile) {
  const CStoreFolder open(m_pSession, folder);
  char file[MAX_PATH] = "";
  if (!GetMessageInfo(folder, message, info)) return 0;
  // GetMessageInfo has worked with a CStoreFolder of its own in between, so the folder is opened
  // once more before the message is taken out.
  if (MailStore_OpenFolder(m_pSession, folder) != 0 ||
      MailStore_ExtractMessage(m_pSession, message, file) != 0) {
    // The record is deleted and the caller's pointer cleared in one step, so that nobody deletes
    // it twice.
    delete std::exchange(info, nullptr);
    return 0;
  }
  sourceFile = file;
  return 1;
}

std::vector<std::unique_ptr<CMessageInfo>> CMessageMgr::GetMessageInfos(
    DWORD folder, const std::vector<DWORD>& messages) {
  // Messages that can't be read are left out without a sign. The result may be shorter than
  // `messages`, so its positions don't match.
  std::vector<std::unique_ptr<CMessageInfo>> infos;
  const CStoreFolder open(m_pSession, folder);
  for (const DWORD message : messages) {
    const CEnvelope envelope = open.IsOpen() ? readEnvelope(m_pSession, message) : nullptr;
    if (envelope) infos.push_back(std::make_unique<CMessageInfo>(folder, message, *envelope));
  }
  return infos;
}

CString CMessageMgr::GetMessageSubject(DWORD folder, DWORD message) {
  const CStoreFolder open(m_pSession, folder);
  const CEnvelope envelope = open.IsOpen() ? readEnvelope(m_pSession, message) : nullptr;
  return envelope ? CString(envelope->subject) : CString();
}

int CMessageMgr::ReadMessages(DWORD folder, DWORD behind, int count,
                              std::vector<std::unique_ptr<CMessageInfo>>& messages) {
  if (folder == rootFolderID) return 0;
  {
    const CStoreFolder open(m_pSession, folder);
    if (!open.IsOpen()) return 0;
    for (; count > 0; --count) {
      // `behind` goes in as the last message and comes out as the next one, which is what moves
      // the loop on.
      const int end = MailStore_MoveBehind(m_pSession, behind, &behind);
      if (end == MAILSTORE_END) return 0;
      const CEnvelope envelope = end == 0 ? readEnvelope(m_pSession, behind) : nullptr;
      // A message that has gone still uses up one of `count`, so that 1 can come with fewer
      // records than were asked for.
      if (!envelope && end == 0 && IsGone(behind)) continue;
      if (!envelope) break;
      messages.push_back(std::make_unique<CMessageInfo>(folder, behind, *envelope));
      DWORD& last = m_lastRead[folder];
      // Reading again from the beginning must not lower the mark, or TellDeleted would forget what
      // windows have already seen.
      last = std::max(last, behind);
    }
  }
  // The loop runs down to 0 only when nothing was wrong; the break for an unreadable message
  // leaves `count` above it. The folder's block has ended by now, so it isn't kept open while the
  // person thinks about the question.
  if (count == 0) return 1;
  AskAboutDamage(folder);
  return 0;
}

void CMessageMgr::EnumerateMessagesInFolder(DWORD folder, CWnd*,
                                            CList<const CMessageInfo*, const CMessageInfo*>& list) {
  if (folder == rootFolderID) return;
  // Records are gathered here first, so that the caller's list stays untouched when the folder
  // turns out to be damaged.
  CList<const CMessageInfo*, const CMessageInfo*> found;
  CMailFolderTree& folders = m_pEngine->GetMailFolderTree();
  DWORD unread = 0;
  BOOL isDamaged = FALSE;
  int end = 0;
  {
    const CStoreFolder open(m_pSession, folder);
    if (!open.IsOpen()) return;
    DWORD message = 0;
    end = MailStore_MoveFirst(m_pSession, &message);
    for (; end == 0 && !isDamaged; end = MailStore_MoveNext(m_pSession, &message)) {
      const CEnvelope envelope = readEnvelope(m_pSession, message);
      if (!envelope && IsGone(message)) continue;
      isDamaged = !envelope;
      if (isDamaged) break;
      found.AddTail(new CMessageInfo(folder, message, *envelope));
      unread += found.GetTail()->m_bUnread != 0;
    }
  }
  if (isDamaged) {
    while (!found.IsEmpty()) delete found.RemoveHead();
    AskAboutDamage(folder);
    return;
  }
  // Those of an empty folder are right, unless the program was killed before it changed them.
  const BOOL isRight = found.IsEmpty() && folders.GetTotalMessageCount(folder) == 0 &&
                       folders.GetUnreadMessageCount(folder) == 0;
  // Only a walk that reached the end has seen every message, so after any other error the stored
  // counts stay. What was found is still handed over. An empty folder whose counts are 0 already
  // is not written again.
  if (end == MAILSTORE_END && !isRight)
    folders.SetMessageCounts(folder, static_cast<DWORD>(found.GetCount()), unread);
  // The pointers pass to the caller's list, and with them the duty to delete the records.
  list.AddTail(&found);
}

// Asks before it takes the lock, since an open question would otherwise keep everybody else from
// the store. The callers don't read the folder again after a repair; they have already given up on
// this reading.
void CMessageMgr::AskAboutDamage(DWORD folder) {
  if (!askPerson(IDS_FOLDER_DAMAGED)) return;
  const CStoreLock lock;
  MailStore_RepairFolder(m_pSession, folder);
}

// --- Opened messages ---

int CMessageMgr::OpenMessage(DWORD folder, DWORD message, CString& file) {
  if (!m_opened.Open(folder, message)) return 0;
  file = m_opened.Find(folder, message)->GetMessageFile();
  return 1;
}

// Like the getters below, this one doesn't open anything: for a message that OpenMessage hasn't
// opened, or that was closed since, it gives the empty answer.
CString CMessageMgr::GetCompleteMessageSourceFile(DWORD folder, DWORD message) {
  COpenMessage* const open = m_opened.Find(folder, message);
  return open ? open->GetCompleteMessageSourceFile() : CString();
}

// Text is also the answer for a message that isn't open, so it doesn't prove that there is a body.
EMessageBodyType CMessageMgr::GetMessageBodyType(DWORD folder, DWORD message) {
  COpenMessage* const open = m_opened.Find(folder, message);
  return open ? open->GetMessageBodyType() : bodyIsText;
}

CString CMessageMgr::GetMessageFileName(DWORD folder, DWORD message) {
  const COpenMessage* const open = m_opened.Find(folder, message);
  return open ? open->GetMessageFile() : CString();
}

BOOL CMessageMgr::IsEncrypted(DWORD folder, DWORD message) {
  COpenMessage* const open = m_opened.Find(folder, message);
  return open && open->IsEncrypted();
}

int CMessageMgr::GetReplyTo(DWORD folder, DWORD message, CString& name, CString& address) {
  // Emptied first, so that a caller who reuses the strings doesn't take the last message's address
  // for this one's.
  name.Empty();
  address.Empty();
  COpenMessage* const open = m_opened.Find(folder, message);
  return open && open->GetReplyTo(name, address);
}

CString CMessageMgr::GetMessageHeaders(DWORD folder, DWORD message) {
  COpenMessage* const open = m_opened.Find(folder, message);
  return open ? open->GetMessageHeaders() : CString();
}

CString CMessageMgr::GetAnswerHeaders(DWORD folder, DWORD message) {
  COpenMessage* const open = m_opened.Find(folder, message);
  return open ? open->GetAnswerHeaders() : CString();
}

int CMessageMgr::GetAttachmentCount(DWORD folder, DWORD message) {
  COpenMessage* const open = m_opened.Find(folder, message);
  return open ? open->GetAttachments().GetCount() : 0;
}

void CMessageMgr::GetAttachmentsInMessage(DWORD folder, DWORD message,
                                          CAttachmentList& attachments) {
  attachments.RemoveAll();
  if (COpenMessage* const open = m_opened.Find(folder, message))
    attachments.AddTail(&open->GetAttachments());
}

int CMessageMgr::SaveMessageToFile(DWORD folder, DWORD message, CString& path) {
  CString extension;
  CPathParser::GetExt(path, extension);
  // "Letter.HTML" is saved as HTML and "letter.eml" as the whole message; a file with any other
  // extension, or none, gets text.
  extension.MakeLower();
  const BOOL isHTML = extension == "htm" || extension == "html";
  return SaveMessageToFile(folder, message, path,
                           extension == "eml" ? savedAsMessage
                           : isHTML           ? savedAsHTML
                                              : savedAsText);
}
