// A folder of the store that is open for a scope, with the store lock held.
#pragma once

#include "platform/mailstore/store.h"
#include "suite/postcore/store/store_lock.h"

class EXPORTED CStoreFolder {
 public:
  CStoreFolder(MailStoreSession* session, DWORD folder) : m_pSession(session) { Open(folder); }
  ~CStoreFolder() {
    if (m_bOpen) MailStore_CloseFolder(m_pSession);
  }
  CStoreFolder(const CStoreFolder&) = delete;
  CStoreFolder& operator=(const CStoreFolder&) = delete;

  BOOL IsOpen() const { return m_bOpen; }
  // Another one in its place.
  BOOL Open(DWORD folder) { return m_bOpen = MailStore_OpenFolder(m_pSession, folder) == 0; }

 private:
  const CStoreLock m_lock;
  MailStoreSession* const m_pSession;
  BOOL m_bOpen = FALSE;
};
