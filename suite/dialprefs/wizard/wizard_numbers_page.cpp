#include "suite/dialprefs/wizard/wizard_numbers_page.h"

#include "suite/dialprefs/dialprefs.h"
#include "suite/dialprefs/numbers/phone_numbers_page.h"
#include "suite/dialprefs/properties/wireless_pages.h"

BOOL CPhoneNumbersWizardPage::OnInitDialog() {
  CLocationWizardPage::OnInitDialog();
  CDevice device;
  Location().GetDevice(device);
  if (device.IsWirelessModem()) {
    CString title;
    title.LoadString(IDS_WIRELESS_TITLE);
    SetDlgItemText(IDC_TITLE, title);
    m_nHelpID = IDD_WIRELESS_WIZARD;
    m_strMediaPlace = "LocWireless";
    m_pPage = new WirelessConfigPage;
  } else {
    auto* const numbers = new CPhoneNumbersPage;
    numbers->SetStoreOnOK(m_bStore);
    m_pPage = numbers;
  }
  m_pPage->SetLocation(m_pLocation, m_nMode);
  m_inner.Init(this, IDC_FRAME, CETabCtrl::withoutBorder);
  m_inner.AddPage(m_pPage, "");
  return TRUE;
}

void CPhoneNumbersWizardPage::OnDestroy() {
  m_inner.CleanUp();
  CLocationWizardPage::OnDestroy();
}

BOOL CPhoneNumbersWizardPage::OnSetActive(void* data) {
  if (m_inner.GetSelTab() < 0) m_inner.ActivatePage(0);
  return CLocationWizardPage::OnSetActive(data);
}

BOOL CPhoneNumbersWizardPage::OnKillActive(BOOL validate) {
  return m_pPage->OnKillActive(validate);
}

BOOL CPhoneNumbersWizardPage::IsPageComplete() { return m_pPage->IsPageComplete(); }

void CPhoneNumbersWizardPage::SetWizardButtons(int keep) {
  if (!GetWizard().Has(wizardIsStep)) {
    CString finish;
    finish.LoadString(IDS_FINISH_NUMBERS);
    if (!keep) CLocationWizardPage::SetWizardButtons(keep);
    ShowWizardButton(ID_WIZNEXT, SW_SHOW, finish);
    keep = 1;
  }
  CLocationWizardPage::SetWizardButtons(keep);
  EnableNext(true);
}
