#pragma once

#include "suite/dialprefs/location_page.h"
#include "suite/dialprefs/properties/network_settings.h"

// The network settings of a location's adapter. They are Windows' own, which gets them when the
// page is left.
class CNetworkPage : public CLocationPage {
 public:
  explicit CNetworkPage(int bias = 0) : CLocationPage(IDD_NETWORK), m_nBias(bias) {}
  BOOL OnApply() override;
  BOOL OnWizardNext() override { return OnApply(); }

 protected:
  BOOL OnInitDialog() override;
  void UpdateControls();
  void OnUsePPPOE();
  void OnAddNameServer();
  void OnRemoveNameServer();
  void OnRestoreDefaults();
  DECLARE_MESSAGE_MAP()

 private:
  void FindAdapter();
  void Fill(bool defaults);
  void ShowDevice(const CDevice& device);
  BOOL TakeAddresses(CDevice& device);
  BOOL TakeNames(CDevice& device);

  DWORD GetAddress(int id);
  BOOL RefuseAddress(UINT textId, int id);
  BOOL IsAddressValid(DWORD address, int id);
  BOOL IsSubnetMaskValid(DWORD mask);
  CIPAddressCtrl& GetAddressControl(int id) {
    return *static_cast<CIPAddressCtrl*>(GetDlgItem(id));
  }
  CComboBox& GetCombo(int id) { return *static_cast<CComboBox*>(GetDlgItem(id)); }

  const int m_nBias;  // see CLocationWizard
  dialprefs::NetworkSettings m_settings;
  CDevice m_pppoeAdapter;  // of this computer
};
