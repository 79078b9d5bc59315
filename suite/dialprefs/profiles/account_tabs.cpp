#include "suite/dialprefs/profiles/account_tabs.h"

#include "suite/dialprefs/profiles/general_page.h"
#include "suite/dialprefs/profiles/mailboxes_page.h"
#include "suite/dialprefs/profiles/miscellaneous_page.h"
#include "suite/dialprefs/profiles/profile_settings_dialog.h"

LONG CAccountTabCtrl::SaveProfile(const char* profile) {
  return m_settings && !SaveSettings(profile);
}

LONG CAccountTabCtrl::CreatePages() {
  AddTitledPage(new CAccountGeneralPage, IDS_GENERAL);
  AddTitledPage(new CMailboxesPage, IDS_MAILBOXES);
  AddTitledPage(new CMiscellaneousPage, IDS_MISCELLANEOUS);
  return 0;
}

CProfileSettingsDlg& CAccountPage::GetDialog() {
  return static_cast<CProfileSettingsDlg&>(*GetSettingsDlg());
}
