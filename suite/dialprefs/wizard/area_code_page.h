#pragma once

#include "suite/dialprefs/wizard/wizard_page.h"

// The country, and the telephone number that the user dials from or at least its area code.
class CLocationAnalogPage : public CLocationWizardPage {
 public:
  CLocationAnalogPage() : CLocationWizardPage(IDD_AREA_CODE, "LocDialProps") {}
  BOOL OnWizardNext() override;

 protected:
  BOOL OnInitDialog() override;
  void UpdateControls();
  void OnNumberChanged(UINT id);
  DECLARE_MESSAGE_MAP()

 private:
  CComboBox& GetCountry() { return *static_cast<CComboBox*>(GetDlgItem(IDC_LOCATION_COUNTRY)); }
  void ShowLocalNumber();
  void ShowSpecialNumber();
  bool TakeLocalNumber(DWORD country);
  bool TakeSpecialNumber();

  bool m_bOffersSpecialNumber = false;
};
