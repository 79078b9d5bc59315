#pragma once

#include "suite/postprefs/mail_tabs.h"

// The profile's own account: its name and address, and the servers it uses.
class CMailAccountInfoPage : public CMailPage {
 public:
  CMailAccountInfoPage() : CMailPage(IDD_ACCOUNT_INFO) {}

 protected:
  BOOL OnInitDialog() override;
  void Show(const CMail& mail) override;
  BOOL Take(CMail& mail) override;
  void OnRestoreDefaults();
  DECLARE_MESSAGE_MAP()

 private:
  CFont m_boldFont;
};
