#pragma once

#include "suite/dialprefs/location_page.h"

// A location's adapter: whether it connects by PPP over Ethernet, and the network settings of this
// computer, which the host makes itself.
class CNetworkPage : public CLocationPage {
 public:
  CNetworkPage() : CLocationPage(IDD_NETWORK) {}
  BOOL OnApply() override;
  BOOL OnWizardNext() override { return OnApply(); }
  // Without a service that connects by PPP over Ethernet there is nothing to enter.
  bool HasChoices() const { return GetDlgItem(IDC_USE_PPPOE)->IsWindowEnabled() != 0; }

 protected:
  BOOL OnInitDialog() override;
  void UpdateControls();
  void OnNetworkProperties();
  void OnRestoreDefaults();
  DECLARE_MESSAGE_MAP()

 private:
  void FindPPPOEAdapter();
  void Fill(bool defaults);
  void ShowNetwork();
  CComboBox& GetServices() { return *static_cast<CComboBox*>(GetDlgItem(IDC_SERVICE)); }

  CDevice m_pppoeAdapter;  // of this computer
};
