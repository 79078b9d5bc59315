#pragma once

#include "suite/enrollwiz/pages/wizard_page.h"

// Proves the account's password and takes a new user name and password.
class CAccessInfoUpdatePage : public CWizardPage {
  DECLARE_DYNCREATE(CAccessInfoUpdatePage)
 public:
  CAccessInfoUpdatePage() : CWizardPage(IDD_ACCESS_INFO_UPDATE) {}
  void ShowProfile() override;

 protected:
  BOOL OnInitDialog() override;
  int ValidatePage(CString& message) override;
  void OnChange();
  DECLARE_MESSAGE_MAP()
};
