// The browser settings of one profile in a settings window.
#pragma once

#include "suite/prefskit/component_page.h"
#include "suite/webprefs/browser.h"
#include "suite/webprefs/resource.h"

using CBrowserPage = CComponentPage<CBrowser>;

// Brings the pages of browser settings, and hands changes to the browser when they are saved.
class CBrowserSettingsTabCtrl : public CComponentTabCtrl<CBrowser> {
 public:
  LONG SaveProfile(const char* profile) override;
  LONG CreatePages() override;
};
