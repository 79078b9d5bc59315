// An opened message in the form of the internet.
#pragma once

#include <optional>

#include "suite/postcore/messages/open_message.h"

class EXPORTED COpen822Message : public COpenMessage {
 public:
  using COpenMessage::COpenMessage;
  ~COpen822Message() override;

  CString GetCompleteMessageSourceFile() override { return m_strSourceFile; }
  EMessageBodyType GetMessageBodyType() override;
  CString GetMessageBody() override;
  CString GetMessageBodyAsHTML() override;
  CString GetMessageBodyAsText() override;
  BOOL IsEncrypted() override { return m_pMessage->encrypted; }
  BOOL GetReplyTo(CString& name, CString& address) override;
  CString GetMessageHeaders() override { return m_pMessage->headers; }
  CString GetAnswerHeaders() override;
  BOOL SaveAsText(CString path) override;

 protected:
  BOOL OpenMessage(DWORD folder, DWORD message, CString& messageFile) override;

 private:
  CString WriteText();
  CString JoinTexts() const;
  bool IsPageForgotten();
  const PARSE822_PART* FindPart(DWORD flags) const;

  MailParser* const m_pParser = Parse822_Create();
  PARSE822_MESSAGE* m_pMessage = nullptr;
  PARSE822_BODY* m_pBody = nullptr;  // null: no HTML body
  CString m_strSourceFile;
  CCriticalSection m_textLock;
  std::optional<CString> m_text;  // once it was asked for: a hundred rules may look into it
};
