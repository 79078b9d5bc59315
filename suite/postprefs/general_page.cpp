#include "suite/postprefs/general_page.h"

#include "suite/basekit/basekit.h"

BEGIN_MESSAGE_MAP(CMailGeneralPage, CMailPage)
ON_WM_DESTROY()
ON_CBN_SELCHANGE(IDC_CLIENT, &CMailGeneralPage::UpdateControls)
ON_BN_CLICKED(IDC_CHECK, &CMailGeneralPage::UpdateControls)
ON_BN_CLICKED(IDC_PLAY_SOUND, &CMailGeneralPage::UpdateControls)
ON_BN_CLICKED(IDC_OWN_SOUND, &CMailGeneralPage::UpdateControls)
ON_BN_CLICKED(IDC_SOUND_FROM_FILE, &CMailGeneralPage::UpdateControls)
ON_BN_CLICKED(IDC_BROWSE_CLIENT, &CMailGeneralPage::OnBrowseClient)
ON_BN_CLICKED(IDC_BROWSE_SOUND, &CMailGeneralPage::OnBrowseSound)
ON_BN_CLICKED(IDC_RESTORE_DEFAULTS, &CMailGeneralPage::OnRestoreDefaults)
END_MESSAGE_MAP()

namespace {

constexpr char mailBox[] = "Quorvanta MailBox";
constexpr char otherClient[] = "* Other Mail Client";
constexpr UINT leastMinutes = 1, mostMinutes = 99;
enum Sound : DWORD { noSound = 0, ownSound = 1, soundFromFile = 2 };

constexpr TickBox<CMail> boxes[] = {
    {IDC_CHECK, &CMail::GetCheck, &CMail::SetCheck},
    {IDC_EMPTY_TRASH, &CMail::GetEmptyTrash, &CMail::SetEmptyTrash},
    {IDC_CHECK_DEFAULT_CLIENT, &CMail::GetCheckDefaultMailClient,
     &CMail::SetCheckDefaultMailClient},
    {IDC_RESTRICT, &CMail::GetRestrictEmail, &CMail::SetRestrictEmail},
    {IDC_ASK_FILTERS, &CMail::GetDontWarnFilterDeletion, &CMail::SetDontWarnFilterDeletion, true},
    {IDC_ASK_ADDRESSES, &CMail::GetDontWarnABookEntryDeletion,
     &CMail::SetDontWarnABookEntryDeletion, true},
    {IDC_ASK_BLOCKED_SENDERS, &CMail::GetDontWarnBSenderEntryDeletion,
     &CMail::SetDontWarnBSenderEntryDeletion, true},
    {IDC_ASK_ADDING, &CMail::GetDontConfirmOnAddingPersonToAddressBook,
     &CMail::SetDontConfirmOnAddingPersonToAddressBook, true},
};
constexpr TextField<CMail> texts[] = {
    {IDC_OTHER_CLIENT, &CMail::GetOtherClientPath, &CMail::SetOtherClientPath},
    {IDC_SOUND_FILE, &CMail::GetPlaySoundFile, &CMail::SetPlaySoundFile},
};

CString ownProgram() {
  CString program = GetInstallDir();
  QvaPathAppend(program, "BROWSER.EXE");
  char expanded[MAX_PATH] = {};
  ExpandEnvironmentStrings(program, expanded, sizeof expanded);
  return expanded;
}

bool isUsable(UINT minutes) { return minutes >= leastMinutes && minutes <= mostMinutes; }

}  // namespace

BOOL CMailGeneralPage::OnInitDialog() {
  CMailPage::OnInitDialog();
  m_clients.Attach(*GetDlgItem(IDC_CLIENT));
  m_clients.Add(mailBox, ownProgram());
  m_clients.Add("Outlook Express", GetAppPath("MSIMN.EXE"));
  m_clients.Add("Netscape", GetAppPath("NETSCAPE.EXE"));
  m_clients.AddAlways(otherClient);
  static_cast<CSpinButtonCtrl*>(GetDlgItem(IDC_CHECK_SPIN))->SetRange(leastMinutes, mostMinutes);
  basekit::showTips(m_hWnd, "MailSettings");
  return TRUE;
}

void CMailGeneralPage::OnDestroy() {
  basekit::endTips(m_hWnd);
  CMailPage::OnDestroy();
}

void CMailGeneralPage::Show(const CMail& mail) {
  m_clients.Select(mail.GetClient());
  ShowValues(mail, boxes);
  ShowValues(mail, texts);
  SetDlgItemInt(IDC_CHECK_MINUTES, mail.GetCheckMinutes());
  CheckDlgButton(IDC_PLAY_SOUND, mail.GetPlaySound() != noSound);
  const bool fromFile = mail.GetPlaySound() == soundFromFile && FileExists(mail.GetPlaySoundFile());
  if (mail.GetPlaySound() == soundFromFile && !fromFile) SetDlgItemText(IDC_SOUND_FILE, "");
  CheckRadioButton(IDC_OWN_SOUND, IDC_SOUND_FROM_FILE,
                   fromFile ? IDC_SOUND_FROM_FILE : IDC_OWN_SOUND);
  UpdateControls();
}

