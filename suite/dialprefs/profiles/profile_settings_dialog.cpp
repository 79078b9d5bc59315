/*
 * Runs the dialog in which profiles are chosen, made, removed and edited. The settings come from
 * sources, the account's own and those of loaded components, and each source is a set of tabs in
 * m_sources with a row of the same number in the list. Choosing a profile goes through
 * OfferToSave, EditProfile and LoadSources; Apply goes back, renaming the profile first if its
 * address was changed and then letting the sources save. m_profile is the stored profile being
 * edited and has to be loaded anew whenever a wizard or a rename may have changed it.
 */
#include "suite/dialprefs/profiles/profile_settings_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/tips.h"
#include "suite/dialprefs/bold_text.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/dialprefs/focus.h"
#include "suite/dialprefs/profiles/account_tabs.h"
#include "suite/dialprefs/profiles/profile_files.h"
#include "suite/dialprefs/registration.h"
#include "suite/dialprefs/small_images.h"
#include "suite/installdata/installdata.h"
#include "suite/skinframe/dialogs/text_room.h"

using namespace dialprefs;

IMPLEMENT_DYNAMIC(CProfileSettingsDlg, CSettingsDlg)

BEGIN_MESSAGE_MAP(CProfileSettingsDlg, CSettingsDlg)
ON_WM_DESTROY()
ON_CBN_SELCHANGE(IDC_PROFILES, &CProfileSettingsDlg::OnProfileChosen)
ON_BN_CLICKED(IDC_NEW_PROFILE, &CProfileSettingsDlg::OnNewProfile)
ON_BN_CLICKED(IDC_REMOVE_PROFILE, &CProfileSettingsDlg::OnRemoveProfile)
ON_BN_CLICKED(IDC_APPLY, &CProfileSettingsDlg::Apply)
ON_NOTIFY(LVN_ITEMCHANGING, IDC_SOURCES, &CProfileSettingsDlg::OnSourceChanging)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_SOURCES, &CProfileSettingsDlg::OnSourceChanged)
ON_NOTIFY(NM_CLICK, IDC_SOURCES, &CProfileSettingsDlg::OnSourcesClicked)
ON_NOTIFY(NM_RCLICK, IDC_SOURCES, &CProfileSettingsDlg::OnSourcesClicked)
END_MESSAGE_MAP()

CProfileSettingsDlg::CProfileSettingsDlg(const char* profile, bool single, CWnd* parent)
    : CSettingsDlg(IDD_PROFILE_SETTINGS, parent) {
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = IDD_PROFILE_SETTINGS;
  m_bSingleProfile = single;
  // Without a name, or with one that can't be loaded, the default profile is edited.
  if (m_profile.Load(profile ? profile : "") != 0) m_profile.Load(CProfile::GetDefault());
}

// ---- Opening and closing -----------------------------------------------------------------------

BOOL CProfileSettingsDlg::OnInitDialog() {
  const CWaitCursor wait;
  CSettingsDlg::OnInitDialog();
  m_profileList.SubclassDlgItem(IDC_PROFILES, this);
  m_sourceList.SubclassDlgItem(IDC_SOURCES, this);
  m_profileList.SetImageList(&smallImages());
  if (m_bSingleProfile) ShowSingleProfile();
  // There is no profile and the user didn't want to make one, so no source is loaded.
  if (!FillProfiles()) {
    EndDialog(IDCANCEL);
    return FALSE;
  }
  AddSources();
  // The selection is reported back to OnSourceChanged, which shows the first source and creates
  // its pages. So the sources have to be there already.
  m_sourceList.SetItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  m_sourceList.EnableWindow(!m_profile.GetBOOL(CProfile::Dirty));
  // Else Enter would press the first button of the page.
  if (CWnd* const first = GetNextDlgTabItem(nullptr)) first->SetFocus();
  basekit::showTips(m_hWnd, "ManageProfiles");
  EnableToolTips();
  return TRUE;
}

