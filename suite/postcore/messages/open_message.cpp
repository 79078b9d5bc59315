#include "suite/postcore/messages/open_message.h"

#include "platform/windows/framework/framework.h"
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/text/text_conversion.h"

COpenMessage::~COpenMessage() {
  while (!m_Attachments.IsEmpty()) delete m_Attachments.RemoveHead();
  if (!m_strPageFolder.IsEmpty() && !DeleteTempFolder(m_strPageFolder))
    m_pEngine->AddTempFolderToDelete(m_strPageFolder);
}

BOOL COpenMessage::Open(DWORD folder, DWORD message) {
  if (!OpenMessage(folder, message, m_strMessageFile)) return FALSE;
  m_dwFolderID = folder;
  m_dwMessageID = message;
  m_nUseCount = 1;
  return TRUE;
}

CString COpenMessage::GetTextForPage() {
  CString text = GetMessageBodyAsText();
  text.Replace("&", "&amp;");
  return text;
}

BOOL COpenMessage::SaveAsText(CString path) {
  return GetMessageBodyType() == bodyIsHTML ? HTMLFileToTextFile(m_strMessageFile, path)
                                            : CopyFile(m_strMessageFile, path, FALSE);
}

BOOL COpenMessage::SaveAsHTML(CString path) {
  return GetMessageBodyType() == bodyIsText ? TextFileToHTMLFile(m_strMessageFile, path)
                                            : CopyFile(m_strMessageFile, path, FALSE);
}

BOOL COpenMessage::SaveAsMessage(CString path) {
  return CopyFile(GetCompleteMessageSourceFile(), path, FALSE);
}

void COpenMessage::EnumerateAttachments(CWnd* window) {
  for (POSITION position = m_Attachments.GetHeadPosition(); position;) {
    m_pEngine->ProduceMessage(window->GetSafeHwnd(), WM_MAIL_ENUM_ATTACHMENT, 0,
                              reinterpret_cast<LPARAM>(m_Attachments.GetNext(position)));
  }
}
