#pragma once

#include "suite/enrollwiz/pages/wizard_page.h"

// User name, domain and password: of a new account, or of one to be retrieved onto this computer.
class CAccessInfoPage : public CWizardPage {
  DECLARE_DYNCREATE(CAccessInfoPage)
 public:
  CAccessInfoPage() : CWizardPage(IDD_ACCESS_INFO) {}
  void ShowProfile() override;

 protected:
  BOOL OnInitDialog() override;
  int ValidatePage(CString& message) override;
  void UpdatePreview();
  void OnDomainChosen();
  void OnRButtonDblClk(UINT flags, CPoint point) override;
  void OnContextMenu(CWnd* control, CPoint point) override;
  DECLARE_MESSAGE_MAP()

 private:
  int FindGap(CString& message);
  int FindFault(CString& message);

  bool m_bRetrieves = false;
};
