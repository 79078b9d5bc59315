#include "suite/postprefs/mail.h"

#include "suite/basekit/basekit.h"
#include "suite/provider/provider.h"

// It keeps the values of the profile too, yet stored lists know it as an object of its own kind.
IMPLEMENT_SERIAL(CMail, CObject, 1)

namespace {

constexpr DWORD smtpPort = 25;
constexpr DWORD pop3Port = 110;

DWORD orUsual(DWORD port, DWORD usual) { return port ? port : usual; }

}  // namespace

CMail::CMail() {
  ConstructDefaults();
  SetRegistryKey(nullptr);
}

CMail& CMail::operator=(const CMail& other) {
  m_choices = other.m_choices;
  m_outgoing = other.m_outgoing;
  m_incoming = other.m_incoming;
  m_strSendName = other.m_strSendName;
  m_strSignature = other.m_strSignature;
  m_servers = other.m_servers;
  m_strName = other.m_strName;
  m_strRegistryKey = other.m_strRegistryKey;
  m_strRootFolder = other.m_strRootFolder;
  m_pStored = other.m_pStored;
  return *this;
}

void CMail::ConstructDefaults() {
  m_choices = MailChoices();
  m_choices.client = GetUsualClient();
  m_outgoing.port = smtpPort;
  m_incoming.port = pop3Port;
}

void CMail::RestoreDefaults() {
  ConstructDefaults();
  if (!m_strName.IsEmpty()) SetDefaultValues(m_strName);
}

void CMail::SetDefaultMail() {
  m_outgoing = {GetSTR(OutServer), orUsual(GetDWORD(OutServerPort), smtpPort)};
  m_incoming = {GetSTR(InServer), orUsual(GetDWORD(InServerPort), pop3Port)};
}

BOOL CMail::IsOwnAddress(const CString& address) const {
  if (address.CompareNoCase(GetSTR(EmailAddress)) == 0) return TRUE;
  for (int i = 0; i < m_servers.GetSize(); ++i)
    if (address.CompareNoCase(m_servers[i].GetEmailAddress()) == 0) return TRUE;
  return FALSE;
}

void CMail::SetDefaultSendName() {
  m_strSendName = GetSTR(FName, TRUE) + " " + GetSTR(LName, TRUE);
}

void CMail::SetDefaultSignature() {
  CMapStringToString tokens(10);
  tokens.SetAt("{USER_FIRSTNAME}", GetSTR(FName, TRUE));
  tokens.SetAt("{USER_LASTNAME}", GetSTR(LName, TRUE));
  tokens.SetAt("{MAIL_ADDRESS}", GetSTR(EmailAddress));
  CString text =
      "--- {USER_FIRSTNAME} {USER_LASTNAME}\r\n"
      "--- {MAIL_ADDRESS}\r\n"
      "--- Quorvanta: ";
  text += CString(provider::slogan) + "\r\n";
  if (ReplaceTokens(&tokens, text) == 0) m_strSignature = text;
}

LONG CMail::SetDefaultValues(const char*) {
  if (GetSTR(FName, TRUE).IsEmpty()) return profileFailed;
  SetDefaultSendName();
  SetDefaultSignature();
  return 0;
}

void CMail::SetSignature(const char* text) {
  m_strSignature = text;
  const CString last = m_strSignature.Right(1);
  if (!last.IsEmpty() && last != "\r" && last != "\n") m_strSignature += "\r\n";
}