void CProfileSettingsDlg::ShowSingleProfile() {
  constexpr int gap = 5;
  for (const int id : {IDC_PROFILES, IDC_NEW_PROFILE, IDC_REMOVE_PROFILE})
    GetDlgItem(id)->ShowWindow(SW_HIDE);
  CWnd& name = *GetDlgItem(IDC_PROFILE_NAME);
  CRect label, place;
  GetDlgItem(IDC_PROFILE_LABEL)->GetWindowRect(&label);
  name.GetWindowRect(&place);
  place.MoveToXY(label.right + gap, label.top);
  ScreenToClient(&place);
  name.MoveWindow(&place);
  makeBold(*this, m_boldFont, {IDC_PROFILE_NAME});
  name.SetWindowText(m_profile.GetName());
  name.ShowWindow(SW_SHOW);
}

void CProfileSettingsDlg::AddSources() {
  constexpr int iconSize = 32;
  m_icons.Create(iconSize, iconSize, ILC_COLOR16 | ILC_MASK, 3, 1);
  m_sourceList.SetImageList(&m_icons, LVSIL_NORMAL);
  CString name;
  name.LoadString(IDS_ACCOUNT);
  // The account has to stay the first source: LoadSources and RenameToAddress take the front of
  // m_sources for it, the latter with a cast.
  AddSource(std::make_unique<CAccountTabCtrl>(), name, AfxGetApp()->LoadIcon(IDI_ACCOUNT));
  m_components.Load();
  for (int index = 0; index < m_components.GetSize(); ++index) {
    const CCfgComponent& component = m_components[index];
    CETabCtrl* tabs = nullptr;
    int iconId = 0, textId = 0;
    // A component without this function, with a result other than 0 or without tabs gets no row.
    // Its library stays loaded until OnDestroy.
    if (!component.Has("InitConfig") ||
        component.Call<int, CETabCtrl**, int*, int*>("InitConfig", &tabs, &iconId, &textId) != 0 ||
        !tabs)
      continue;
    char text[260] = "";
    LoadString(component.m_hModule, static_cast<UINT>(textId), text, sizeof text);
    // From here the dialog owns the tabs, although a component's library made them.
    AddSource(std::unique_ptr<CSettingsTabCtrl>(static_cast<CSettingsTabCtrl*>(tabs)), text,
              LoadIcon(component.m_hModule, MAKEINTRESOURCE(iconId)));
  }
}

void CProfileSettingsDlg::AddSource(std::unique_ptr<CSettingsTabCtrl> tabs, const CString& name,
                                    HICON icon) {
  tabs->Init(this, IDC_FRAME, CETabCtrl::tabsOnTop);
  m_sources.push_back(std::move(tabs));
  // Rows and m_sources grow together, because the handlers use a row's number as the index into
  // m_sources.
  m_sourceList.InsertItem(m_sourceList.GetItemCount(), name, m_icons.Add(icon));
}

// Pages and tabs are the components' own: they go before the libraries do.
void CProfileSettingsDlg::OnDestroy() {
  basekit::endTips(m_hWnd);
  // Just borrowed from m_sources. Cleared first, so that GetActivePage returns null while the tabs
  // are taken down.
  m_pCurrent = nullptr;
  for (const auto& source : m_sources) source->CleanUp();
  m_sources.clear();
  m_components.FreeAll();
  CSettingsDlg::OnDestroy();
}

// ---- The settings' sources ---------------------------------------------------------------------

void CProfileSettingsDlg::SetPageTitle(const char* title) {
  const CString source = m_sourceList.GetItemText(m_sourceList.GetNextItem(-1, LVNI_SELECTED), 0);
  CString caption;
  // A page named like its source isn't named twice in the caption.
  caption.Format(IDS_PROFILES_TITLE, source.GetString(), source == title ? "" : title);
  SetWindowText(caption);
}

CETabPage* CProfileSettingsDlg::GetActivePage() {
  return m_pCurrent ? m_pCurrent->GetPage(m_pCurrent->GetSelTab()) : nullptr;
}

// What its page refuses to let go stays.
void CProfileSettingsDlg::OnSourceChanging(NMHDR* notice, LRESULT* result) {
  const auto& change = *reinterpret_cast<NMLISTVIEW*>(notice);
  // Set only when the selection bit goes from off to on. Losing the selection, or gaining just the
  // focus, gives 0 and is let through. A result other than 0 makes the list refuse the change.
  const bool isChosen = change.uNewState & ~change.uOldState & LVIS_SELECTED;
  *result = isChosen && m_pCurrent &&
            m_sources[static_cast<std::size_t>(change.iItem)].get() != m_pCurrent &&
            !m_pCurrent->DeactivatePage();
}

