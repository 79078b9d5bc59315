#pragma once

#include "suite/enrollwiz/pages/new_address_page.h"

// User name, domain and password: of a new account, or of one to be retrieved onto this computer.
class CAccessInfoPage : public CNewAddressPage {
  DECLARE_DYNCREATE(CAccessInfoPage)
 public:
  CAccessInfoPage() : CNewAddressPage(IDD_ACCESS_INFO, IDC_USER_NAME, IDC_HOMEPAGE_PREVIEW) {}
  void ShowProfile() override;

 protected:
  BOOL OnInitDialog() override;
  int ValidatePage(CString& message) override;
  void UpdatePreview() override;
  void OnRButtonDblClk(UINT flags, CPoint point) override;
  void OnContextMenu(CWnd* control, CPoint point) override;
  DECLARE_MESSAGE_MAP()

 private:
  int FindGap(CString& message);
  int FindFault(CString& message);

  bool m_bRetrieves = false;
};
