// A stored message that somebody reads: it lies in files of the temporary folder as long as it is
// in use. Received messages and those that were composed here are read in different ways.
#pragma once

#include "suite/postcore/messages/attachment_info.h"
#include "suite/postcore/messages/temp_file_creator.h"

class CMailEngine;
class CWnd;

enum EMessageBodyType { bodyIsHTML = 1, bodyIsText = 2 };

class EXPORTED COpenMessage : public CTempFileCreator {
 public:
  COpenMessage(MailStoreSession* session, CMailEngine* engine)
      : m_pSession(session), m_pEngine(engine) {}
  ~COpenMessage() override;

  BOOL Open(DWORD folder, DWORD message);
  void AddRef() { ++m_nUseCount; }
  DWORD Release() { return m_nUseCount ? --m_nUseCount : 0; }
  BOOL Is(DWORD folder, DWORD message) const {
    return m_dwFolderID == folder && m_dwMessageID == message;
  }
  CString GetMessageFile() const { return m_strMessageFile; }  // with the body
  // Holds an HTML body, what it shows, and nothing else. Empty without one.
  CString GetPageFolder() const { return m_strPageFolder; }

  // The whole message as a file; empty when there is none.
  virtual CString GetCompleteMessageSourceFile() = 0;
  virtual EMessageBodyType GetMessageBodyType() = 0;
  virtual CString GetMessageBody() = 0;
  virtual CString GetMessageBodyAsHTML() = 0;
  virtual CString GetMessageBodyAsText() = 0;
  virtual BOOL IsEncrypted() { return FALSE; }
  virtual BOOL GetReplyTo(CString& name, CString& address) = 0;
  virtual CString GetMessageHeaders() = 0;
  // Those that an answer to it needs, or that it has as an answer itself while it is written: mail
  // programs show by them what belongs together.
  virtual CString GetAnswerHeaders() = 0;
  // Each replaces a file that is there.
  [[nodiscard]] virtual BOOL SaveAsText(CString path);
  [[nodiscard]] BOOL SaveAsHTML(CString path);
  [[nodiscard]] BOOL SaveAsMessage(CString path);

  CAttachmentList& GetAttachments() { return m_Attachments; }  // which owns them
  void EnumerateAttachments(CWnd* window);

 protected:
  // Fills in the attachments and gives the file with the body.
  virtual BOOL OpenMessage(DWORD folder, DWORD message, CString& messageFile) = 0;

  MailStoreSession* const m_pSession;
  CMailEngine* const m_pEngine;
  CString m_strPageFolder;

 private:
  DWORD m_nUseCount = 0;
  DWORD m_dwFolderID = 0xFFFFFFFF;
  DWORD m_dwMessageID = 0xFFFFFFFF;
  CAttachmentList m_Attachments;
  CString m_strMessageFile;
};
