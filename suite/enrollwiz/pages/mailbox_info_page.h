#pragma once

#include "suite/enrollwiz/pages/new_address_page.h"

// The account that gets another mailbox, and that mailbox's user name and password.
class CMailboxInfoPage : public CNewAddressPage {
  DECLARE_DYNCREATE(CMailboxInfoPage)
 public:
  CMailboxInfoPage()
      : CNewAddressPage(IDD_MAILBOX_INFO, IDC_MAILBOX_USER_NAME, IDC_MAILBOX_HOMEPAGE_PREVIEW) {}
  void ShowProfile() override;

 protected:
  BOOL OnInitDialog() override;
  int ValidatePage(CString& message) override;
  void OnContextMenu(CWnd* control, CPoint point) override;
  DECLARE_MESSAGE_MAP()
};
