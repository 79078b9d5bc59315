/*
 * Carries one letter from its template to the mail sender. The text lives in the mail and, where
 * the disk allows, also in a working file; FillIn replaces the tokens in one of them and keeps the
 * mail up to date. Prepare has to come before editing, and Store before SendPending, because the
 * sender reads the pending file and not this object.
 */
#include "suite/import/notify/notice.h"

#include "platform/windows/framework/framework.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/import/notify/resource.h"
#include "suite/installdata/installdata.h"
#include "suite/interfaces/mail_sender.h"

namespace {

// SetOldAddress finds a mention by exactly this wording, so the text of IDS_OLD_ADDRESS has to
// agree with it.
constexpr char oldAddressMark[] = "P.S. My old email address was (";
constexpr DWORD usualPort = 25;

CString fileNamed(const char* name) {
  CString path = GetInstallDir();
  QvaPathAppend(path, name);
  return path;
}
CString people() { return fileNamed("NOTIFY.AB"); }
CString ownTemplate() { return fileNamed("MAIL.TXT"); }
CString workingText() { return fileNamed("TEMPMAIL.TXT"); }
CString pendingMail() { return fileNamed("ABMAIL.TXT"); }

CString textOf(UINT id) { return MAKEINTRESOURCE(static_cast<int>(id)); }

// With the domain "d" and the ID "ann", a pattern "%1/~%2" becomes "d/~ann".
CString homePageOf(const CProfile& profile) {
  CSetupCfg configuration;
  configuration.SetFile(fileNamed("SETUP.CFG"));
  CString page = configuration.GetUserHomepage();
  page.Replace("%1", profile.GetSTR(CProfile::Domain));
  page.Replace("%2", profile.GetSTR(CProfile::AccessID));
  return page;
}

}  // namespace

CNotice::CNotice(const CString& profile) {
  // Load answers 0 on success. Once a profile is accepted the default one isn't tried; if neither
  // will do, sender and host stay unset.
  for (const CString& name : {profile, CProfile::GetDefault()})
    if (!m_bHasProfile && !name.IsEmpty())
      m_bHasProfile = m_profile.Load(name) == 0 && m_profile.Validate();
  if (!m_bHasProfile) return;
  m_mail.SetUserNameFROM(m_profile.GetSTR(CProfile::FName, TRUE) + " " +
                         m_profile.GetSTR(CProfile::LName, TRUE));
  m_mail.SetEmailAddressFROM(m_profile.GetSTR(CProfile::EmailAddress));
  CString host = m_profile.GetSTR(CProfile::OutServer);
  const DWORD port = m_profile.GetDWORD(CProfile::OutServerPort);
  // The mail sender splits the host at the colon and takes 25 where there is none. So 2525 gives
  // "host:2525", while 0 and 25 add nothing.
  if (port != 0 && port != usualPort) host.AppendFormat(":%u", port);
  m_mail.SetMailHost(host);
}

bool CNotice::IsPending() { return FileExists(pendingMail()); }

void CNotice::Prepare() {
  try {
    m_mail.SetAddressesBCC(people());
  } catch (CException* failure) {  // a damaged list: the user adds the people
    failure->Delete();
    GetPeople().RemoveAll();
  }
  CString letter;
  // The user's own template goes before the built-in text if it can be read.
  SetLetter(ReadMailBody(ownTemplate(), letter) == 0 ? letter : textOf(IDS_LETTER));
  m_mail.SetMailSubject(textOf(IDS_SUBJECT));
  m_mail.SetAppName("Notify");
  m_mail.SetAppBuildNum("1.00.001");
}

// Where the letter names the former one already, it is replaced there.
void CNotice::SetOldAddress(const CString& address) {
  // The first address has no mention to replace, as FillIn puts it in for its token. A later one
  // turns "(a)" into "(b)" within the mention, and an empty one removes the whole mention.
  if (!m_strOldAddress.IsEmpty() && m_strOldAddress != address) {
    const auto mention = [](const CString& named) { return oldAddressMark + named + ")"; };
    CString letter = m_mail.GetMailContent();
    letter.Replace(mention(m_strOldAddress), address.IsEmpty() ? CString() : mention(address));
    SetLetter(letter);
  }
  m_strOldAddress = address;
}

// Works in the file if the letter is there and reads the result back into the mail. If that fails,
// the tokens are replaced in the mail's own text, and SetLetter tries the file again. Without a
// profile the tokens stay as they are.
void CNotice::FillIn() {
  CMapStringToString tokens;
  if (m_bHasProfile) {
    CString oldAddress;
    // Without an old address the token gives way to nothing, not to a sentence with a gap.
    if (!m_strOldAddress.IsEmpty()) oldAddress.Format(UINT{IDS_OLD_ADDRESS}, m_strOldAddress);
    tokens.SetAt("{MAIL_ADDRESS}", m_profile.GetSTR(CProfile::EmailAddress));
    tokens.SetAt("{USER_FIRSTNAME}", m_profile.GetSTR(CProfile::FName, TRUE));
    tokens.SetAt("{USER_LASTNAME}", m_profile.GetSTR(CProfile::LName, TRUE));
    tokens.SetAt("{HOME_PAGE}", homePageOf(m_profile));
    tokens.SetAt("{NOTIFY_OLDADDRESS}", oldAddress);
  }
  CString letter;
  if (m_bIsLetterInFile && ReplaceTokensInFile(workingText(), tokens) == 0 &&
      ReadMailBody(workingText(), letter) == 0) {
    m_mail.SetMailContent(letter);
    return;
  }
  letter = m_mail.GetMailContent();
  ReplaceTokens(&tokens, letter);
  SetLetter(letter);
}

// This changes the letter: tokens that are filled in here are gone from it afterwards.
CString CNotice::GetLetter() {
  FillIn();
  return m_mail.GetMailContent();
}

// The mail gets the text first, so a failed write loses nothing and merely sends FillIn the other
// way.
void CNotice::SetLetter(const CString& text) {
  m_mail.SetMailContent(text);
  m_bIsLetterInFile = WriteMailBody(workingText(), text) == 0;
}

bool CNotice::Store() {
  FillIn();
  try {
    return m_mail.FileMail(pendingMail(), FALSE);
  } catch (CException* failure) {
    failure->Delete();
    return false;
  }
}

bool CNotice::SendPending() {
  const CWaitCursor wait;
  int status = 0;
  CoInitialize(nullptr);
  bool isSent = false;
  {
    // The inner block releases the sender before CoUninitialize.
    CComPtr<IMailSender> sender;
    // SendMail answers S_FALSE when it fails or people still wait, and SUCCEEDED would take that
    // for success.
    isSent = SUCCEEDED(CoCreateInstance(CLSID_MailSender, CLSCTX_INPROC_SERVER, &sender)) &&
             sender->SendMail(pendingMail(), &status) == S_OK;
  }
  CoUninitialize();
  const CString programs = CString(basekit::dialerKey) + "\\Watch\\Processes";
  char program[MAX_PATH] = "";
  GetModuleFileName(nullptr, program, sizeof program);
  // The sender deletes a file that it can't read as a mail. Then nothing is left to retry, and the
  // entry goes although the result is false.
  if (isSent || !IsPending())  // or it was no letter
    basekit::deleteValue(HKEY_LOCAL_MACHINE, programs, program);
  else
    basekit::noteValue(HKEY_LOCAL_MACHINE, programs, program, CString(program));
  return isSent;
}

// The pending mail isn't touched, since a later run may still need it.
void CNotice::RemoveWorkFiles() {
  DeleteFile(people());
  DeleteFile(workingText());
}
