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

// To the first ones of the list. 0 or SMTP_…; the host may have a port behind a colon.
int sendToFirst(int count, CComposeMail& mail) {
  std::deque<MAILSTORE_ADDRESS> people;
  for (int i = 0; i < count; ++i) {
    const CAddressEntry& person = mail.GetAddressesBCC()[i];
    people.push_back({person.GetUserName(), person.GetEmailAddress(), MAILSTORE_BCC, nullptr});
    if (i > 0) people[people.size() - 2].next = &people.back();
  }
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
  return client.Send();
}

// A server takes a mail for all of its recipients or for none. So that one dead address doesn't
// keep it from the others, smaller and smaller groups are tried; who is refused alone is left out.
// The file then names those who are still waiting.
BOOL sendToAll(CComposeMail& mail, const CString& path) {
  CAddressList& people = mail.GetAddressesBCC();
  for (int group = mail.GetAddressesBCCSize(); group > 0;) {
    const int result = sendToFirst(group, mail);
    if (result == SMTP_RECIPIENT_REFUSED && group > 1) {
      group /= 2;
      continue;
    }
    if (result != 0 && result != SMTP_RECIPIENT_REFUSED) return FALSE;
    people.RemoveAt(0, group);
    group = mail.GetAddressesBCCSize();
    if (group > 0) mail.FileMail(path, FALSE);
  }
  return TRUE;
}

class CMailSenderObject : public CComObjectRoot<IMailSender> {
 public:
  HRESULT SendMail(const char* mailFile, int*) override {
    const CString path = mailFile && *mailFile ? CString(mailFile) : pendingNotice();
    try {
      CComposeMail mail;
      if (!mail.FileMail(path, TRUE) || !sendToAll(mail, path)) return S_FALSE;
    } catch (CArchiveException* failure) {  // it is no mail and never will be
      failure->Delete();
      DeleteFile(path);
      return S_FALSE;
    } catch (CException* failure) {
      failure->Delete();
      return S_FALSE;
    }
    DeleteFile(path);
    return S_OK;
  }
};

}  // namespace

CONVERTER_LIBRARY(CMailSenderObject, "{85D8FC8C-BE7B-11D1-9B38-0060089F7CC9}")
