/*
 * Shows the configured welcome text and hides the Back button once the base class has set up the
 * wizard's buttons.
 */
#include "suite/enrollwiz/pages/welcome_page.h"

IMPLEMENT_DYNCREATE(CWelcomePage, CWizardPage)

BOOL CWelcomePage::OnInitDialog() {
  CWizardPage::OnInitDialog();
  CString text;
  theApp.GetConfiguration().GetWelcomeText(text, FALSE);
  SetDlgItemText(IDC_WELCOME_TEXT, text);
  return TRUE;
}

void CWelcomePage::SetWizardButtons(int keep) {
  CWizardPage::SetWizardButtons(keep);
  ShowWizardButton(ID_WIZBACK, SW_HIDE, nullptr);
  CETabPage::SetWizardButtons(1);
}
