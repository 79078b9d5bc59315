// The mail settings of one profile in a settings window.
#pragma once

#include "suite/postprefs/mail.h"
#include "suite/postprefs/resource.h"
#include "suite/prefskit/component_page.h"

using CMailPage = CComponentPage<CMail>;

// Brings the pages of mail settings, and hands changes to the mail client when they are saved.
class CMailSettingsTabCtrl : public CComponentTabCtrl<CMail> {
 public:
  LONG SaveProfile(const char* profile) override;
  LONG CreatePages() override;
};
