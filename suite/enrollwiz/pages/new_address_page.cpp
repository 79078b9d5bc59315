#include "suite/enrollwiz/pages/new_address_page.h"

#include "suite/provider/provider.h"

BEGIN_MESSAGE_MAP(CNewAddressPage, CWizardPage)
ON_CONTROL_RANGE(EN_CHANGE, IDC_USER_NAME, IDC_MAILBOX_USER_NAME, &CNewAddressPage::OnNameChanged)
ON_CBN_EDITCHANGE(IDC_DOMAIN, &CNewAddressPage::UpdatePreview)
ON_CBN_SELCHANGE(IDC_DOMAIN, &CNewAddressPage::OnDomainChosen)
END_MESSAGE_MAP()

void CNewAddressPage::UpdatePreview() {
  const CString name = GetText(m_nUserNameID);
  CString email(MAKEINTRESOURCE(IDS_EMAIL_PREFIX)), homepage(MAKEINTRESOURCE(IDS_HOMEPAGE_PREFIX));
  if (!name.IsEmpty()) {
    const CString domain = theApp.GetConfiguration().GetDomain();
    email.Format(IDS_EMAIL_PREVIEW, name, GetText(IDC_DOMAIN));
    homepage.Format(IDS_HOMEPAGE_PREVIEW, provider::homePageHost,
                    domain.IsEmpty() ? CString(provider::domain) : domain, name);
  }
  SetDlgItemText(IDC_EMAIL_PREVIEW, email);
  SetDlgItemText(m_nHomepagePreviewID, homepage);
}

// The box tells of the choice before it shows it.
void CNewAddressPage::OnDomainChosen() {
  auto& domains = *static_cast<CComboBox*>(GetDlgItem(IDC_DOMAIN));
  CString chosen;
  if (domains.GetCurSel() >= 0) domains.GetLBText(domains.GetCurSel(), chosen);
  if (!chosen.IsEmpty()) domains.SetWindowText(chosen);
  UpdatePreview();
}
