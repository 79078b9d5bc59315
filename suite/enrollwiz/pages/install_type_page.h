#pragma once

#include "suite/enrollwiz/pages/wizard_page.h"

// Where the suite is installed, and whether the installation asks about details.
class CInstallTypePage : public CWizardPage {
  DECLARE_DYNCREATE(CInstallTypePage)
 public:
  CInstallTypePage() : CWizardPage(IDD_INSTALL_TYPE) {}

 protected:
  BOOL OnInitDialog() override;
  int ValidatePage(CString& message) override;
  void OnDestinationChanged();
  void OnBrowse();
  void OnSkipNetwork();
  void OnRButtonDblClk(UINT flags, CPoint point) override;
  void OnContextMenu(CWnd*, CPoint) override {}
  DECLARE_MESSAGE_MAP()

 private:
  bool MoveToDriveWithRoom(CString& destination);
  void ShowAvailableSpace();

  char m_drive = 0;  // whose space is shown
};
