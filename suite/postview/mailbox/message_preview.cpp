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
  if (!m_use.Open(folder, id)) return Clear();
  m_dwFolderID = folder;
  m_dwMessageID = id;
  auto files = std::make_unique<CTempFileCreator>();
  m_pPane->DisplayFile(makeBodyPage(m_use, *files));
  m_pFiles = std::move(files);  // the page before goes now
}
