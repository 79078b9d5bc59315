#pragma once

#include "suite/dialprefs/profiles/account_tabs.h"
#include "suite/dialprefs/profiles/theme_list.h"

// The profile's theme, with a preview, and which tips and prompts it wants.
class CMiscellaneousPage : public CAccountPage {
 public:
  CMiscellaneousPage() : CAccountPage(IDD_MISCELLANEOUS) {}

 protected:
  BOOL OnInitDialog() override;
  BOOL OnKillActive(BOOL validate) override;
  void Show(const CProfile& profile) override;
  BOOL Take(CProfile& profile) override;
  void OnThemeChosen();
  void OnRestoreDefaults();
  DECLARE_MESSAGE_MAP()

 private:
  CComboBox& GetList() { return *static_cast<CComboBox*>(GetDlgItem(IDC_THEMES)); }
  // Null without a choice. Of two themes with one name the first stands for both.
  const dialprefs::Theme* GetChosen();
  void UseTheme(const CString& file);

  std::vector<dialprefs::Theme> m_themes;
  CThemePreview m_preview;
  CString m_strShown;
};
