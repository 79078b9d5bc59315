// One run of an install script.
#pragma once

#include "suite/setup/stagerun/file_copier.h"
#include "suite/setup/stagerun/install_progress.h"
#include "suite/setup/stagerun/program_steps.h"
#include "suite/setup/stagerun/stagerun.h"
#include "suite/setup/stagerun/status_window.h"

// Takes the script through its stages, whose numbers are the minor setup status.
class Installation {
 public:
  Installation(CWnd* parent, CSetupCfg& script, int mode, CUpdateContext* update);

  int Run();

 private:
  enum Stage : WORD {
    stageStart = 0,
    stageProgramsBefore = 1,
    stageDisclaimer = 2,
    stageWelcome = 3,
    stageLicense = 4,
    stageDestination = 5,
    stageCopy = 6,
    stageProgramsAfterCopy = 7,
    stageRegistry = 8,
    stageProgramsAfterRegistry = 9,
    stageShortcuts = 10,
    stageProgramsAtEnd = 11,
    stageEnd = 12,
    stageIntroMedia = 14,
    stageVersion = 15,
  };
  // What a stage came to, and the stage after it.
  struct Step {
    int result = stepDone;
    Stage next = stageStart;
  };

  Step RunStage(WORD stage);
  int RunProgramsAtStage(RunProgramsAt when);
  int ShowMessages(int when);
  bool ShouldInstall();
  void ShowDisclaimer();
  void PlayIntro();
  Step ShowWelcome();
  Step ShowLicense();
  Step ChooseDestination();
  int ShowDestination(bool allowsBack);
  [[nodiscard]] int CopyScriptFiles();
  [[nodiscard]] int ImportRegistry();
  int MakeShortcuts();
  int MakeShortcut(const CShortCutEntry& shortcut);

  int Finish(int result);
  void ShowError(int result);
  int Verify();
  void RecordAsInstalled();

  bool Is(InstallMode flag) const { return (m_nMode & flag) != 0; }
  void SetStatus(UINT textId);

  CWnd* m_pParent;
  CSetupCfg& m_script;
  CSetupData& m_setup;
  int m_nMode;
  CUpdateContext* m_pUpdate;
  InstallProgress m_progress;
  CStatusDlg m_status;
  bool m_bWelcomeShown = false;
  bool m_bLicenseShown = false;
  bool m_bBackPressed = false;  // on the destination page
};