void CProfileSettingsDlg::OnSourceChanged(NMHDR* notice, LRESULT* result) {
  const auto& change = *reinterpret_cast<NMLISTVIEW*>(notice);
  *result = 0;
  if (change.uNewState & ~change.uOldState & LVIS_SELECTED) ShowSource(change.iItem);
}

// A click beside the names chooses none: the one whose pages show stays chosen.
void CProfileSettingsDlg::OnSourcesClicked(NMHDR*, LRESULT* result) {
  *result = 0;
  if (m_sourceList.GetSelectedCount() > 0) return;
  const auto shown =
      std::ranges::find(m_sources, m_pCurrent, &std::unique_ptr<CSettingsTabCtrl>::get);
  // This runs through both change handlers again, but without effect: the source is the current
  // one, so no page is deactivated and ShowSource returns at once.
  m_sourceList.SetItemState(static_cast<int>(shown - m_sources.begin()), LVIS_SELECTED,
                            LVIS_SELECTED);
}

void CProfileSettingsDlg::ShowSource(int index) {
  CSettingsTabCtrl* const source = m_sources[static_cast<std::size_t>(index)].get();
  if (source == m_pCurrent) return;
  const CWaitCursor wait;
  // To be fetched before m_pCurrent changes, since GetActivePage goes by it.
  CETabPage* const before = GetActivePage();
  CSettingsTabCtrl* const sourceBefore = m_pCurrent;
  // Pages are created when their source is first shown. The profile is loaded before that, so they
  // find its data.
  if (!source->GetSize()) {
    source->LoadProfile(m_profile.GetName());
    source->CreatePages();
  }
  m_pCurrent = source;
  // A source that has no chosen tab yet reports -1 and starts with tab 0.
  source->ActivatePage(std::max(source->GetSelTab(), 0));
  source->ShowHeader(SW_SHOW);
  // The old page goes after the new one is up, so the frame doesn't stand empty in between.
  if (before && before->GetSafeHwnd()) before->ShowWindow(SW_HIDE);
  if (sourceBefore) sourceBefore->ShowHeader(SW_HIDE);
}

// ---- The profiles ------------------------------------------------------------------------------

CString CProfileSettingsDlg::GetChosenProfile() const {
  CString name;
  if (const int index = m_profileList.GetCurSel(); index >= 0) m_profileList.GetLBText(index, name);
  return name;
}

void CProfileSettingsDlg::SelectProfile(const CString& name) {
  for (int index = 0; index < m_profileList.GetCount(); ++index) {
    CString each;
    m_profileList.GetLBText(index, each);
    // SetCurSel sends no CBN_SELCHANGE, so OnProfileChosen isn't called again from here. An
    // unknown name leaves the selection as it is.
    if (each.CompareNoCase(name) == 0) m_profileList.SetCurSel(index);
  }
}

bool CProfileSettingsDlg::FillProfiles() {
  // The wizard's result isn't looked at: if it was cancelled, there is still no profile and the
  // question comes again.
  while (allProfiles().empty()) {
    CString text, title;
    text.LoadString(IDS_NO_PROFILES);
    if (MessageBox(text, GetApplicationTitle(title, nullptr), MB_YESNO | MB_ICONQUESTION) !=
        IDYES) {
      CloseDialog(IDCANCEL);
      return false;
    }
    ManageProfile(manageNewProfile, m_hWnd, TRUE, nullptr);
    m_profile.Load(CProfile::GetDefault());
  }
  m_profileList.ResetContent();
  for (const CString& name : allProfiles()) {
    COMBOBOXEXITEM item{};
    item.mask = CBEIF_TEXT | CBEIF_IMAGE | CBEIF_SELECTEDIMAGE;
    item.iItem = m_profileList.GetCount();
    item.pszText = const_cast<char*>(name.GetString());
    item.iImage = item.iSelectedImage = imageProfile;
    m_profileList.InsertItem(&item);
  }
  makeRoomForEntries(m_profileList);
  SelectProfile(m_profile.GetName());
  return true;
}

