#pragma once

#include "suite/webprefs/browser_tabs.h"

// Where the browser begins, and the proxy server that it uses.
class CBrowserHomePage : public CBrowserPage {
 public:
  CBrowserHomePage() : CBrowserPage(IDD_HOME_PAGE) {}

 protected:
  void Show(const CBrowser& browser) override;
  BOOL Take(CBrowser& browser) override;

  void UpdateControls();
  void OnUseDefault();
  void OnRestoreDefaults();
  DECLARE_MESSAGE_MAP()
};
