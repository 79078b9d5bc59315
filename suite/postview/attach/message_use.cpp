/*
 * Holds at most one message of the store open: Open closes the one before, and an opened message
 * is either closed once or taken over by OutliveStore.
 */
#include "suite/postview/attach/message_use.h"

#include "suite/postview/module/mail_client.h"

bool CMessageUse::Open(DWORD folder, DWORD message) {
  Close();
  m_bOpen = GetMessageMgr().OpenMessage(folder, message, m_strFile);
  m_dwFolderID = folder;
  m_dwMessageID = message;
  return m_bOpen;
}

void CMessageUse::Close() {
  if (m_bOpen) GetMessageMgr().CloseMessage(m_dwFolderID, m_dwMessageID);
  m_bOpen = FALSE;
  m_pOutliving = nullptr;
  m_strFile.Empty();
}

void CMessageUse::OutliveStore() {
  // Clearing the flag keeps a later Close from turning to the store again.
  if (std::exchange(m_bOpen, FALSE))
    m_pOutliving = GetMessageMgr().TakeOpenMessage(m_dwFolderID, m_dwMessageID);
}
