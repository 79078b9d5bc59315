#pragma once

#include "suite/dialprefs/wizard/wizard_page.h"

// What the location is called. The name of one that exists takes the wizard to that one.
class CLocationNamePage : public CLocationWizardPage {
 public:
  CLocationNamePage() : CLocationWizardPage(IDD_LOCATION_NAME, "LocName") {}
  BOOL OnWizardNext() override;
  void SetWizardButtons(int keep) override;

 protected:
  BOOL OnInitDialog() override;
  void OnPlaceChosen();
  void UpdateNext();
  LRESULT OnFocusName(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  CString GetName();
  void UseNewName();
};
