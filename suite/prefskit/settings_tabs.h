// The tab containers that settings windows show side by side.
#pragma once

#include "suite/prefskit/settings_page.h"

// One source of settings: its model and its pages. Settings components give theirs to the window
// that lists them, which deletes it; the order of the virtual operations is fixed.
class CSettingsTabCtrl : public CETabCtrl {
 public:
  BOOL Init(CWnd* dialog, UINT placeholderId, UINT mode) override;
  // Gets the profile's settings anew.
  virtual LONG LoadProfile(const char* profile);
  // What can't be saved is reported with the dialog's SetModified: then it stays open.
  [[nodiscard]] virtual LONG SaveProfile(const char* profile);
  virtual LONG CreatePages();  // once, before the first is shown

 protected:
  CSettingsDlg* m_pSettingsDlg = nullptr;
};