bool CProfileSettingsDlg::OfferToSave() {
  if (!IsModified()) return true;
  CString text, title;
  text.LoadString(IDS_SAVE_PROFILE_CHANGES);
  GetWindowText(title);
  if (MessageBox(text, title, MB_YESNO | MB_ICONQUESTION) == IDYES) {
    // Apply returns nothing. It sets this flag at its very end, so a flag that is still clear
    // means that something stopped it.
    m_bApplied = FALSE;
    Apply();
    if (!m_bApplied) return false;
  }
  // After a No the pages still hold the unsaved values, now without the mark. Callers therefore
  // have to load the sources again.
  SetModified(FALSE);
  return true;
}

void CProfileSettingsDlg::OnProfileChosen() {
  // Read before OfferToSave, whose Apply refills the box and selects the edited profile again.
  const CString chosen = GetChosenProfile();
  if (chosen.IsEmpty()) return;
  // The box already shows the new choice and has to be set back.
  if (!OfferToSave()) return SelectProfile(m_profile.GetName());
  EditProfile(chosen);
}

void CProfileSettingsDlg::EditProfile(const CString& name) {
  m_profile.Load(name);
  // OnRemoveProfile goes by the selection, so the box must show this profile before the prompt can
  // lead there.
  SelectProfile(name);
  if (m_profile.GetBOOL(CProfile::Dirty)) {
    // With any other answer the profile stays dirty, and LoadSources confines the user to the
    // account. The same happens when the update fails.
    switch (PromptDirtyProfile(m_hWnd, name)) {
      case IDYES:
        Update(m_profile);
        break;
      case IDCANCEL:
        return OnRemoveProfile();
    }
  }
  LoadSources();
}

bool CProfileSettingsDlg::Update(CProfile& profile) {
  const HandOver handOver(profile);
  if (!handOver || ManageProfile(manageDirtyProfile, m_hWnd, TRUE, nullptr) != 0) return false;
  return profile.Load() == 0;
}

// A profile that must be updated first shows its account only.
void CProfileSettingsDlg::LoadSources() {
  const bool isDirty = m_profile.GetBOOL(CProfile::Dirty) != 0;
  if (isDirty)
    m_sourceList.SetItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  for (const auto& source : m_sources)
    if (!isDirty || source == m_sources.front()) source->LoadProfile(m_profile.GetName());
  m_sourceList.EnableWindow(!isDirty);
  if (CETabPage* const page = GetActivePage()) page->OnSetActive(nullptr);
  // Comes last, because filling the pages can itself be reported as a change.
  SetModified(FALSE);
}

void CProfileSettingsDlg::OnNewProfile() {
  if (!HasAccessRights(FALSE) || !OfferToSave()) return;
  // What the user didn't want to save is gone also when the wizard was cancelled.
  if (ManageProfile(manageNewProfile, m_hWnd, TRUE, nullptr) != 0) return LoadSources();
  FillProfiles();
  EditProfile(CProfile::GetDefault());
}

// The wizard stores an account under its address. When that is a new one, the profile takes the
// rest of the old one with it.
bool CProfileSettingsDlg::ChangeAccount() {
  if (!OfferToSave()) return false;
  const CString oldName = m_profile.GetName();
  // Noted before the wizard runs, because it may add a profile, and afterwards a new one couldn't
  // be told from those that were there.
  const std::vector<CString> before = allProfiles();
  m_profile.Load(oldName);
  CString newName = oldName;
  {
    const HandOver handOver(m_profile);
    const int mode = m_profile.GetBOOL(CProfile::Dirty) ? manageDirtyProfile : manageAccount;
    if (!handOver || ManageProfile(mode, m_hWnd, TRUE, nullptr) != 0) {
      LoadSources();
      return false;
    }
    CProfile changed;
    // The name counts only if a profile was really stored under it. Otherwise the old one stays,
    // nothing is moved, and the profile is just loaded again.
    if (changed.SerializeEx(1) && isProfile(changed.GetName())) newName = changed.GetName();
  }
  const bool isNew = std::ranges::none_of(
      before, [&](const CString& name) { return name.CompareNoCase(newName) == 0; });
  // If only A existed and the wizard stored B, A's settings and folder move to B. If B was there
  // before, both stay as they are and the dialog merely turns to B.
  if (isNew && !renameProfile(oldName, newName, true)) Tell(IDS_PROFILE_NOT_MOVED, oldName);
  FillProfiles();
  EditProfile(newName);
  return true;
}

