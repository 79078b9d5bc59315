/*
 * Declares the wizard page on which the user picks the connecting device; its vector of devices
 * backs the list control item by item.
 */
#pragma once

#include <vector>

#include "suite/dialprefs/wizard/wizard_page.h"

// Which device connects the computer at this location.
class CDevicesPage : public CLocationWizardPage {
 public:
  CDevicesPage() : CLocationWizardPage(IDD_DEVICES, "LocDevice") {}
  BOOL OnSetActive(void* data) override;
  BOOL OnWizardNext() override;
  void SetWizardButtons(int keep) override;

 protected:
  BOOL OnInitDialog() override;
  void OnDestroy() override;
  void OnTimer(UINT_PTR timer);
  void OnWireless();
  void OnModemProperties();
  void OnDeviceChosen(NMHDR* notice, LRESULT* result);
  void OnDoubleClick(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  void LookForDevices();
  void FillList(const CString& selected);
  bool IsPreferred(const CDevice& device);
  void AskForModem();
  void UpdateControls();
  // The pointer leads into m_devices and is void once LookForDevices replaces them.
  CDevice* GetChosen();  // null without a choice

  CListCtrl m_list;
  std::vector<CDevice> m_devices;  // in the list's order
  // Limits the question to one, although the page is activated repeatedly.
  bool m_bAskedForModem = false;
};
