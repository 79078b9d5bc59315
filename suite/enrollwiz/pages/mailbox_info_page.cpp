#include "suite/enrollwiz/pages/mailbox_info_page.h"

#include "platform/shell/help.h"
#include "suite/basekit/basekit.h"
#include "suite/enrollwiz/account/domains.h"
#include "suite/enrollwiz/account/service_urls.h"

IMPLEMENT_DYNCREATE(CMailboxInfoPage, CWizardPage)

BEGIN_MESSAGE_MAP(CMailboxInfoPage, CNewAddressPage)
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

BOOL CMailboxInfoPage::OnInitDialog() {
  CWizardPage::OnInitDialog();
  SetText(IDC_MAILBOX_DESCRIPTION, IDS_MAILBOX_DESCRIPTION);
  fillDomains(*this, IDC_DOMAIN, true);
  ShowProfile();
  return TRUE;
}

void CMailboxInfoPage::ShowProfile() {
  setDomain(*this, IDC_DOMAIN, Profile().GetSTR(CProfile::Domain));
  SetDlgItemText(IDC_USER_NAME, Profile().GetSTR(CProfile::PrimEmailID));
  SetDlgItemText(IDC_CURRENT_PASSWORD, Profile().GetSTR(CProfile::PW2, TRUE));
  SetDlgItemText(IDC_MAILBOX_USER_NAME, Profile().GetSTR(CProfile::SubEmailID));
  SetDlgItemText(IDC_PASSWORD, Profile().GetSTR(CProfile::PW3, TRUE));
  UpdatePreview();
}

int CMailboxInfoPage::ValidatePage(CString& message) {
  for (const int id : {IDC_USER_NAME, IDC_CURRENT_PASSWORD, IDC_MAILBOX_USER_NAME, IDC_PASSWORD})
    if (GetText(id).IsEmpty()) return Refuse(message, IDS_ALL_FIELDS_REQUIRED, id);
  for (const int id : {IDC_USER_NAME, IDC_CURRENT_PASSWORD})
    if (!isKnownToProvider(GetText(id), message)) return id;
  if (CheckDomain(GetText(IDC_DOMAIN), message) != 0) return IDC_DOMAIN;
  if (IsValidUsername(GetText(IDC_MAILBOX_USER_NAME), message) != 0) return IDC_MAILBOX_USER_NAME;
  if (IsValidPassword(GetText(IDC_PASSWORD), message) != 0) return IDC_PASSWORD;
  CProfile& profile = Profile();
  profile.SetSTR(CProfile::PrimEmailID, GetText(IDC_USER_NAME));
  profile.SetSTR(CProfile::PW2, GetText(IDC_CURRENT_PASSWORD), TRUE);
  profile.SetSTR(CProfile::SubEmailID, GetText(IDC_MAILBOX_USER_NAME));
  profile.SetSTR(CProfile::PW3, GetText(IDC_PASSWORD), TRUE);
  profile.SetSTR(CProfile::Domain, GetText(IDC_DOMAIN));
  FillServiceUrls(profile);
  if (const CString address = profile.GetSTR(CProfile::EmailAddress); !address.IsEmpty())
    profile.SetName(address);
  profile.SerializeEx(0);
  return 0;
}

void CMailboxInfoPage::OnContextMenu(CWnd* control, CPoint point) {
  constexpr std::pair<int, int> fieldOfLabel[] = {
      {IDC_PASSWORD_LABEL, IDC_CURRENT_PASSWORD},
      {IDC_MAILBOX_USER_NAME_LABEL, IDC_MAILBOX_USER_NAME},
      {IDC_MAILBOX_PASSWORD_LABEL, IDC_PASSWORD}};
  const int id = control ? control->GetDlgCtrlID() : 0;
  for (const auto& [label, field] : fieldOfLabel)
    if (id == label) {
      ::WinHelp(m_hWnd, m_strHelpFile, HELP_CONTEXTPOPUP, GetCtrlHelpId(field));
      return;
    }
  CWizardPage::OnContextMenu(control, point);
}
