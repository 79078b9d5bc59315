/*
 * Keeps one message open while the pane shows it. The IDs are set after its body was shown, so
 * Show turns away a repeated call for that message but tries a failed or locked one again.
 */
#include "suite/postview/mailbox/message_preview.h"

#include "suite/postview/message/body_page.h"

void CMessagePreview::Close() {
  m_use.Close();
  m_dwFolderID = m_dwMessageID = none;
}

void CMessagePreview::Clear() {
  Close();
  m_pPane->ClearHeader();
  // The pane leaves the page before the page's files are let go.
  m_pPane->ShowBlank();
  m_pFiles = nullptr;
}

void CMessagePreview::Show(const CMessageInfo& message) {
  if (IsShown(message)) return;
  Close();
  m_pPane->ShowHtmlDisplay();
  m_pPane->ShowHeader(message);
  if (message.m_eType == messageReadyToSend) return m_pPane->ShowLocked();
  m_use.Open(message.m_dwFolderID, message.m_dwMessageID);
  // It is tried again when the person comes back to the message.
  if (!ShowBody()) return m_use.Close();
  m_dwFolderID = message.m_dwFolderID;
  m_dwMessageID = message.m_dwMessageID;
}

bool CMessagePreview::ShowBody() {
  auto files = std::make_unique<CTempFileCreator>();
  const CString page = makeBodyPage(m_use, *files);
  m_pPane->DisplayFile(page);
  // Without a page the new files go, and those of the earlier page stay.
  if (page.IsEmpty()) return false;
  m_pFiles = std::move(files);  // the page before goes now
  return true;
}

void CMessagePreview::Refresh() {
  if (m_use.IsOpen()) ShowBody();
}
