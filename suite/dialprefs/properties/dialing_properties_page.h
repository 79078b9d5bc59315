#pragma once

#include "suite/dialprefs/location_page.h"

// How a modem's location is dialed, with the number as it will be dialed.
class CDialingPropertiesPage : public CLocationPage {
 public:
  CDialingPropertiesPage() : CLocationPage(IDD_DIALING_PROPERTIES) {}
  BOOL OnSetActive(void* location) override;  // CLocation to show; null: the own one
  BOOL OnApply() override;
  BOOL OnWizardNext() override { return OnApply(); }

 protected:
  BOOL OnInitDialog() override;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  void OnAreaCodeRules();
  void OnModemProperties();
  void OnAdvanced();
  void OnWireless();
  DECLARE_MESSAGE_MAP()

 private:
  void ShowLocation(const CLocation& location);
  void ShowPreview();
  void StoreInto(CLocation& location);
  CComboBox& GetCountry() { return *static_cast<CComboBox*>(GetDlgItem(IDC_LOCATION_COUNTRY)); }

  bool m_bShowing = false;  // what changes now, no user has changed
};
