#pragma once

#include "suite/prefskit/program_list.h"
#include "suite/webprefs/browser_tabs.h"

// Which browser the profile uses, and how the suite's own one shows pages.
class CBrowserGeneralPage : public CBrowserPage {
 public:
  CBrowserGeneralPage() : CBrowserPage(IDD_GENERAL) {}

 protected:
  BOOL OnInitDialog() override;
  void OnDestroy() override;
  void Show(const CBrowser& browser) override;
  BOOL Take(CBrowser& browser) override;

  void UpdateControls();
  void OnBrowseClient();
  void OnRestoreDefaults();
  DECLARE_MESSAGE_MAP()

 private:
  CProgramList m_browsers;
};
