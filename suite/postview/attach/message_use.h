// Keeps a message of the store open, and with it what belongs to it while it is: its body file and
// the records of its attachments.
#pragma once

#include <memory>

#include "suite/postcore/messages/open_message.h"

class CMessageUse {
 public:
  CMessageUse() = default;
  ~CMessageUse() { Close(); }
  CMessageUse(const CMessageUse&) = delete;
  CMessageUse& operator=(const CMessageUse&) = delete;

  bool Open(DWORD folder, DWORD message);  // in place of the one before
  void Close();
  // The store closes; the files and records stay as long as this object uses them.
  void OutliveStore();
  bool IsOpen() const { return m_bOpen; }
  DWORD GetFolderID() const { return m_dwFolderID; }
  DWORD GetMessageID() const { return m_dwMessageID; }
  const CString& GetFile() const { return m_strFile; }  // with the body

 private:
  BOOL m_bOpen = FALSE;
  DWORD m_dwFolderID = 0;
  DWORD m_dwMessageID = 0;
  CString m_strFile;
  std::unique_ptr<COpenMessage> m_pOutliving;
};
