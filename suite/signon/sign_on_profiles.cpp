// The profiles of the Sign On window: their list, and the name and password that go with one.
#include "suite/basekit/basekit.h"
#include "suite/connclient/connclient.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/installdata/installdata.h"
#include "suite/signon/phone_book_entry.h"
#include "suite/signon/resource.h"
#include "suite/signon/sign_on_dialog.h"
#include "suite/signon/sign_on_lists.h"
#include "suite/skinframe/dialogs/text_room.h"

namespace {

int findExact(const CComboBoxEx& box, const CString& text) {
  for (int i = 0; i < box.GetCount(); ++i) {
    CString item;
    box.GetLBText(i, item);
    if (item == text) return i;
  }
  return -1;
}

// The first profile that wasn't there before; empty when there is none.
CString addedProfile(const CStringArray& before) {
  CStringArray names;
  CProfile::GetProfiles(names);
  for (int i = 0; i < names.GetSize(); ++i)
    if (std::ranges::find(before, names[i]) == before.end()) return names[i];
  return {};
}

// A dial writes its profile's entry anew, which puts it last. Here each keeps its place.
void orderAsProfiles(std::vector<CString>& entries) {
  CStringArray profiles;
  CProfile::GetProfiles(profiles);
  std::vector<CString> ordered;
  for (int i = 0; i < profiles.GetSize(); ++i) {
    const CString entry = CPhoneBookEntry::profilePrefix + profiles[i];
    if (std::ranges::count(entries, entry)) ordered.push_back(entry);
  }
  auto next = ordered.begin();
  for (CString& entry : entries)
    if (std::ranges::count(ordered, entry)) entry = *next++;
}

std::vector<CString> phoneBook() {
  std::vector<CString> names;
  COHEnumDevData entries;
  if (entries.Load(CLSID_PhoneBookEntries))
    while (entries.Next()) names.emplace_back(entries.GetEntryName());
  orderAsProfiles(names);
  return names;
}

}  // namespace

CString CProfileMgrDlg::SelectedProfile() const { return selectedText(m_cboProfiles); }

void CProfileMgrDlg::FillProfiles(const CString& wanted) {
  CStringArray profiles;
  CProfile::GetProfiles(profiles);
  CString standard = CProfile::GetDefault();
  if (!isProfile(standard)) {
    if (profiles.GetSize() > 0)
      CProfile::SetDefault(standard = profiles[0]);
    else
      GetDefaultConnectoid(standard);
  }
  // How the program was started says only what is selected at first.
  const CString started = std::exchange(m_wish.name, CString());

  m_cboProfiles.ResetContent();
  for (const CString& entry : phoneBook()) {
    const CString profile = profileOfEntry(entry);
    const bool isSuites = !profile.IsEmpty();
    addItem(m_cboProfiles, isSuites ? profile : entry, isSuites ? imageProfile : imageEntry,
            isSuites);
  }
  for (int i = 0; i < profiles.GetSize(); ++i)
    if (findExact(m_cboProfiles, profiles[i]) < 0)
      addItem(m_cboProfiles, profiles[i], imageProfile, TRUE);
  // What is wanted may have gone.
  const int selected = findExact(m_cboProfiles, wanted.IsEmpty() ? started : wanted);
  m_cboProfiles.SetCurSel(selected >= 0 ? selected
                                        : std::max(0, findExact(m_cboProfiles, standard)));
  addItem(m_cboProfiles, stringOf(IDS_NEW_PROFILE), imageNew, FALSE);
  makeRoomForEntries(m_cboProfiles);
  m_nProfile = m_cboProfiles.GetCurSel();
  OnProfileChanged();
}

void CProfileMgrDlg::OnSelchangeProfiles() {
  const CString name = SelectedProfile();
  const BOOL chosen = std::exchange(m_bProfileClosedUp, FALSE);
  if (name == stringOf(IDS_NEW_PROFILE)) {
    if (chosen) return MakeProfile();
    m_cboProfiles.SetCurSel(std::max(0, m_cboProfiles.GetCurSel() - 1));  // passed by an arrow key
  } else if (CProfile profile; profile.Load(name) == 0 && profile.GetBOOL(CProfile::Dirty)) {
    if (!HandleDirtyProfile(name)) return;
  }
  m_nProfile = m_cboProfiles.GetCurSel();
  OnProfileChanged();
}

void CProfileMgrDlg::MakeProfile() {
  if (!MayConfigure()) {
    m_cboProfiles.SetCurSel(m_nProfile);
    return;
  }
  const CString before = CProfile::GetDefault();
  CStringArray profiles;
  CProfile::GetProfiles(profiles);
  const bool isFinished = ManageProfile(manageNewProfile, m_hWnd, TRUE, nullptr) == 0;
  // An account that was ordered is there, also when the wizard was left behind that.
  const CString added = addedProfile(profiles);
  if (!isFinished && added.IsEmpty() && CProfile::GetDefault() == before) {
    m_cboProfiles.SetCurSel(m_nProfile);
    return;
  }
  if (isFinished && CSetupData::GetRebootFlag()) QVAExitWindowsEx(EWX_REBOOT, 0);
  FillProfiles(added);
}

