// Sends composed mail by the mail host that it names. Its hidden recipients see nobody else.
#include <deque>

#include "platform/mailstore/smtp.h"
#include "suite/basekit/basekit.h"
#include "suite/import/shared/converter_library.h"
#include "suite/import/shared/refused_people.h"
#include "suite/interfaces/mail_sender.h"

namespace {

constexpr int usualPort = 25;
constexpr DWORD secondsOfSilence = 30;

CString pendingNotice() {
  CString path = GetInstallDir();
  QvaPathAppend(path, "ABMAIL.TXT");
  return path;
}

struct Outcome {
  int result;  // 0 or SMTP_…
  bool mayPassLater;
};

// To the first ones of the list. The host may have a port behind a colon.
Outcome sendToFirst(int count, CComposeMail& mail) {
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
  const int result = client.Send();
  return {result, client.GetRefusal().starts_with('4')};
}

// A server takes a mail for all of its recipients or for none. So that one dead address doesn't
// keep it from the others, smaller and smaller groups are tried. Who is refused alone for good is
// noted and left out; who is refused for a while goes to the end, for the next connection. The file
// always names those who are still waiting. Where one after the other is refused, few are tried at
// once: a server may take mail for nobody else.
// Who has got it gets it only once, even when the others have to wait. On a full disk they get it
// now all the same.
void keepRest(CComposeMail& mail, const CString& path) {
  try {
    static_cast<void>(mail.FileMail(path, FALSE));
  } catch (CFileException* failure) {
    failure->Delete();
  }
}

bool sendToAll(CComposeMail& mail, const CString& path) {
  CAddressList& people = mail.GetAddressesBCC();
  int untried = mail.GetAddressesBCCSize(), refusedInARow = 0;
  for (int group = untried; untried > 0;) {
    const Outcome outcome = sendToFirst(group, mail);
    const bool isRefused = outcome.result == SMTP_RECIPIENT_REFUSED;
    if (isRefused && group > 1) {
      group /= 2;
      continue;
    }
    if (outcome.result != 0 && !isRefused) return false;
    if (isRefused) {
      CAddressEntry person = people[0];
      if (outcome.mayPassLater)
        people.Add(person);
      else
        CRefusedPeople::Add(person);
    }
    people.RemoveAt(0, group);
    untried -= group;
    refusedInARow = isRefused ? refusedInARow + 1 : 0;
    group = std::max(untried >> std::min(3 * refusedInARow, 30), 1);
    if (mail.GetAddressesBCCSize() > 0) keepRest(mail, path);
  }
  return mail.GetAddressesBCCSize() == 0;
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
