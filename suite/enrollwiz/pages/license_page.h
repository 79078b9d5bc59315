#pragma once

#include "suite/enrollwiz/pages/wizard_page.h"

// A text to be read: Enter and Esc stay the wizard's keys, and tabbing here selects nothing.
class CReadOnlyText : public CWnd {
 protected:
  UINT OnGetDlgCode() override;
  DECLARE_MESSAGE_MAP()
};

// The agreement. Next accepts it.
class CLicensePage : public CWizardPage {
  DECLARE_DYNCREATE(CLicensePage)
 public:
  CLicensePage() : CWizardPage(IDD_LICENSE) {}

 protected:
  BOOL OnInitDialog() override;
  HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT type) override;

 private:
  CReadOnlyText m_text;
};
