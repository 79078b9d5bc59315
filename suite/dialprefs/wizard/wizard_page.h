#pragma once

#include "suite/dialprefs/location_page.h"
#include "suite/dialprefs/wizard/location_wizard.h"

// A step of the location wizard. Its clip is played when it shows.
class CLocationWizardPage : public CLocationPage {
 public:
  CLocationWizardPage(UINT templateId, const char* mediaPlace) : CLocationPage(templateId) {
    m_strMediaPlace = mediaPlace;
  }
  BOOL OnSetActive(void* data) override {
    PlayMedia();
    return CLocationPage::OnSetActive(data);
  }

 protected:
  CLocationWizard& GetWizard() { return static_cast<CLocationWizard&>(*GetLocationDialog()); }
  void EnableNext(bool enable) { GetWizard().GetDlgItem(ID_WIZNEXT)->EnableWindow(enable); }
};