void CMailGeneralPage::UpdateControls() {
  const CString client = m_clients.GetSelected();
  const bool suite = client == mailBox;
  for (int page = 1; page < m_pTabs->GetSize(); ++page) m_pTabs->EnableTab(page, suite);
  Enable({IDC_PLAY_SOUND, IDC_CHECK, IDC_ASK_FILTERS, IDC_ASK_ADDRESSES, IDC_ASK_BLOCKED_SENDERS,
          IDC_ASK_ADDING, IDC_EMPTY_TRASH, IDC_CHECK_DEFAULT_CLIENT},
         suite);
  const bool sound = suite && IsDlgButtonChecked(IDC_PLAY_SOUND);
  Enable({IDC_OWN_SOUND, IDC_SOUND_FROM_FILE}, sound);
  Enable({IDC_SOUND_FILE, IDC_BROWSE_SOUND}, sound && IsDlgButtonChecked(IDC_SOUND_FROM_FILE));
  Enable({IDC_CHECK_MINUTES, IDC_CHECK_SPIN, IDC_CHECK_LABEL},
         suite && IsDlgButtonChecked(IDC_CHECK));
  Enable({IDC_RESTRICT}, suite && mayChangeRestriction(IsDlgButtonChecked(IDC_RESTRICT) != 0));

  const int command = client == otherClient ? SW_SHOW : SW_HIDE;
  for (const int id : {IDC_OTHER_CLIENT_LABEL, IDC_OTHER_CLIENT, IDC_BROWSE_CLIENT})
    GetDlgItem(id)->ShowWindow(command);
  Enable({IDC_CLIENT, IDC_OTHER_CLIENT, IDC_BROWSE_CLIENT}, HasAccessRights(TRUE));
}

void CMailGeneralPage::OnBrowseClient() {
  browseForProgram(*this, IDC_OTHER_CLIENT, IDS_PROGRAM_FILES);
}
void CMailGeneralPage::OnBrowseSound() {
  browseForFile(*this, IDC_SOUND_FILE, IDS_SOUND_FILES, "WAV");
}

void CMailGeneralPage::OnRestoreDefaults() {
  CMail defaults;
  defaults.Load(GetEdited().GetName());
  defaults.RestoreDefaults();
  ShowInstead(defaults);
}

// ---- Taking the values -------------------------------------------------------------------------

bool CMailGeneralPage::HasValidClient() {
  if (m_clients.GetSelected() != otherClient || namesProgram(*this, IDC_OTHER_CLIENT)) return true;
  ShowWarning(IDS_NO_CLIENT, IDC_OTHER_CLIENT);
  return false;
}

bool CMailGeneralPage::HasValidSound() {
  if (!IsDlgButtonChecked(IDC_PLAY_SOUND) || !IsDlgButtonChecked(IDC_SOUND_FROM_FILE) ||
      FileExists(GetText(IDC_SOUND_FILE)))
    return true;
  CString text, title;
  text.LoadString(IDS_NO_SOUND_FILE);
  title.LoadString(IDS_INVALID_VALUE);
  MessageBox(text, title, MB_OK | MB_ICONINFORMATION);
  GotoDlgCtrl(GetDlgItem(IDC_SOUND_FILE));
  return false;
}

bool CMailGeneralPage::HasValidMinutes() {
  const UINT minutes = GetDlgItemInt(IDC_CHECK_MINUTES, nullptr, FALSE);
  if (!IsDlgButtonChecked(IDC_CHECK) || isUsable(minutes)) return true;
  CString text, title;
  text.Format(IDS_INVALID_MINUTES, leastMinutes, mostMinutes);
  title.LoadString(IDS_INVALID_VALUE);
  MessageBox(text, title, MB_OK | MB_ICONEXCLAMATION);
  GotoDlgCtrl(GetDlgItem(IDC_CHECK_MINUTES));
  return false;
}

BOOL CMailGeneralPage::Take(CMail& mail) {
  if (!HasValidClient() || !HasValidSound() || !HasValidMinutes()) return FALSE;
  mail.SetClient(m_clients.GetSelected());
  TakeValues(mail, boxes);
  TakeValues(mail, texts);
  if (const UINT minutes = GetDlgItemInt(IDC_CHECK_MINUTES, nullptr, FALSE); isUsable(minutes))
    mail.SetCheckMinutes(minutes);
  mail.SetPlaySound(!IsDlgButtonChecked(IDC_PLAY_SOUND)       ? noSound
                    : IsDlgButtonChecked(IDC_SOUND_FROM_FILE) ? soundFromFile
                                                              : ownSound);
  return TRUE;
}
