#pragma once

#include "suite/enrollwiz/pages/wizard_page.h"

// The account that gets another mailbox, and that mailbox's user name and password.
class CMailboxInfoPage : public CWizardPage {
  DECLARE_DYNCREATE(CMailboxInfoPage)
 public:
  CMailboxInfoPage() : CWizardPage(IDD_MAILBOX_INFO) {}
  void ShowProfile() override;

 protected:
  BOOL OnInitDialog() override;
  int ValidatePage(CString& message) override;
  void UpdatePreview();
  void OnDomainChosen();
  void OnContextMenu(CWnd* control, CPoint point) override;
  DECLARE_MESSAGE_MAP()
};
