#include "suite/prefskit/settings_tabs.h"

BOOL CSettingsTabCtrl::Init(CWnd* dialog, UINT placeholderId, UINT mode) {
  m_pSettingsDlg = static_cast<CSettingsDlg*>(dialog);
  return CETabCtrl::Init(dialog, placeholderId, mode);
}

LONG CSettingsTabCtrl::LoadProfile(const char*) { return TRUE; }
LONG CSettingsTabCtrl::SaveProfile(const char*) { return TRUE; }
LONG CSettingsTabCtrl::CreatePages() { return TRUE; }
