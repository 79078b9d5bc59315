#pragma once

#include "suite/dialprefs/wizard/wizard_page.h"

// How the telephone line of the location is dialed.
class CDialingOptionsPage : public CLocationWizardPage {
 public:
  CDialingOptionsPage() : CLocationWizardPage(IDD_DIALING_OPTIONS, "LocDialOpts") {}
  BOOL OnWizardNext() override;

 protected:
  BOOL OnInitDialog() override;
  void UpdateControls();
  DECLARE_MESSAGE_MAP()
};
