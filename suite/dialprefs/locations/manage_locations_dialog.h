#pragma once

#include "suite/prefskit/settings_page.h"

// All dialing locations, how they dial, and the journal of connections.
class CManageLocationsDlg : public CSettingsDlg {
 public:
  // Without a location the current one is selected first.
  CManageLocationsDlg(const char* location, CWnd* parent);
  const CString& GetFirstLocation() const { return m_strLocation; }

  void SetPageTitle(const char* title) override;
  CETabPage* GetActivePage() override;
  void Apply() override;

 protected:
  BOOL OnInitDialog() override;
  void OnDestroy() override;
  void OnHelp();
  DECLARE_MESSAGE_MAP()

 private:
  CETabCtrl m_tabs;
  CString m_strLocation;
};