void CProfileSettingsDlg::OnRemoveProfile() {
  const CString name = GetChosenProfile();
  if (name.IsEmpty()) return;
  // Afterwards it couldn't be told any more.
  const bool wasDefault = CProfile::GetDefault().CompareNoCase(name) == 0;
  // EditProfile comes here without having loaded the sources, so for a dirty profile that isn't
  // removed this is made up for.
  if (HasAccessRights(FALSE) && RemoveProfile(m_hWnd, name))
    LeaveChosenProfile(wasDefault);
  else if (m_profile.GetBOOL(CProfile::Dirty))
    LoadSources();
}

void CProfileSettingsDlg::LeaveChosenProfile(bool wasDefault) {
  const int place = m_profileList.GetCurSel();
  m_profileList.DeleteItem(place);
  // The next entry moves up into the gap. Of three entries, removing number 2 leaves two, and
  // min(2, 1) selects the new last one. Removing the only one gives -1, no selection, and
  // FillProfiles then offers to make a new profile.
  m_profileList.SetCurSel(std::min(place, m_profileList.GetCount() - 1));
  const CString next = GetChosenProfile();
  if (wasDefault && !next.IsEmpty()) CProfile::SetDefault(next);
  SetModified(FALSE);
  m_profile.Load(next);
  if (FillProfiles()) EditProfile(m_profile.GetName());
}

// ---- Saving ------------------------------------------------------------------------------------

void CProfileSettingsDlg::Apply() {
  CETabPage* const page = GetActivePage();
  if (page && !page->OnApply()) return;
  const CWaitCursor wait;
  if (!isProfile(m_profile.GetName())) return LeaveRemovedProfile();
  // Before the sources save, so that they write under the new name and not into a key that is
  // about to move.
  const CString name = RenameToAddress(m_profile.GetName());
  // Cleared before saving and looked at afterwards: if it is set again by then, something couldn't
  // be saved, and the user is told.
  SetModified(FALSE);
  for (const auto& source : m_sources) source->SaveProfile(name);
  m_profile.Load(name);
  FillProfiles();
  if (IsModified()) return Tell(IDS_PROFILE_NOT_SAVED, name);
  leaveDisabledControl(*this);
  // Tool tips follow the default profile, which needn't be the one edited here.
  CBaseMDIFrameWnd::m_bShowTooltips = CBaseMDIChildWnd::m_bShowTooltips =
      CProfile(CProfile::GetDefault()).GetBOOL(CProfile::ShowTooltips);
  m_bApplied = TRUE;
}

// Another window has removed or renamed it. Saving would bring a part of it back.
void CProfileSettingsDlg::LeaveRemovedProfile() {
  Tell(IDS_PROFILE_GONE, m_profile.GetName());
  m_profile.Load(CProfile::GetDefault());
  if (FillProfiles()) EditProfile(m_profile.GetName());
}

void CProfileSettingsDlg::Tell(UINT textId, const CString& profile) {
  CString text, title;
  AfxFormatString1(text, textId, profile);
  GetWindowText(title);
  MessageBox(text, title, MB_OK | MB_ICONEXCLAMATION);
}

// Profiles are named by their address. One whose address was changed moves there with everything.
CString CProfileSettingsDlg::RenameToAddress(const CString& name) {
  const CProfile stored(name);
  const CProfile& edited = static_cast<CAccountTabCtrl&>(*m_sources.front()).GetSettings();
  const auto differs = [&](CProfile::ProfileStringEnum value) {
    return stored.GetSTR(value) != edited.GetSTR(value);
  };
  const CString address = edited.GetSTR(CProfile::EmailAddress);
  // A profile whose name differs from its address for another reason keeps it; just a change of
  // these two values leads to a rename.
  if ((!differs(CProfile::PrimEmailID) && !differs(CProfile::Domain)) || address == name)
    return name;
  if (renameProfile(name, address)) return address;
  Tell(IDS_PROFILE_NOT_RENAMED, address);
  // The other settings are still saved then, under the old name.
  return name;
}
