#pragma once

#include "suite/dialprefs/wizard/wizard_page.h"

// What the location dials: access numbers, or the access code of a wireless modem.
class CPhoneNumbersWizardPage : public CLocationWizardPage {
 public:
  explicit CPhoneNumbersWizardPage(bool store)
      : CLocationWizardPage(IDD_WIZARD_NUMBERS, "LocPhoneNumber"), m_bStore(store) {}
  BOOL OnSetActive(void* data) override;
  BOOL OnKillActive(BOOL validate) override;
  BOOL IsPageComplete() override;
  void SetWizardButtons(int keep) override;

 protected:
  BOOL OnInitDialog() override;
  void OnDestroy() override;

 private:
  const bool m_bStore;
  CETabCtrl m_inner;
  CLocationPage* m_pPage = nullptr;  // the inner tab control's
};
