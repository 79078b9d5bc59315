// Sends one message of the Outbox.
#pragma once

#include <memory>
#include <mutex>

#include "platform/mailstore/smtp.h"
#include "suite/postcore/transfer/mail_account.h"

class CMailCommunicator;

class EXPORTED CMailSender {
 public:
  CMailSender() = default;
  ~CMailSender() { Cancel(); }
  CMailSender(const CMailSender&) = delete;
  CMailSender& operator=(const CMailSender&) = delete;

  // `address`: the sender's, to whom failures are reported.
  [[nodiscard]] BOOL SendMail(CMailCommunicator& communicator, const CString& server,
                              const CString& address, LONG port, const MAILSTORE_BIN* message);
  void Cancel();  // from any thread
  BOOL IsBusy();
  BOOL WasCancelled() const { return m_nLastError == SMTP_CANCELLED; }
  int GetLastError() const { return m_nLastError; }    // SMTP_…; 0: the last message was sent
  CString GetRefusal() const { return m_strRefusal; }  // as SmtpClient::GetRefusal
  CString GetRefusedRecipients() const { return m_strRefusedRecipients; }  // "a@x.org, b@x.org"
  BOOL IsServerUnavailable() const { return m_bUnavailable; }

 private:
  static void OnProgress(DWORD sent, DWORD total, int error, void* sender);

  std::mutex m_lock;
  std::unique_ptr<SmtpClient> m_pClient;  // only while a message is on its way
  CMailCommunicator* m_pCommunicator = nullptr;
  int m_nLastError = 0;
  CString m_strRefusal;
  CString m_strRefusedRecipients;
  BOOL m_bUnavailable = FALSE;
};
