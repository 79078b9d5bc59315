#include "suite/postprefs/mail_tabs.h"

#include "suite/postprefs/account_info_page.h"
#include "suite/postprefs/component_ids.h"
#include "suite/postprefs/general_page.h"
#include "suite/postprefs/read_page.h"
#include "suite/postprefs/send_page.h"
#include "suite/postprefs/servers_page.h"

LONG CMailSettingsTabCtrl::CreatePages() {
  AddTitledPage(new CMailGeneralPage, IDS_TITLE_GENERAL);
  AddTitledPage(new CMailReadPage, IDS_TITLE_READ);
  AddTitledPage(new CMailSendPage, IDS_TITLE_SEND);
  AddTitledPage(new CMailAccountInfoPage, IDS_TITLE_ACCOUNT_INFO);
  AddTitledPage(new CMailServersPage, IDS_TITLE_SERVERS);
  return 0;
}

LONG CMailSettingsTabCtrl::SaveProfile(const char* profile) {
  return SaveWithClient(profile,
                        {mailComponent, [](const CMail& settings) { return settings.GetClient(); },
                         &CMail::MakeDefaultClient, IDS_CLIENT_CHANGED, IDS_REBOOT, IDS_RESTART});
}
