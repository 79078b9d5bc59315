#pragma once

#include "suite/dialprefs/resource.h"
#include "suite/prefskit/component_page.h"
#include "suite/profilestore/profile.h"

class CProfileSettingsDlg;

// The account's own settings, the first of those that the profile settings list.
class CAccountTabCtrl : public CComponentTabCtrl<CProfile> {
 public:
  LONG SaveProfile(const char* profile) override;
  LONG CreatePages() override;
};

class CAccountPage : public CComponentPage<CProfile> {
 public:
  using CComponentPage::CComponentPage;

 protected:
  CProfileSettingsDlg& GetDialog();
};
