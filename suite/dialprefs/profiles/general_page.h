#pragma once

#include "suite/dialprefs/profiles/account_tabs.h"

// Whose account it is, and whether the user may change accounts and locations. Everything else is
// changed by the sign-up wizard.
class CAccountGeneralPage : public CAccountPage {
 public:
  CAccountGeneralPage() : CAccountPage(IDD_ACCOUNT_GENERAL) {}

 protected:
  BOOL OnInitDialog() override;
  void OnContextMenu(CWnd* control, CPoint point) override;
  void Show(const CProfile& profile) override;
  BOOL Take(CProfile& profile) override;
  void OnChange();
  DECLARE_MESSAGE_MAP()

 private:
  void ShowMember(const CProfile& profile);
  void ShowUpdateNotice();
  CString GetAddressText(const CProfile& profile);

  CFont m_boldFont;
};
