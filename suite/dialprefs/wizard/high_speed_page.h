#pragma once

#include "suite/dialprefs/wizard/wizard_page.h"

// The settings of a network adapter, the last step of its locations.
class CLocationNetworkPage : public CLocationWizardPage {
 public:
  CLocationNetworkPage() : CLocationWizardPage(IDD_HIGH_SPEED, "LocNetwork") {}
  BOOL OnSetActive(void* data) override;
  BOOL OnWizardNext() override;
  void SetWizardButtons(int keep) override;

 protected:
  BOOL OnInitDialog() override;
  void OnDestroy() override;

 private:
  void Explain(bool hasChoices);

  CETabCtrl m_inner;  // holds the network page
};
