/*
 * Opens a message that the mail store keeps as a record of its own, and writes its body to a
 * temporary file for display. OpenMessage fetches the record, which the other methods read and the
 * destructor frees. A page gets a folder of its own with its pictures in it, while a plain text
 * needs just a file. The message in internet form is written only when somebody asks for its
 * source file.
 */
#include "suite/postcore/messages/open_bin_message.h"

#include "platform/mailstore/smtp.h"
#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/store/store_lock.h"
#include "suite/postcore/text/text_conversion.h"

COpenBINMessage::~COpenBINMessage() { MailStore_FreeBINMessage(m_pRecord); }

BOOL COpenBINMessage::OpenMessage(DWORD folder, DWORD message, CString& messageFile) {
  {
    // Needed only until the record has been fetched; the files are written from the record without
    // the lock.
    const CStoreLock lock;
    if (MailStore_OpenFolder(m_pSession, folder) != 0 ||
        MailStore_GetBINMessage(m_pSession, message, &m_pRecord) != 0) {
      return FALSE;
    }
  }
  // Folder and pictures come before the page, and a failure with either means that the message
  // isn't opened.
  if (m_pRecord->html) {
    m_strPageFolder = CreateTempFolder("QVM");
    if (m_strPageFolder.IsEmpty() || !SavePictures()) return FALSE;
  }
  messageFile =
      CreateTempFile(nullptr, m_strPageFolder, m_pRecord->html ? kindHtml : kindTemporary);
  if (messageFile.IsEmpty()) return FALSE;
  try {
    RewriteFile(messageFile, m_pRecord->html ? m_pRecord->html : m_pRecord->text);
  } catch (CFileException* failure) {
    failure->Delete();
    return FALSE;
  }
  // A file with an htmlSource belongs to the page and isn't listed as an attachment.
  for (const MAILSTORE_ATTACHMENT* file = m_pRecord->attachments; file; file = file->next) {
    if (!file->htmlSource)
      GetAttachments().AddTail(new CSavedBINAttachmentInfo(file->file, file->size, file->name));
  }
  return TRUE;
}

// A draft that is opened without them would lose them when it is saved again.
bool COpenBINMessage::SavePictures() {
  for (const MAILSTORE_ATTACHMENT* file = m_pRecord->attachments; file; file = file->next) {
    const CString name(file->htmlSource);
    // Only a bare file name can lie beside the page: "logo.gif" is copied, "images/logo.gif" is
    // skipped.
    if (name.IsEmpty() || name.FindOneOf(":\\/") >= 0) continue;
    CString path;
    CPathParser::MakePath(path, m_strPageFolder, name);
    // A picture that is used twice is copied once. The test is needed because CopyFile, called
    // with TRUE, fails when the file exists.
    if (!FileExists(path) && !CopyFile(file->file, path, TRUE)) return false;
  }
  return true;
}

// The name is kept only after the file was written, so a failed attempt is repeated at the next
// call.
CString COpenBINMessage::GetCompleteMessageSourceFile() {
  if (!m_strSourceFile.IsEmpty()) return m_strSourceFile;
  const CString file = CreateTempFile();
  if (file.IsEmpty() || SMTP_WriteMessage(m_pRecord, file) != 0) return CString();
  return m_strSourceFile = file;
}

CString COpenBINMessage::GetMessageBodyAsHTML() {
  return m_pRecord->html ? CString(m_pRecord->html) : PlainTextToHTMLBody(m_pRecord->text);
}

// The stored text is preferred; the page is converted only when there is none.
CString COpenBINMessage::GetMessageBodyAsText() {
  return m_pRecord->text ? CString(m_pRecord->text) : HTMLToText(m_pRecord->html);
}

BOOL COpenBINMessage::GetReplyTo(CString& name, CString& address) {
  const MAILSTORE_ADDRESS* const sender = m_pRecord->sender;
  name = sender ? sender->name : nullptr;
  address = sender ? sender->address : nullptr;
  return TRUE;
}
