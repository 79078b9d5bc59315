// An opened message that was composed here.
#pragma once

#include "suite/postcore/messages/open_message.h"

// Reads a message from one MAILSTORE_BIN record, which the inline getters use without testing it
// for null, so the message must be open before they are called. They all go by the same choice: a
// record with text counts as bodyIsText, and only without it does html count.
class EXPORTED COpenBINMessage : public COpenMessage {
 public:
  using COpenMessage::COpenMessage;
  ~COpenBINMessage() override;

  CString GetCompleteMessageSourceFile() override;
  EMessageBodyType GetMessageBodyType() override {
    return m_pRecord->text ? bodyIsText : bodyIsHTML;
  }
  CString GetMessageBody() override { return m_pRecord->text ? m_pRecord->text : m_pRecord->html; }
  CString GetMessageBodyAsHTML() override;
  CString GetMessageBodyAsText() override;
  BOOL GetReplyTo(CString& name, CString& address) override;
  CString GetMessageHeaders() override { return CString(); }
  CString GetAnswerHeaders() override { return m_pRecord->headers; }

 protected:
  BOOL OpenMessage(DWORD folder, DWORD message, CString& messageFile) override;

 private:
  [[nodiscard]] bool SavePictures();

  MAILSTORE_BIN* m_pRecord = nullptr;
  CString m_strSourceFile;  // made when it is asked for
};
