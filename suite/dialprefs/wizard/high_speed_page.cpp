/*
 * Shows the network settings inside a wizard page by placing a CNetworkPage in a tab control of
 * its own. The outer page supplies the explanation and the buttons, and passes Next on to the
 * inner page, which decides whether the wizard may go on.
 */
#include "suite/dialprefs/wizard/high_speed_page.h"

#include "suite/dialprefs/properties/network_page.h"

BOOL CLocationNetworkPage::OnInitDialog() {
  CLocationWizardPage::OnInitDialog();
  auto* const page = new CNetworkPage;
  page->SetLocation(m_pLocation, m_nMode);
  m_inner.Init(this, IDC_FRAME, CETabCtrl::withoutBorder);
  m_inner.AddPage(page, "");
  m_inner.ActivatePage(0);
  Explain(page->HasChoices());
  return TRUE;
}

void CLocationNetworkPage::Explain(bool hasChoices) {
  CString format, text, button;
  GetDlgItemText(IDC_EXPLANATION, format);
  if (!hasChoices) format.LoadString(IDS_NOTHING_TO_ENTER);
  button.LoadString(m_nMode == inWizard ? IDS_FINISH : IDS_NEXT);
  // The mark of the access key would otherwise appear in the running text.
  button.Remove('&');
  text.Format(format, button.GetString());
  SetDlgItemText(IDC_EXPLANATION, text);
  if (hasChoices) text.LoadString(IDS_HIGH_SPEED_EXPLANATION);
  SetDlgItemText(IDC_HIGH_SPEED_EXPLANATION, hasChoices ? text : CString());
}

void CLocationNetworkPage::OnDestroy() {
  m_inner.CleanUp();
  CLocationWizardPage::OnDestroy();
}

BOOL CLocationNetworkPage::OnSetActive(void* data) {
  // Activates the inner page again if none is selected.
  if (m_inner.GetSelTab() < 0) m_inner.ActivatePage(0);
  return CLocationWizardPage::OnSetActive(data);
}

void CLocationNetworkPage::SetWizardButtons(int keep) {
  if (m_nMode == inWizard) {
    CString finish;
    finish.LoadString(IDS_FINISH);
    if (!keep) CLocationWizardPage::SetWizardButtons(keep);
    // In a wizard of its own this is the last page, so Next is labeled as Finish. The call below
    // passes 1 for keep in that case.
    ShowWizardButton(ID_WIZNEXT, SW_SHOW, finish);
  }
  CLocationWizardPage::SetWizardButtons(m_nMode == inWizard ? 1 : keep);
  EnableNext(true);
}

BOOL CLocationNetworkPage::OnWizardNext() { return m_inner.GetPage(0)->OnWizardNext(); }
