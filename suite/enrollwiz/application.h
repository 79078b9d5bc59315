// The sign-up wizard: makes an account with the provider, or brings one to this computer. Here is
// what its pages and steps have in common while it is open.
#pragma once

#include "suite/installdata/installdata.h"
#include "suite/profilestore/profilestore.h"
#include "suite/skinframe/skinframe.h"

class CRegWizardDlg;

class CenrollwizApp : public CWinApp {
 public:
  CenrollwizApp() : CWinApp("enrollwiz") {}

  // Before each call from outside. The theme is the program's, if it has one.
  void Start();

  // The account that the wizard is building.
  CProfile* GetProfile(BOOL create = TRUE);
  void DeleteProfile() { m_pProfile.reset(); }
  // The install script in the folder from which the program runs.
  CSetupCfg& GetConfiguration() { return *m_pConfiguration; }
  CSetupData& GetSetupData() { return *m_pConfiguration->GetSetupData(); }
  void OpenConfiguration();
  void CloseConfiguration() { m_pConfiguration.reset(); }
  // Whether the step list of this number (IDS_…_ORDER) is the one chosen.
  bool IsAction(UINT action) { return GetSetupData().GetSetupAction() == action; }

  CProfile m_savedProfile;  // as it was before a mailbox is changed
  CString m_strTitle;       // of the wizard's message boxes
  int m_nMode = 0;          // a WizardMode
  BOOL m_bLaunched = FALSE;
  CRegWizardDlg* m_pWizard = nullptr;
  CStringArray m_steps;
  bool m_bHasOrder = false;  // products were chosen before a restart of the computer
  // Switches for those who try the wizard out.
  BOOL m_bBypassDialing = FALSE;
  BOOL m_bDemo = FALSE;
  BOOL m_bSkipNetwork = FALSE;
  LONG m_lTransaction = 0;  // the one at work

 private:
  std::unique_ptr<CProfile> m_pProfile;
  std::unique_ptr<CSetupCfg> m_pConfiguration;
  bool m_bStarted = false;
};

extern CenrollwizApp theApp;

// A command to the wizard's window.
inline constexpr int idCloseWithoutAsking = 3;

// Whether the wizard runs inside an installation's program.
bool isSetupProgram();

// Asks or tells in the name of the wizard: a box with its title, for the window at work.
int tellUser(CWnd* owner, const CString& text, UINT type);
inline int tellUser(CWnd* owner, UINT textId, UINT type) {
  return tellUser(owner, CString(MAKEINTRESOURCE(static_cast<int>(textId))), type);
}
