// The setup program: checks the computer, lets the registration wizard install the suite and make
// the account, and leaves the computer ready. After a restart it goes on where it was.
#pragma once

#include "suite/installdata/installdata.h"
#include "suite/setup/_setup/screen_window.h"

// What this setup program installs.
inline constexpr char product[] = "Quorvanta 5.0";

bool isWideScreen();

// All work is done inside InitInstance. The wizard and the connection manager report to this
// program once it serves their progress display.
class C_SetupApp : public CWinApp {
 public:
  static C_SetupApp& Instance();

  BOOL InitInstance() override;
  int ExitInstance() override;
  // Called by the wizard, through the main window. 1, or 0 when the connection manager can't
  // report.
  LRESULT ServeProgress();

 private:
  // Before anything changes, and before anything shows; false ends the program.
  bool IsOnlySetup();
  bool Prepare();
  // A former suite that goes at the next start would take the new files with it.
  bool IsRestartDue() const;
  // Runs that were killed: a repair leaves a suite that works, a first installation parts of one.
  void EndBrokenRepair();
  void RemoveBrokenInstallation();
  void TakeFilesAway() const;
  // The only thing that is noted before the first installation begins.
  void ForgetMedium() const;
  // Whether a fresh installation may begin.
  bool MayBegin();
  bool CheckInstalledVersion();
  bool CheckComputer();
  void StartOuterSetup() const;

  void RunSetup();
  void ChooseMedia();
  void ShowSplash();
  void CreateBackground();
  bool PrepareComputer(bool& showsIntro);
  void PlayIntro();
  bool WasCutOffAfterSignUp() const;
  LONG RunWizard();
  void Complete();
  void OfferDefaultPrograms();
  bool IsDefaultWanted();

  // The ways out.
  void EndAfterFailure();
  void TakeRepairBack();
  void RemoveUnfinished();
  void EndInstalled();
  void GoOnAfterRestart();
  bool RestartsNow();
  void StartPrograms();
  void OfferImport(const CString& library, const char* function) const;
  void StartSuite();

  CSetupData& State() const { return *m_pConfiguration->GetSetupData(); }
  bool IsInstalled() const;
  CString FileOfClip(const char* place);
  int Ask(const CString& text, UINT type) const;
  CString Title() const;

  CString m_strMedium;  // as the command line names it
  int m_nMedia = -1;
  int m_bContinued = 0;
  std::unique_ptr<CSetupCfg> m_pConfiguration;
  std::unique_ptr<CScreenWnd> m_pBackground;
  HANDLE m_hMutex;
  CString m_strFormerMedium;
  int m_bFormerAutoPlay = TRUE;
  int m_bFormerAutoDial = FALSE;
  DWORD m_dwAsksForDefault = 1;
  bool m_bServing = false;
  CString m_strSplash;
};
