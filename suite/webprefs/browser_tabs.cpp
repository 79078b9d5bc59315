#include "suite/webprefs/browser_tabs.h"

#include "suite/webprefs/component_ids.h"
#include "suite/webprefs/general_page.h"
#include "suite/webprefs/home_page.h"

LONG CBrowserSettingsTabCtrl::CreatePages() {
  AddTitledPage(new CBrowserGeneralPage, IDS_TITLE_GENERAL);
  AddTitledPage(new CBrowserHomePage, IDS_TITLE_HOME_PAGE);
  return 0;
}

LONG CBrowserSettingsTabCtrl::SaveProfile(const char* profile) {
  return SaveWithClient(
      profile,
      {browserComponent, [](const CBrowser& settings) { return settings.GetClient(FALSE); },
       &CBrowser::MakeDefaultBrowser, IDS_CLIENT_CHANGED, IDS_REBOOT, IDS_RESTART});
}
