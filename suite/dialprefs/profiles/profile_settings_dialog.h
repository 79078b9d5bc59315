#pragma once

#include <memory>
#include <vector>

#include "suite/prefskit/component_list.h"
#include "suite/prefskit/settings_tabs.h"
#include "suite/profilestore/profile.h"

// Everything that belongs to a profile: the account's own pages and those of the settings
// components. From sign-on all profiles can be chosen and managed; while the user is signed on,
// only the own one shows.
class CProfileSettingsDlg : public CSettingsDlg {
  DECLARE_DYNAMIC(CProfileSettingsDlg)

 public:
  // A profile that isn't there is replaced by the default one.
  CProfileSettingsDlg(const char* profile, bool single, CWnd* parent);

  // By the sign-up wizard. True: the account was changed.
  bool ChangeAccount();
  // Anew, and selects the edited one. Without any profile it offers to make one; false when there
  // still is none, and the window closes.
  bool FillProfiles();

  void SetPageTitle(const char* title) override;
  CETabPage* GetActivePage() override;
  void Apply() override;

 protected:
  BOOL OnInitDialog() override;
  void OnDestroy() override;
  void OnProfileChosen();
  void OnNewProfile();
  void OnRemoveProfile();
  void OnSourceChanging(NMHDR* notice, LRESULT* result);
  void OnSourceChanged(NMHDR* notice, LRESULT* result);
  void OnSourcesClicked(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  void ShowSingleProfile();
  void AddSources();
  void AddSource(std::unique_ptr<CSettingsTabCtrl> tabs, const CString& name, HICON icon);
  void ShowSource(int index);

  CString GetChosenProfile() const;
  void SelectProfile(const CString& name);
  bool OfferToSave();  // FALSE: the changes can't be saved as they are
  void EditProfile(const CString& name);
  bool Update(CProfile& profile);  // a dirty one
  void LoadSources();
  void LeaveChosenProfile(bool wasDefault);      // which was removed
  CString RenameToAddress(const CString& name);  // its name then
  void LeaveRemovedProfile();
  void Tell(UINT textId, const CString& profile);

  CListCtrl m_sourceList;
  CComboBoxEx m_profileList;
  CImageList m_icons;
  CFont m_boldFont;
  CCfgComponentArray m_components;
  std::vector<std::unique_ptr<CSettingsTabCtrl>> m_sources;  // in the list's order
  CSettingsTabCtrl* m_pCurrent = nullptr;
  CProfile m_profile;  // as it was stored when it was chosen
};
