#pragma once

#include <vector>

#include "suite/dialprefs/location_page.h"

// Chooses the location's device and shows that device's own page.
class CLocationPropertiesPage : public CLocationPage {
 public:
  CLocationPropertiesPage();
  BOOL OnSetActive(void* data) override;
  BOOL OnWizardCancel() override;
  // Checks and saves everything. FALSE: something is still to be done.
  virtual BOOL OnPageOK();

 protected:
  BOOL OnInitDialog() override;
  void OnDestroy() override;
  void OnDeviceChosen();
  LRESULT OnDeviceChanged(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  bool LoadDevices();  // false: the computer has none
  void AddDevice(const CDevice& device);
  void AddDevicePages();
  void ShowDevicePage();
  CLocationPage* GetDevicePage();  // null for a device without settings
  bool GetMissingNumbers();
  CComboBoxEx& GetList() { return *static_cast<CComboBoxEx*>(GetDlgItem(IDC_DEVICES)); }

  std::vector<CDevice> m_devices;  // in the list's order
  std::vector<int> m_pages;        // of each device, -1 for none
  CETabCtrl m_inner;
};
