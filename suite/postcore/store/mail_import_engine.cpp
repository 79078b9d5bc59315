#include "suite/postcore/store/mail_import_engine.h"

#include "suite/basekit/basekit.h"
#include "suite/postcore/store/message_info.h"
#include "suite/postcore/store/store_folder.h"

CMailImportEngine::~CMailImportEngine() {
  if (m_pSession) MailStore_CloseSession(m_pSession);
}

int CMailImportEngine::OpenProfile(const char* profile) {
  m_mail.Load(profile);
  CString folder = m_mail.GetRootFolder();
  QvaPathAppend(folder, "mailbox");
  if (!m_pSession) m_pSession = MailStore_OpenSession();
  if (!m_pSession || MailStore_OpenStore(m_pSession, folder) != 0) return 0;
  const CStoreLock lock;
  return m_folders.Build(m_pSession);
}

int CMailImportEngine::EnumerateFolders(TFolderNode*& root) {
  root = m_folders.Find(rootFolderID);
  return root != nullptr;
}

int CMailImportEngine::CreateNewFolder(DWORD parent, const char* name, TFolderNode*& node) {
  TFolderNode* const created = m_folders.CreateUserFolder(m_pSession, parent, name);
  if (created) node = created;
  return created != nullptr;
}

int CMailImportEngine::AddMessageToFolder(const char* file, DWORD folder, DWORD& message) {
  return AddMessage(file, folder, FALSE, message);
}

bool CMailImportEngine::AddMessage(const char* file, DWORD folder, BOOL wasRead, DWORD& message) {
  const CStoreFolder open(m_pSession, folder);
  const DWORD flags = wasRead ? 0 : messageUnread;
  if (!open.IsOpen()) return false;
  const int result = MailStore_AddMessage(m_pSession, file, &message, flags);
  m_bDiskFull = result == MAILSTORE_DISK_FULL;
  if (result != 0) return false;
  TFolderUserData userData;
  if (m_folders.Find(folder) && userData.Read(m_pSession, folder)) {
    ++userData.m_dwTotal;
    if (!wasRead) ++userData.m_dwUnread;
    userData.Write(m_pSession, folder);
  }
  return true;
}

int CMailImportEngine::AddMessageIfNew(const char* file, DWORD folder, BOOL wasRead) {
  try {
    const CString mail = readFileContent(file);
    const CStoreFolder open(m_pSession, folder);
    if (!open.IsOpen()) return 0;
    if (m_knownMails.Contains(m_pSession, folder, mail)) return 1;
    DWORD message = 0;
    if (!AddMessage(file, folder, wasRead, message)) return 0;
    m_knownMails.Add(mail);
    return 1;
  } catch (CFileException* failure) {
    failure->Delete();
    return 0;
  }
}
