// A wireless modem dials an access code. It is kept as the location's only access number.
#pragma once

#include "suite/dialprefs/location_page.h"

// In the location wizard. The location is saved with it.
class WirelessConfigPage : public CLocationPage {
 public:
  WirelessConfigPage() : CLocationPage(IDD_WIRELESS_WIZARD) {}
  BOOL IsPageComplete() override;

 protected:
  BOOL OnInitDialog() override;
};

// In Location Properties, which save the location.
class CWirelessModemPage : public CLocationPage {
 public:
  CWirelessModemPage() : CLocationPage(IDD_WIRELESS) {}
  BOOL OnSetActive(void* data) override;
  BOOL OnWizardNext() override;

 protected:
  BOOL OnInitDialog() override;
  void OnWireless();
  DECLARE_MESSAGE_MAP()
};
