/*
 * Finds out whether a refused request was in fact carried out by an earlier call whose answer got
 * lost. A mark in the registry stands for an unanswered call: NoteCall sets it before a call, and
 * NoteRefusal or NoteSuccess settles it afterwards. Find acts only if an older mark was there.
 * Depending on the transaction, it then fetches the account, looks for the mailbox in it, or has
 * the call repeated with the changed login.
 */
#include "suite/enrollwiz/registration/lost_answer.h"

#include "suite/basekit/registry/stored_value.h"
#include "suite/enrollwiz/account/service_urls.h"
#include "suite/enrollwiz/application.h"
#include "suite/interfaces/progress.h"

namespace {

constexpr char unansweredCall[] = "UnansweredCall";

void setUnanswered(bool is) {
  if (is)
    basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::versionKey, unansweredCall, DWORD{TRUE});
  else
    basekit::deleteValue(HKEY_LOCAL_MACHINE, basekit::versionKey, unansweredCall);
}

// Fetches the account that the archive names into the archive.
bool retrieveAccount(DWORD connection, CWnd* owner) {
  CConnectionDlg dialog(connection | PD_USE_EXISTING_CONNECTION, MT_RETRIEVE_ACCOUNT_NOLISTS, 0,
                        owner);
  return dialog.DoModal() == IDOK;
}

// The name is compared without regard to case, the password exactly.
bool hasMailbox(const CProfile& account, const CString& user, const CString& password) {
  for (POSITION place = account.m_mailboxes.GetHeadPosition(); place;) {
    const CProfile& mailbox = *account.m_mailboxes.GetNext(place);
    if (mailbox.GetSTR(CProfile::PrimEmailID).CompareNoCase(user) == 0 &&
        mailbox.GetSTR(CProfile::PW2, TRUE) == password)
      return true;
  }
  return false;
}

}  // namespace

void CLostAnswer::NoteCall() {
  // Read before the mark is set, or each call would take its own mark for an older one.
  m_bWasBroken = basekit::readNumber(basekit::versionKey, unansweredCall) != 0;
  setUnanswered(true);
}

// The refusal answers this call but not an older one, so the mark goes back to what NoteCall
// found.
void CLostAnswer::NoteRefusal() { setUnanswered(m_bWasBroken); }

void CLostAnswer::NoteSuccess() {
  m_bWasBroken = false;
  setUnanswered(false);
}

CLostAnswer::Finding CLostAnswer::Find(LONG transaction, DWORD refusal, DWORD connection,
                                       CWnd* owner) {
  if (!m_bWasBroken) return none;
  // The name may be taken by the very account or mailbox that the lost call created.
  const bool isNameTaken = refusal & progressUserName;
  switch (transaction) {
    case MT_CREATE_ACCOUNT:
      return isNameTaken && retrieveAccount(connection, owner) ? done : none;
    case MT_CREATE_MAILBOX:
      return isNameTaken && TakeMailbox(connection, owner) ? done : none;
    case MT_UPDATE_ACCOUNT:
      return refusal & progressAccountUnknown ? UseChangedLogin() : none;
    default:
      return none;
  }
}

bool CLostAnswer::TakeMailbox(DWORD connection, CWnd* owner) {
  CProfile& mailbox = *theApp.GetProfile();
  // Name and password are those of the mailbox that was asked for; finding both in the fetched
  // account shows that it is the member's own.
  const CString user = mailbox.GetSTR(CProfile::SubEmailID);
  const CString password = mailbox.GetSTR(CProfile::PW3, TRUE);
  CProfile account;
  const bool isThere = retrieveAccount(connection, owner) && account.SerializeEx(1) &&
                       hasMailbox(account, user, password);
  if (isThere) {
    mailbox.SetSTR(CProfile::PrimEmailID, user);
    mailbox.SetSTR(CProfile::PW2, password, TRUE);
    FillServiceUrls(mailbox);
  }
  // The fetched account went into the archive, so the mailbox's profile is written back whether it
  // was found or not.
  mailbox.SerializeEx(0);
  return isThere;
}

CLostAnswer::Finding CLostAnswer::UseChangedLogin() {
  CProfile& profile = *theApp.GetProfile();
  // The second refusal, with the new login already tried: the former profile comes back, and the
  // mark is cleared so that Find doesn't start over.
  if (m_pBeforeChange) {
    // It wasn't that.
    profile = *std::exchange(m_pBeforeChange, nullptr);
    profile.SerializeEx(0);
    NoteSuccess();
    return none;
  }
  if (!profile.m_lLoginChanged) return none;
  // Copied before the login is changed, so that the next refusal can undo all of it.
  m_pBeforeChange = std::make_unique<CProfile>(profile);
  const CString name = profile.GetSTR(CProfile::NewPrimEmailID);
  const CString password = profile.GetSTR(CProfile::PW8, TRUE);
  // An empty new name or password leaves that part of the login as it is.
  if (!name.IsEmpty()) profile.SetSTR(CProfile::PrimEmailID, name);
  if (!password.IsEmpty()) profile.SetSTR(CProfile::PW2, password, TRUE);
  profile.m_lLoginChanged = FALSE;
  profile.SerializeEx(0);
  return tryAgain;
}
