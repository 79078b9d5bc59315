// Sends composed mail by the mail host that it names. Its hidden recipients see nobody else.
#include <deque>

#include "platform/mailstore/smtp.h"
#include "suite/basekit/basekit.h"
#include "suite/import/shared/converter_library.h"
#include "suite/interfaces/mail_sender.h"

namespace {

constexpr int usualPort = 25;
constexpr DWORD secondsOfSilence = 30;

CString pendingNotice() {
  CString path = GetInstallDir();
  QvaPathAppend(path, "ABMAIL.TXT");
  return path;
}

// The host may have a port behind a colon.
BOOL send(CComposeMail& mail) {
  std::deque<MAILSTORE_ADDRESS> people;
  for (int i = 0; i < mail.GetAddressesBCCSize(); ++i) {
    const CAddressEntry& person = mail.GetAddressesBCC()[i];
    people.push_back({person.GetUserName(), person.GetEmailAddress(), MAILSTORE_BCC, nullptr});
    if (i > 0) people[people.size() - 2].next = &people.back();
  }
  if (people.empty()) return FALSE;
  MAILSTORE_ADDRESS sender{mail.GetUserNameFROM(), mail.GetEmailAddressFROM(), MAILSTORE_SENDER,
                           nullptr};
  MAILSTORE_BIN message{};
  message.sender = &sender;
  message.recipients = &people.front();
  message.subject = mail.GetMailSubject();
  message.text = mail.GetMailContent();
  GetSystemTime(&message.date);
  const CString host = mail.GetMailHost();
  const int colon = host.Find(':');
  SmtpClient client;
  client.SetServer(host.SpanExcluding(":"),
                   colon < 0 ? usualPort : std::atoi(host.GetString() + colon + 1));
  client.SetTimeout(secondsOfSilence);
  client.SetSenderAddress(mail.GetEmailAddressFROM());
  client.SetMessage(&message);
  client.AddHeader("X-Mailer", CString(mail.GetAppName()) + " " + mail.GetAppBuildNum());
  return client.Send() == 0;
}

class CMailSenderObject : public CComObjectRoot<IMailSender> {
 public:
  HRESULT SendMail(const char* mailFile, int*) override {
    const CString path = mailFile && *mailFile ? CString(mailFile) : pendingNotice();
    try {
      CComposeMail mail;
      if (!mail.FileMail(path, TRUE) || !send(mail)) return S_FALSE;
    } catch (const CException&) {
      return S_FALSE;
    }
    DeleteFile(path);
    return S_OK;
  }
};

}  // namespace

CONVERTER_LIBRARY(CMailSenderObject, "{85D8FC8C-BE7B-11D1-9B38-0060089F7CC9}")
