// Installs a selection of applications, one after another.
#pragma once

#include "platform/windows/framework/framework.h"
#include "suite/setup/appsetup/application_list.h"

class ApplicationInstaller {
 public:
  // `settingUp`: the suite's own setup is at work.
  ApplicationInstaller(CWnd* parent, bool settingUp, bool normalMode);

  // A restart in the middle leaves what is still to be done for the next start.
  void Install(const Applications& selection);

 private:
  enum class Outcome { next, again, skipRest, end, restarting };

  void RegisterNextStart();
  void ForgetNextStart();
  Outcome InstallOne(const Applications& selection, std::size_t& index);
  Outcome Installed(const CCapsuleEntry& application, const CSetupCfg& script);
  Outcome Failed(const Applications& selection, std::size_t& index, int result);
  int Ask(const CString& text, UINT type) const;

  CWnd* m_pParent;
  bool m_bSettingUp;
  bool m_bNormalMode;
  CSetupData m_setup;
};

// Known by its title or by the name under which it was recorded.
bool isApplicationInstalled(CSetupCfg& script);
