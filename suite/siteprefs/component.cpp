// What settings windows, sign-on and setup call by name.
#include "suite/prefskit/component.h"

#include "suite/basekit/basekit.h"
#include "suite/siteprefs/component_ids.h"
#include "suite/siteprefs/general_page.h"

namespace {

// The web-space settings of one profile in a settings window.
class CFtpSettingsTabCtrl : public CComponentTabCtrl<CFtp> {
 public:
  LONG SaveProfile(const char* profile) override {
    if (!m_settings || !SaveSettings(profile)) return 0;
    return prefskit::notifyComponent(webSpaceComponent, profile);
  }
  LONG CreatePages() override {
    AddTitledPage(new CWebSpaceGeneralPage, IDS_TITLE_GENERAL);
    return 0;
  }
};

}  // namespace

extern "C" {

BOOL RegisterCfgComponent() { return prefskit::registerComponent(webSpaceComponent, "siteprefs"); }
BOOL UnRegisterCfgComponent() { return prefskit::unregisterComponent(webSpaceComponent); }

LONG InitConfig(CETabCtrl** tabs, int* iconId, int* textId) {
  *tabs = new CFtpSettingsTabCtrl;  // the settings window deletes it
  *iconId = IDI_WEBSPACE_SETTINGS;
  *textId = IDS_SITE_SETTINGS;
  return 0;
}

// The list of sites is the user's own once it is there.
LONG NewProfile(const char* profile) {
  CFtp ftp;
  const LONG result = ftp.Load(profile) == 1 ? ftp.Save() : 0;
  CreateDirectoryPath(ftp.GetFTPFolder());
  CopyFile(GetInstallDir() + "\\FTPSites.dat", ftp.GetFTPFile(), TRUE);
  return result;
}

LONG ApplyProfile(const char*) { return 0; }

}  // extern "C"
