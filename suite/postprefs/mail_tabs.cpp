#include "suite/postprefs/mail_tabs.h"

#include "suite/postprefs/account_info_page.h"
#include "suite/postprefs/component_ids.h"
#include "suite/postprefs/general_page.h"
#include "suite/postprefs/read_page.h"
#include "suite/postprefs/send_page.h"
#include "suite/postprefs/servers_page.h"
#include "suite/prefskit/component.h"

LONG CMailSettingsTabCtrl::CreatePages() {
  AddTitledPage(new CMailGeneralPage, IDS_TITLE_GENERAL);
  AddTitledPage(new CMailReadPage, IDS_TITLE_READ);
  AddTitledPage(new CMailSendPage, IDS_TITLE_SEND);
  AddTitledPage(new CMailAccountInfoPage, IDS_TITLE_ACCOUNT_INFO);
  AddTitledPage(new CMailServersPage, IDS_TITLE_SERVERS);
  return 0;
}

bool CMailSettingsTabCtrl::HasOtherClientThanStored(const char* profile) const {
  CMail stored;
  stored.Load(profile);
  return stored.GetClient() != m_settings->GetClient() ||
         stored.GetOtherClientPath() != m_settings->GetOtherClientPath();
}

// While the user is signed on, another client takes over at once, else at the next sign-on.
LONG CMailSettingsTabCtrl::SaveProfile(const char* profile) {
  if (!m_settings) return 0;
  const bool signedOn = m_pSettingsDlg->IsSingleProfile();
  const bool hasOtherClient = HasOtherClientThanStored(profile);
  if (!signedOn && hasOtherClient) {
    CString text;
    text.LoadString(IDS_CLIENT_CHANGED);
    EMessageBox(m_pSettingsDlg, text, "Quorvanta 5.0", MB_OK | MB_ICONINFORMATION);
  }
  if (!SaveSettings(profile)) return 0;
  if (signedOn && hasOtherClient) m_settings->MakeDefaultClient();
  return prefskit::notifyComponent(mailComponent, profile, IDS_REBOOT, IDS_RESTART);
}
