#include "suite/postview/mailbox/message_preview.h"

#include "suite/postview/message/body_page.h"

void CMessagePreview::Close() {
  m_use.Close();
  m_dwFolderID = m_dwMessageID = none;
}

void CMessagePreview::Clear() {
  Close();
  m_pPane->ClearHeader();
  m_pPane->ShowBlank();
  m_pFiles = nullptr;
}

void CMessagePreview::Show(const CMessageInfo& message) {
  if (IsShown(message)) return;
  Close();
  m_pPane->ShowHtmlDisplay();
  m_pPane->ShowHeader(message);
  if (message.m_eType == messageReadyToSend) return m_pPane->ShowLocked();
  const DWORD folder = message.m_dwFolderID, id = message.m_dwMessageID;
  auto files = std::make_unique<CTempFileCreator>();
  const CString page = m_use.Open(folder, id) ? makeBodyPage(m_use, *files) : CString();
  m_pPane->DisplayFile(page);
  // It is tried again when the person comes back to the message.
  if (page.IsEmpty()) return m_use.Close();
  m_dwFolderID = folder;
  m_dwMessageID = id;
  m_pFiles = std::move(files);  // the page before goes now
}
