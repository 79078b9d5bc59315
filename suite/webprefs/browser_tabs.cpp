#include "suite/webprefs/browser_tabs.h"

#include "suite/prefskit/component.h"
#include "suite/webprefs/component_ids.h"
#include "suite/webprefs/general_page.h"
#include "suite/webprefs/home_page.h"

LONG CBrowserSettingsTabCtrl::CreatePages() {
  AddTitledPage(new CBrowserGeneralPage, IDS_TITLE_GENERAL);
  AddTitledPage(new CBrowserHomePage, IDS_TITLE_HOME_PAGE);
  return 0;
}

bool CBrowserSettingsTabCtrl::HasOtherClientThanStored(const char* profile) const {
  CBrowser stored;
  stored.Load(profile);
  return stored.GetClient(FALSE) != m_settings->GetClient(FALSE) ||
         stored.GetOtherClientPath() != m_settings->GetOtherClientPath();
}

// While the user is signed on, another browser takes over at once, else at the next sign-on.
LONG CBrowserSettingsTabCtrl::SaveProfile(const char* profile) {
  if (!m_settings) return 0;
  const bool signedOn = m_pSettingsDlg->IsSingleProfile();
  const bool hasOtherClient = HasOtherClientThanStored(profile);
  if (!signedOn && hasOtherClient) {
    CString text;
    text.LoadString(IDS_CLIENT_CHANGED);
    EMessageBox(m_pSettingsDlg, text, "Quorvanta 5.0", MB_OK | MB_ICONINFORMATION);
  }
  if (!SaveSettings(profile)) return 0;
  if (signedOn && hasOtherClient) m_settings->MakeDefaultBrowser();
  return prefskit::notifyComponent(browserComponent, profile, IDS_REBOOT, IDS_RESTART);
}
