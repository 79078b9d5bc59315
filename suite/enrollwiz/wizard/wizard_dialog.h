// The wizard's window. It walks a list of steps: pages that it shows, and work that it does between
// them.
#pragma once

#include "suite/accessbook/accessbook.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/enrollwiz/wizard/steps.h"
#include "suite/skinframe/dialogs/narration.h"
#include "suite/skinframe/skinframe.h"

// How it ends, besides IDOK and IDCANCEL.
inline constexpr int wizardAborted = 5;
inline constexpr int wizardNeedsRestart = 8;

class CRegWizardDlg : public CEDialog {
 public:
  // What Cancel does; combined.
  enum CancelMode : int { cancelCloses = 1, cancelReturnsToMenu = 2, cancelAsks = 16 };

  // `order`: the step list to begin with.
  CRegWizardDlg(CWnd* owner, UINT order);
  ~CRegWizardDlg() override;

  CString GetCurrentStep() const;  // its id; empty before the first one
  CWnd* GetCaller() const { return m_pCaller; }
  void MoveOutOfSight();
  void ComeIntoSight();
  void StopNarration() { m_narration.Close(); }

  // --- For the main menu ---
  // Reads the list to begin with anew: what an earlier choice put into it is gone.
  void ReloadSteps();
  void StartAgain(UINT order);
  // Pages of another choice must not come back with its texts.
  void KeepOnlyActivePage();

  // --- For the registration ---
  enum class LocationAnswer { finished, back, cancelled, restart };
  // `fromTheEnd`: opens the last page.
  LocationAnswer AskForLocation(bool numbersOnly, bool fromTheEnd);
  bool NeedsLocationWizard() const;  // for the access numbers
  // What the server had corrected, on the pages to which the user may return.
  void ShowCorrections();

  int m_iCurStep = -1;
  int m_nCancelMode = cancelCloses | cancelAsks;
  BOOL m_bRetry = FALSE;  // a transaction failed, or the location was changed
  CLocation m_location;   // from which the registration server is called

 protected:
  BOOL OnInitDialog() override;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
  LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
  void OnOK() override {}
  void OnCancel() override;
  void OnClose() override;
  void OnSysCommand(UINT command, LPARAM lParam) override;
  void OnTimer(UINT_PTR timer) override;
  void OnDestroy() override;
  DECLARE_MESSAGE_MAP()

 private:
  // What became of a step.
  enum class Outcome { passed, done, waits, failed };
  using Action = Outcome (CRegWizardDlg::*)();

  LONG OnNext(bool back);
  void Turn(bool back);
  Outcome RunStep();
  int GetPreviousStep();
  bool IsPassedGoingBack(int step) const;
  void Close(int result);
  void UpdateBack();
  CETabPage* GetActivePage() const { return m_tabs.GetPage(m_tabs.GetActivePageID()); }

  // --- Pages ---
  Outcome ShowPage(CRuntimeClass* kind, const char* narration);
  int FindPage(CRuntimeClass* kind) const;
  int AddPage(CRuntimeClass* kind);
  LRESULT ActivatePage(int index);
  LRESULT InsertStep(const char* after, const char* step);
  void Narrate(const char* place, bool wasPlayed);
  const char* GetTutorialName() const;

  // --- Steps (wizard_steps.cpp) ---
  Outcome ShowMainMenu();
  Outcome ShowInstallType();
  Outcome InstallFiles();
  Outcome ShowLicense();
  Outcome InsertAccountSteps();
  Outcome ShowMemberInfo();
  Outcome ShowAccessInfo();
  Outcome ShowProducts();
  Outcome ChooseNumbers();
  Outcome DownloadLists();
  Outcome UploadAccount();
  Outcome ShowSummary();
  Outcome OfferSoftware();
  Outcome ShowTutorial();
  Outcome ShowMailboxInfo();
  Outcome ShowMemberInfoUpdate();
  Outcome ShowAccessInfoUpdate();
  Outcome ConvertAccounts();
  Outcome ConfigureNetwork();
  Outcome ShowWelcome();
  Outcome ShowReferral();
  Outcome ChooseLocation();
  Outcome StartSetupsCOM();
  Outcome ShowPaymentMethod();
  Outcome ShowPaymentMethodUpdate();
  Outcome RunOutsideStep();

  bool HasPreviousPage() const;
  bool IsInstalled() const;
  bool HasWelcome() const;
  bool HasLicense() const;
  bool AreApplicationsPending() const;
  Outcome SetUpNetwork(const char* function);
  Outcome ShowOutsidePages(const char* library, const char* function, bool standard);
  Outcome GoBackFromTransaction();
  Outcome TakeLocationAnswer(bool numbersOnly);
  void FinishFirstUpload(LONG type);
  void NoteLocation();

  // --- Giving up ---
  enum class CancelAnswer { closes, stays, menu };
  CancelAnswer ProcessCancelRequest();
  void CloseByUser();
  bool ConfirmCancel();
  bool LosesWhatWasTyped() const;
  void ReturnToMenu();
  void LeaveBy(CancelAnswer answer);

  CWnd* const m_pCaller;
  UINT m_nOrder;
  // Before the tabs: some of the pages belong to these, and go first.
  std::vector<std::unique_ptr<BoundLibrary>> m_libraries;
  CETabCtrl m_tabs;
  CEButtonBar m_buttons;
  CNarration m_narration;
  int m_nLocationPage = 0;
  bool m_bOutOfSight = false;
  bool m_bGoingBack = false;
  bool m_bWalking = false;
  bool m_bClosed = false;
  bool m_bDownloaded = false;
  bool m_bUploaded = false;
};

// A library that comes with the suite: beside the program, or beside this one.
HINSTANCE findSuiteLibrary(const char* name);
