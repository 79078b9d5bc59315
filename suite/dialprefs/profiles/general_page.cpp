/*
 * Shows whose account a profile is, as plain text, and edits one setting of it, the restriction
 * flag. Show fills the controls, with the member's data or, for a dirty profile, with a notice in
 * the place of the address; Take carries the check box back into the profile. The country box
 * filled in OnInitDialog doubles as the table from which GetAddressText reads country names.
 * Changing the account itself is handed to the settings dialog.
 */
#include "suite/dialprefs/profiles/general_page.h"

#include "platform/shell/help.h"
#include "suite/basekit/basekit.h"
#include "suite/dialprefs/bold_text.h"
#include "suite/dialprefs/profiles/profile_files.h"
#include "suite/dialprefs/profiles/profile_settings_dialog.h"

BEGIN_MESSAGE_MAP(CAccountGeneralPage, CAccountPage)
ON_BN_CLICKED(IDC_CHANGE_ACCOUNT, &CAccountGeneralPage::OnChange)
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

namespace {

constexpr DWORD unitedStates = 1;
constexpr int values[] = {IDC_NAME,          IDC_ADDRESS,   IDC_COMPANY,      IDC_DAY_PHONE,
                          IDC_EVENING_PHONE, IDC_ACCESS_ID, IDC_EMAIL_ADDRESS};

CString fullName(const CProfile& profile) {
  CString name;
  for (const auto part : {CProfile::FName, CProfile::MName, CProfile::LName}) {
    const CString text = profile.GetSTR(part, TRUE);
    // Empty parts are skipped, so a missing middle name leaves one blank between the others and
    // not two.
    if (text.IsEmpty()) continue;
    if (!name.IsEmpty()) name += " ";
    name += text;
  }
  return name;
}

// The last account that isn't restricted can't be: nobody could change anything any more.
bool isOnlyUnrestricted(const CString& name) {
  // The profile itself is left out, so the answer is about the others. With A free and B
  // restricted, A gets true and its box is disabled, while B gets false because A is still free. A
  // lone profile has no others and gets true as well.
  return std::ranges::none_of(dialprefs::allProfiles(), [&](const CString& other) {
    return other.CompareNoCase(name) != 0 && !CProfile(other).GetBOOL(CProfile::RestrictCfg);
  });
}

}  // namespace

BOOL CAccountGeneralPage::OnInitDialog() {
  CAccountPage::OnInitDialog();
  GetCountries(*static_cast<CComboBox*>(GetDlgItem(IDC_LOCATION_COUNTRY)), unitedStates);
  makeBold(*this, m_boldFont,
           {IDC_NAME, IDC_ADDRESS, IDC_COMPANY, IDC_DAY_PHONE, IDC_EVENING_PHONE, IDC_ACCESS_ID,
            IDC_EMAIL_ADDRESS});
  if (GetSettingsDlg()->IsSingleProfile()) GetDlgItem(IDC_CHANGE_ACCOUNT)->ShowWindow(SW_HIDE);
  EnableToolTips();
  return TRUE;
}

void CAccountGeneralPage::Show(const CProfile& profile) {
  const BOOL isDirty = profile.GetBOOL(CProfile::Dirty);
  // The update notice fills a single control. Without this the other ones would keep the data of
  // the profile shown before.
  for (const int id : values) SetDlgItemText(id, "");
  if (isDirty)
    ShowUpdateNotice();
  else
    ShowMember(profile);
  CString label;
  label.LoadString(isDirty ? IDS_UPDATE : IDS_CHANGE);
  SetDlgItemText(IDC_CHANGE_ACCOUNT, label);
  Enable({IDC_RESTRICT}, HasAdminRights(TRUE) && !isOnlyUnrestricted(profile.GetName()));
  CheckDlgButton(IDC_RESTRICT, profile.GetBOOL(CProfile::RestrictCfg) != 0);
}

void CAccountGeneralPage::ShowUpdateNotice() {
  CString notice;
  notice.LoadString(IDS_DIRTY_PROFILE);
  SetDlgItemText(IDC_ADDRESS, notice);
}

void CAccountGeneralPage::ShowMember(const CProfile& profile) {
  SetDlgItemText(IDC_NAME, fullName(profile));
  SetDlgItemText(IDC_ADDRESS, GetAddressText(profile));
  SetDlgItemText(IDC_COMPANY, profile.GetSTR(CProfile::Company));
  SetDlgItemText(IDC_ACCESS_ID, profile.GetSTR(CProfile::AccessID));
  SetDlgItemText(IDC_EMAIL_ADDRESS, profile.GetSTR(CProfile::EmailAddress));
  const auto showPhone = [&](int id, CProfile::ProfileStringEncodeEnum value) {
    CString number = profile.GetSTR(value, TRUE);
    // Numbers of other countries are shown as they are stored.
    if (profile.GetDWORD(CProfile::CountryID) == unitedStates && !number.IsEmpty())
      number = GetFormattedPhoneNumber(m_hWnd, number);
    SetDlgItemText(id, number);
  };
  showPhone(IDC_DAY_PHONE, CProfile::DayNo);
  showPhone(IDC_EVENING_PHONE, CProfile::EveNo);
}

CString CAccountGeneralPage::GetAddressText(const CProfile& profile) {
  auto& countries = *static_cast<CComboBox*>(GetDlgItem(IDC_LOCATION_COUNTRY));
  CString country;
  const int entry = SetCurCountry(countries, profile.GetDWORD(CProfile::CountryID));
  if (entry >= 0) countries.GetLBText(entry, country);
  // The list's entries can carry a suffix in brackets: "France (33)" becomes "France". An entry
  // that begins with the bracket stays whole.
  if (const int code = country.ReverseFind('('); code > 0) country = country.Left(code).Trim();
  const auto text = [&](auto value) { return profile.GetSTR(value, TRUE); };
  CString address;
  address.Format("%s\n%s, %s %s\n%s", text(CProfile::Address), text(CProfile::City),
                 text(CProfile::State), text(CProfile::Zip), country);
  return address;
}

BOOL CAccountGeneralPage::Take(CProfile& profile) {
  // A disabled box still reports its check mark, so the flag that Show put there comes back
  // unchanged when the user may not alter it.
  profile.SetBOOL(CProfile::RestrictCfg, IsDlgButtonChecked(IDC_RESTRICT) != 0);
  return TRUE;
}

void CAccountGeneralPage::OnChange() {
  if (HasAccessRights(FALSE)) GetDialog().ChangeAccount();
}

void CAccountGeneralPage::OnContextMenu(CWnd* control, CPoint point) {
  // One button serves for changing and for updating. For a dirty profile its help is looked up
  // under the id of the update button.
  const bool isUpdate = control && control->GetDlgCtrlID() == IDC_CHANGE_ACCOUNT &&
                        GetEdited().GetBOOL(CProfile::Dirty);
  if (!isUpdate) return CAccountPage::OnContextMenu(control, point);
  ::WinHelp(m_hWnd, m_strHelpFile, HELP_CONTEXTPOPUP, GetCtrlHelpId(IDC_UPDATE_ACCOUNT));
}
