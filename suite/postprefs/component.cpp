// What settings windows, sign-on and setup call by name.
#include "suite/prefskit/component.h"

#include "suite/basekit/basekit.h"
#include "suite/postprefs/component_ids.h"
#include "suite/postprefs/mail_tabs.h"

extern "C" {

BOOL RegisterCfgComponent() { return prefskit::registerComponent(mailComponent, "postprefs"); }
BOOL UnRegisterCfgComponent() { return prefskit::unregisterComponent(mailComponent); }

LONG InitConfig(CETabCtrl** tabs, int* iconId, int* textId) {
  *tabs = new CMailSettingsTabCtrl;  // the settings window deletes it
  *iconId = IDI_MAIL_SETTINGS;
  *textId = IDS_MAIL;
  return 0;
}

LONG NewProfile(const char* profile) {
  CMail mail;
  const LONG result = mail.Load(profile) == 1 ? mail.Save() : 0;
  CreateDirectoryPath(mail.GetRootFolder());
  return result;
}

// After the account's owner has got another name.
LONG UpdateProfile(const char* profile) {
  CMail mail, usual;
  mail.Load(profile);
  usual.Load(profile);
  usual.SetDefaultSendName();
  if (mail.GetSendName() == usual.GetSendName()) return 0;
  mail.SetDefaultValues(profile);
  return mail.Save();
}

LONG ApplyProfile(const char* profile) {
  CMail mail;
  mail.Load(profile);
  return mail.ApplySettings();
}

BOOL LaunchDefaultMail(const char* profile, const char* argument) {
  CMail mail;
  mail.Load(profile);
  return mail.LaunchDefaultMail(argument);
}

LONG SetNonDefault(const char* profile) {
  CMail mail;
  if (const LONG error = mail.Load(profile)) return error;
  mail.SetClient(0);
  return mail.Save();
}

}  // extern "C"
