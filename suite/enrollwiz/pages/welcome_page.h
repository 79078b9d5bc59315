#pragma once

#include "suite/enrollwiz/pages/wizard_page.h"

// Greets those who can't hear the narration.
class CWelcomePage : public CWizardPage {
  DECLARE_DYNCREATE(CWelcomePage)
 public:
  CWelcomePage() : CWizardPage(IDD_WELCOME) {}
  void SetWizardButtons(int keep) override;

 protected:
  BOOL OnInitDialog() override;
};
