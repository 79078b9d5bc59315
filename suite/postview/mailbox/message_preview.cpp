#include "suite/postview/mailbox/message_preview.h"

#include "suite/basekit/basekit.h"
#include "suite/postcore/text_conversion.h"
#include "suite/postview/module/mail_client.h"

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
  m_pPane->DisplayFile(MakePage(folder, id));
}

// Beside the body's file, so that the pictures of an HTML body are found.
CString CMessagePreview::MakePage(DWORD folder, DWORD message) {
  const CString& body = m_use.GetFile();
  auto files = std::make_unique<CTempFileCreator>();
  const CString page =
      files->CreateTempFile(nullptr, body.Left(body.ReverseFind('\\')), CTempFileCreator::kindHtml);
  if (GetMessageMgr().GetMessageBodyType(folder, message) == bodyIsText)
    TextFileToHTMLFile(body, page);
  else
    CopyFile(body, page, FALSE);
  m_pFiles = std::move(files);  // the page before goes now
  return page;
}
