/*
 * Sends one message through an SMTP client that exists only while SendMail runs. SendMail prepares
 * the client, sends, copies the outcome into members that stay readable afterwards, and destroys
 * the client. The lock guards the pointer and not the sending, so Cancel and IsBusy can be called
 * from other threads meanwhile.
 */
#include "suite/postcore/transfer/mail_sender.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"
#include "suite/postcore/resource.h"
#include "suite/postcore/text/page_text.h"
#include "suite/postcore/transfer/mail_communicator.h"

namespace {

constexpr DWORD secondsOfSilence = 30;

CString clientName() {
  char module[MAX_PATH] = "";
  // Asks for the DLL by name, since a null handle would give the program that loaded it.
  GetModuleFileName(GetModuleHandle("postcore.dll"), module, sizeof module);
  CString version, name;
  FileGetVersion(module, version);
  name.Format(CString(MAKEINTRESOURCE(IDS_MAILER_NAME)), version.GetString());
  return name;
}

// For programs, searches and notifications that show no pages.
std::string getTextBesidePage(const MAILSTORE_BIN& message) {
  constexpr int usualWidth = 76;
  if (message.text && *message.text) return message.text;
  return message.html ? getTextOfPage(message.html, usualWidth, true) : std::string();
}

}  // namespace

BOOL CMailSender::IsBusy() {
  const std::lock_guard guard(m_lock);
  return m_pClient != nullptr;
}

// Holding the lock keeps SendMail from destroying the client during this call. With no client,
// nothing happens.
void CMailSender::Cancel() {
  const std::lock_guard guard(m_lock);
  if (m_pClient) m_pClient->Cancel();
}

void CMailSender::OnProgress(DWORD sent, DWORD total, int error, void* sender) {
  if (error) return;
  CMailCommunicator& communicator = *static_cast<CMailSender*>(sender)->m_pCommunicator;
  // A report of 0 bytes sent marks the start and sets the total.
  sent ? communicator.SetBytesTransferred(sent) : communicator.StartDownloadProgress(total);
}

BOOL CMailSender::SendMail(CMailCommunicator& communicator, const CString& server,
                           const CString& address, LONG port, const MAILSTORE_BIN* message) {
  const CLogTraceCall trace("CMailSender::SendMail()");
  m_pCommunicator = &communicator;
  {
    const std::lock_guard guard(m_lock);
    m_pClient = std::make_unique<SmtpClient>();
  }
  m_pClient->SetServer(server, static_cast<int>(port));
  m_pClient->SetTimeout(secondsOfSilence);
  m_pClient->SetSenderAddress(address);
  m_pClient->SetProgressCallback(OnProgress, this);
  // A shallow copy, in which only the text is replaced. `text` must live until Send returns, as
  // the copy points into it.
  MAILSTORE_BIN letter = *message;
  const std::string text = getTextBesidePage(*message);
  letter.text = text.c_str();
  m_pClient->SetMessage(&letter);
  m_pClient->AddHeader("X-Mailer", clientName());
  // A cancel that came before there was something to cancel.
  if (communicator.IsCancelRequested()) m_pClient->Cancel();
  m_nLastError = m_pClient->Send();
  // All results are taken over before the client goes.
  m_strRefusal = m_pClient->GetRefusal().c_str();
  m_strRefusedRecipients.Empty();
  for (const std::string& recipient : m_pClient->GetRefusedRecipients())
    m_strRefusedRecipients += (m_strRefusedRecipients.IsEmpty() ? "" : ", ") + CString(recipient);
  m_bUnavailable = m_pClient->IsServerUnavailable();
  {
    const std::lock_guard guard(m_lock);
    m_pClient.reset();
  }
  return m_nLastError == 0;
}