// The chosen profile stays so, unless it got another name or a new one was made.
void CProfileMgrDlg::ManageProfiles(const CString& profile) {
  CStringArray before, after;
  CProfile::GetProfiles(before);
  ProfileSettings(m_hWnd, profile, FALSE);
  if (!EnsureProfilesExist()) return;
  CProfile::GetProfiles(after);
  const bool isKept = isProfile(profile) && after.GetSize() <= before.GetSize();
  FillProfiles(isKept ? profile : addedProfile(before));
}

bool CProfileMgrDlg::HandleDirtyProfile(const CString& name) {
  const int answer = PromptDirtyProfile(m_hWnd, name);
  if (answer == IDYES) {
    if (ManageProfile(manageDirtyProfile, m_hWnd, TRUE, nullptr) == 0) FillProfiles(name);
  } else if (answer == IDCANCEL && MayConfigure() && RemoveProfile(m_hWnd, name)) {
    if (!EnsureProfilesExist()) return false;
    FillProfiles("");
  }
  return true;
}

bool CProfileMgrDlg::EnsureProfilesExist() {
  const auto hasProfiles = [] {
    CStringArray profiles;
    CProfile::GetProfiles(profiles);
    return !profiles.IsEmpty();
  };
  if (hasProfiles()) return true;
  if (Ask(IDS_NO_PROFILES, "", "", MB_YESNO | MB_ICONQUESTION) == IDYES)
    ManageProfile(manageNewProfile, nullptr, TRUE, nullptr);
  if (hasProfiles()) return true;
  Ask(IDS_NO_PROFILES_LEFT, "", "", MB_OK | MB_ICONERROR);
  EndDialog(IDCANCEL);
  return false;
}

void CProfileMgrDlg::OnProfileChanged() {
  m_bSavePassword = FALSE;
  m_strPassword.Empty();
  const CString name = SelectedProfile();
  BOOL canConfigure = FALSE;
  if (CProfile profile; !name.IsEmpty() && profile.Load(name) == 0) {
    ShowSuiteProfile(profile);
    canConfigure = TRUE;
  } else if (!name.IsEmpty() && !ShowPhoneBookEntry(name)) {
    return;
  }
  GetDlgItem(IDC_CONFIGURE)->EnableWindow(canConfigure);
  for (const int id : {IDC_PASSWORD_LABEL, IDC_PASSWORD, IDC_SAVE_PASSWORD})
    GetDlgItem(id)->EnableWindow(!name.IsEmpty());
  UpdateData(FALSE);
  GetDlgItem(IDC_SIGN_ON)->EnableWindow(!m_strPassword.IsEmpty());
  GetDlgItem(IDC_PASSWORD)->Invalidate();
}

void CProfileMgrDlg::ShowSuiteProfile(const CProfile& profile) {
  m_bSavePassword = profile.GetBOOL(CProfile::SavePW);
  if (m_bSavePassword) m_strPassword = profile.GetSTR(CProfile::PW2, TRUE);
  FillLocations(SelectedLocationName(), TRUE);
  ShowUserNameRow(FALSE);
}

// FALSE: the entry has gone meanwhile, and the list was made anew.
bool CProfileMgrDlg::ShowPhoneBookEntry(const CString& name) {
  CPhoneBookEntry entry(name);
  const std::optional<RASDIALPARAMS> parameters = entry.GetDialParams();
  if (!parameters) {
    if (name != stringOf(IDS_NEW_PROFILE)) FillProfiles("");
    return false;
  }
  if (entry.HasPassword() && parameters->szPassword[0]) {
    m_bSavePassword = TRUE;
    m_strPassword = parameters->szPassword;
  }
  m_strUser = parameters->szUserName;
  FillLocations(CLocation::GetDefault(), FALSE);
  ShowUserNameRow(TRUE);
  return true;
}

// The password's row makes room for the user name's.
void CProfileMgrDlg::ShowUserNameRow(BOOL show) {
  const auto placeOf = [this](int id) {
    CRect place;
    GetDlgItem(id)->GetWindowRect(place);
    ScreenToClient(place);
    return place;
  };
  const auto move = [this](int id, int x, int y) {
    GetDlgItem(id)->SetWindowPos(nullptr, x, y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
  };
  constexpr int gap = 5;
  for (const int id : {IDC_USER_LABEL, IDC_USER})
    GetDlgItem(id)->ShowWindow(show ? SW_SHOWNA : SW_HIDE);
  const CRect user = placeOf(IDC_USER), password = placeOf(IDC_PASSWORD);
  const CRect label = placeOf(IDC_PASSWORD_LABEL), check = placeOf(IDC_SAVE_PASSWORD);
  const int row = user.top - placeOf(IDC_PROFILES).top;
  const int top = show ? user.top + row : user.top;
  move(IDC_PASSWORD, user.left, top);
  move(IDC_PASSWORD_LABEL, label.left, top + (password.Height() - label.Height()) / 2);
  if (show)
    move(IDC_SAVE_PASSWORD, user.left + password.Width() + gap,
         top + (password.Height() - check.Height()) / 2);
  else
    move(IDC_SAVE_PASSWORD, user.left, top + password.Height() + gap);
}

void CProfileMgrDlg::OnPasswordEdited() {
  GetDlgItem(IDC_SIGN_ON)->EnableWindow(GetDlgItem(IDC_PASSWORD)->GetWindowTextLength() > 0);
}
