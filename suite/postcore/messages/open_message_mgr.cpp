/*
 * Keeps one shared object for each open message and counts its users. Open either adds a use to an
 * object in the list or builds one of the kind that the envelope names; Close takes a use away and
 * deletes the object with the last. The list is guarded by m_lock, the session's current folder by
 * CStoreLock. The body, attachment and saving methods look the object up through Find.
 */
#include "suite/postcore/messages/open_message_mgr.h"

#include "platform/kernel/files/origin.h"
#include "platform/windows/framework/framework.h"
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/messages/open_822_message.h"
#include "suite/postcore/messages/open_bin_message.h"
#include "suite/postcore/store/store_lock.h"

void COpenMessageMgr::Initialize(MailStoreSession* session, CMailEngine* engine) {
  // Messages still open hold the old session and engine, so they go first.
  Uninitialize();
  m_pSession = session;
  m_pEngine = engine;
}

// Deletes the messages whatever their use counts, so pointers from Find are dead afterwards.
void COpenMessageMgr::Uninitialize() {
  while (!m_lstMessages.IsEmpty()) delete m_lstMessages.RemoveHead();
  m_pSession = nullptr;
  m_pEngine = nullptr;
}

COpenMessage* COpenMessageMgr::Find(DWORD folder, DWORD message) const {
  // Callers here often hold the lock already; a CCriticalSection lets the same thread enter again.
  const CSingleLock lock(&m_lock, TRUE);
  for (POSITION position = m_lstMessages.GetHeadPosition(); position;) {
    COpenMessage* const open = m_lstMessages.GetNext(position);
    if (open->Is(folder, message)) return open;
  }
  return nullptr;
}

bool COpenMessageMgr::AddRef(DWORD folder, DWORD message) {
  // Covers both the search and the count, else Close could delete the message in between.
  const CSingleLock lock(&m_lock, TRUE);
  COpenMessage* const open = Find(folder, message);
  if (open) open->AddRef();
  return open != nullptr;
}

BOOL COpenMessageMgr::Open(DWORD folder, DWORD message) {
  if (AddRef(folder, message)) return TRUE;
  CEnvelope envelope;
  {
    // The envelope is read from whatever folder the session has open, so both steps share one
    // lock.
    const CStoreLock lock;
    if (MailStore_OpenFolder(m_pSession, folder) != 0) return FALSE;
    envelope = readEnvelope(m_pSession, message);
  }
  if (!envelope) return FALSE;
  std::unique_ptr<COpenMessage> opened;
  if (envelope->kind == MAILSTORE_RFC822) {
    opened = std::make_unique<COpen822Message>(m_pSession, m_pEngine);
  } else {
    opened = std::make_unique<COpenBINMessage>(m_pSession, m_pEngine);
  }
  if (!opened->Open(folder, message)) return FALSE;
  const CSingleLock lock(&m_lock, TRUE);
  if (AddRef(folder, message)) return TRUE;  // another thread was faster
  m_lstMessages.AddTail(opened.release());
  return TRUE;
}

void COpenMessageMgr::Close(DWORD folder, DWORD message) {
  const CSingleLock lock(&m_lock, TRUE);
  COpenMessage* const open = Find(folder, message);
  // After two calls of Open the first Close goes from 2 to 1 and keeps the message; the second
  // reaches 0 and deletes it.
  if (!open || open->Release() > 0) return;
  m_lstMessages.RemoveAt(m_lstMessages.Find(open));
  delete open;
}

std::unique_ptr<COpenMessage> COpenMessageMgr::Take(DWORD folder, DWORD message) {
  const CSingleLock lock(&m_lock, TRUE);
  COpenMessage* const open = Find(folder, message);
  // The use count is ignored; a later Close finds nothing and does nothing.
  if (open) m_lstMessages.RemoveAt(m_lstMessages.Find(open));
  return std::unique_ptr<COpenMessage>(open);
}

CString COpenMessageMgr::GetMessageBody(DWORD folder, DWORD message, DWORD form) const {
  COpenMessage* const open = Find(folder, message);
  if (!open) return CString();
  switch (form) {
    case bodyAsItIs:
    // Both forms together, 1 | 2 = 3, leave the choice to the message, just as 0 does.
    case bodyAsHTML | bodyAsText:
      return open->GetMessageBody();
    case bodyAsHTML:
      return open->GetMessageBodyAsHTML();
    case bodyAsText:
      return open->GetMessageBodyAsText();
    default:
      return CString();
  }
}

void COpenMessageMgr::EnumerateAttachmentsInMessage(DWORD folder, DWORD message,
                                                    CWnd* window) const {
  if (COpenMessage* const open = Find(folder, message)) open->EnumerateAttachments(window);
  // Sent even when the message isn't open, so the window learns that the list has ended.
  m_pEngine->ProduceMessage(window->GetSafeHwnd(), WM_MAIL_ENUM_NO_MORE_ATTACHMENTS, 0, 0);
}

BOOL COpenMessageMgr::SaveMessageToFile(DWORD folder, DWORD message, CString& path,
                                        ESavedMessageType type) {
  // This use keeps the message in place until the Close below.
  if (!Open(folder, message)) return FALSE;
  COpenMessage* const open = Find(folder, message);
  const BOOL isSaved = type == savedAsHTML      ? open->SaveAsHTML(path)
                       : type == savedAsMessage ? open->SaveAsMessage(path)
                                                : open->SaveAsText(path);
  Close(folder, message);
  if (isSaved) platform::markFileFromOutside(path.GetString());
  return isSaved;
}
