#include "suite/enrollwiz/pages/access_info_update_page.h"

#include "suite/basekit/basekit.h"
#include "suite/interfaces/enrollwiz.h"

IMPLEMENT_DYNCREATE(CAccessInfoUpdatePage, CWizardPage)

BEGIN_MESSAGE_MAP(CAccessInfoUpdatePage, CWizardPage)
ON_BN_CLICKED(IDC_CHANGE_ACCESS, &CAccessInfoUpdatePage::OnChange)
END_MESSAGE_MAP()

BOOL CAccessInfoUpdatePage::OnInitDialog() {
  CWizardPage::OnInitDialog();
  Profile().SerializeEx(1);
  SetDlgItemText(IDC_USER_NAME, Profile().GetSTR(CProfile::PrimEmailID));
  OnChange();
  return TRUE;
}

void CAccessInfoUpdatePage::ShowProfile() {
  if (!IsChecked(IDC_CHANGE_ACCESS)) return;
  SetDlgItemText(IDC_NEW_USER_NAME, Profile().GetSTR(CProfile::NewPrimEmailID));
  SetDlgItemText(IDC_PASSWORD, Profile().GetSTR(CProfile::PW8, TRUE));
}

// Only a mailbox can get another name.
void CAccessInfoUpdatePage::OnChange() {
  const bool changes = IsChecked(IDC_CHANGE_ACCESS);
  Enable({IDC_NEW_USER_NAME, IDC_NEW_USER_NAME_LABEL},
         changes && theApp.m_nMode == wizardChangeMailbox);
  Enable({IDC_PASSWORD, IDC_NEW_PASSWORD_LABEL}, changes);
  if (changes) return;
  SetDlgItemText(IDC_NEW_USER_NAME, "");
  SetDlgItemText(IDC_PASSWORD, "");
}

int CAccessInfoUpdatePage::ValidatePage(CString& message) {
  CProfile& profile = Profile();
  if (GetText(IDC_CURRENT_PASSWORD) != profile.GetSTR(CProfile::PW2, TRUE))
    return Refuse(message, IDS_WRONG_PASSWORD, IDC_CURRENT_PASSWORD);
  const CString name = GetText(IDC_NEW_USER_NAME), password = GetText(IDC_PASSWORD);
  const bool mayKeepPassword = theApp.m_nMode == wizardChangeMailbox;
  const bool changes =
      IsChecked(IDC_CHANGE_ACCESS) && !(mayKeepPassword && name.IsEmpty() && password.IsEmpty());
  if (changes) {
    if (!name.IsEmpty() && IsValidUsername(name, message) != 0) return IDC_NEW_USER_NAME;
    if (!(mayKeepPassword && password.IsEmpty()) && IsValidPassword(password, message) != 0)
      return IDC_PASSWORD;
    profile.SetSTR(CProfile::NewPrimEmailID, name);
    profile.SetSTR(CProfile::PW8, password, TRUE);
  }
  profile.m_lLoginChanged = changes;
  profile.SerializeEx(0);
  return 0;
}
