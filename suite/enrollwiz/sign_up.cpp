// One run of the wizard, from the caller's request to its end.
#include "platform/desktop/objects.h"
#include "suite/accessbook/accessbook.h"
#include "suite/basekit/basekit.h"
#include "suite/enrollwiz/account/setup_status.h"
#include "suite/enrollwiz/application.h"
#include "suite/enrollwiz/previous/previous_generation.h"
#include "suite/enrollwiz/resource.h"
#include "suite/enrollwiz/wizard/steps.h"
#include "suite/enrollwiz/wizard/wizard_dialog.h"
#include "suite/interfaces/enrollwiz.h"

namespace {

// Two wizards would share the steps that are done and the account that is handed over.
class OnlyWizard {
 public:
  // The system answers a repeated name with a valid handle and ERROR_ALREADY_EXISTS, so
  // GetLastError has to be read before any other call can change it. The TRUE gives ownership to
  // the creator alone.
  OnlyWizard() : m_mutex(CreateMutex(nullptr, TRUE, "Q50_SignUpWizard_Mutex")) {
    m_isFirst = GetLastError() != ERROR_ALREADY_EXISTS;
  }
  ~OnlyWizard() {
    // A second instance never got ownership, so it has nothing to release, but it did get a handle
    // of its own to close.
    if (m_isFirst) ReleaseMutex(m_mutex);
    CloseHandle(m_mutex);
  }
  // A copy would release and close the same handle a second time.
  OnlyWizard(const OnlyWizard&) = delete;
  OnlyWizard& operator=(const OnlyWizard&) = delete;
  explicit operator bool() const { return m_isFirst; }

 private:
  HANDLE m_mutex;
  bool m_isFirst;
};

// One row for each way to start: the step list to begin with, and whether that list's number is
// also the setup action. UploadAccount picks its transaction by that action, so a wrong
// `setsAction` changes what is asked of the server.
struct Mode {
  int mode;
  UINT steps;
  bool setsAction;
};
constexpr Mode modes[] = {{wizardFirstInstallation, IDS_INSTALL_ORDER, false},
                          {wizardAddProfile, IDS_PM_ADD_ORDER, false},
                          {wizardRetrieve, IDS_RETRIEVE_ORDER, true},
                          {wizardChangeAccount, IDS_UPDATE_ORDER, true},
                          {wizardChangeMailbox, IDS_UPDATE_ORDER, true},
                          {wizardPreinstalled, IDS_OEM_SETUP_ORDER, false},
                          {wizardNewAccount, IDS_ACCOUNT_ORDER, true},
                          {wizardNewMailbox, IDS_MAILBOX_ORDER, true},
                          {wizardTutorial, IDS_CUSTOM_ORDER_1, false},
                          {wizardSoftware, IDS_CUSTOM_ORDER_2, false}};

void loadProfile(const char* name) {
  if (!name || theApp.GetProfile()->Load(name) != 0) return;
  // The wizard begins with what the archive holds; a mailbox comes through it already.
  if (theApp.m_nMode != wizardChangeMailbox) theApp.GetProfile()->SerializeEx(0);
}

// The repeated first installation has no row of its own and must be mapped before the other tests.
// wizardRetrieve yields IDS_RETRIEVE_ORDER and stores it as the action; wizardAddProfile yields
// IDS_PM_ADD_ORDER and leaves the action alone. A mode without a row gets the installation's list.
UINT prepareMode() {
  if (theApp.m_nMode == wizardFirstInstallationAgain) theApp.m_nMode = wizardFirstInstallation;
  if (theApp.m_nMode == wizardFirstInstallation) SetSetupMode(TRUE);
  if (theApp.m_nMode == wizardSoftware) theApp.GetSetupData().SetCustomSetupMode(TRUE);
  const auto* const mode = std::ranges::find(modes, theApp.m_nMode, &Mode::mode);
  if (mode == std::end(modes)) return IDS_INSTALL_ORDER;
  if (mode->setsAction) theApp.GetSetupData().SetSetupAction(mode->steps);
  return mode->steps;
}

// What the wizard made for an account that nobody wants any more. The others dial from where they
// did before.
void undoLocation(const CString& formerDefault) {
  // Read before SetLocation clears the record below, or there would be no name left to delete.
  const CString name = CSetupStatus::GetLocation();
  if (CSetupStatus::IsNewLocation() && !name.IsEmpty()) {
    CLocation location;
    location.Load(name);
    static_cast<void>(location.Delete(name));  // the person can delete it in the settings
  }
  CSetupStatus::SetLocation("", false);
  if (!formerDefault.IsEmpty()) CLocation::SetDefault(formerDefault);
}

void cancel(const CString& lastStep, const CString& formerLocation) {
  undoLocation(formerLocation);
  if (!CSetupData::IsComponentInstalled(nullptr)) ConvertOldAccounts(true);
  if (lastStep == stepId(stepSetup)) SetSetupCfgProcessed(TRUE);
}

LONG runWizard(CWnd* parent, const char* profile) {
  InitRegServerLocation(FALSE);  // the last run may have died during a call
  CUpdateDlg status(parent);
  CString title;
  status.DoIt(parent, IDS_LOADING, GetApplicationTitle(title, nullptr), FALSE,
              theApp.LoadIcon(IDI_LOADING));
  if (!CSetupStatus::Begin()) CProfile::DeleteStdArchive();
  loadProfile(profile);
  // Noted before the wizard opens, because AskForLocation may make another location the default
  // and cancel() has to put this one back.
  const CString location = CLocation::GetDefault();
  // Has to stay open until DoModal has returned: the step lists, the texts and the narration are
  // all read from it.
  theApp.OpenConfiguration();
  CRegWizardDlg wizard(parent, prepareMode());
  theApp.GetSetupData().SetTheme(theApp.GetConfiguration().GetTheme());
  GetApplicationTitle(theApp.m_strTitle, theApp.GetConfiguration().GetFile());
  status.DestroyWindow();

  // The wizard is a local object, so the pointer is taken back as soon as DoModal returns.
  theApp.m_pWizard = &wizard;
  const auto result = static_cast<int>(wizard.DoModal());
  theApp.m_pWizard = nullptr;
  // Whatever is not one of these three results counts as a cancellation, an error from DoModal
  // included.
  const bool isCancelled =
      result != IDOK && result != wizardNeedsRestart && result != wizardAborted;
  theApp.DeleteProfile();
  // With a pending restart the archive outlives a run that was not cancelled. A reboot flag of 2
  // with wizardNeedsRestart keeps it, the same flag with IDCANCEL deletes it.
  if (theApp.m_nMode != wizardChangeMailbox && (!CSetupData::GetRebootFlag() || isCancelled))
    CProfile::DeleteStdArchive();
  if (isCancelled) cancel(wizard.GetCurrentStep(), location);
  CSetupStatus::End(result == wizardNeedsRestart || result == wizardAborted);
  theApp.CloseConfiguration();
  SetSetupMode(FALSE);
  // A due restart is reported as S_OK; E_ABORT stands for wizardAborted alone.
  return result == wizardAborted ? E_ABORT : isCancelled ? S_FALSE : S_OK;
}

}  // namespace

LONG WINAPI CreateProfile(int mode, CWnd* parent, BOOL launched, const char* profile) {
  AFX_MANAGE_STATE(AfxGetStaticModuleState());
  theApp.Start();
  // Lives until the function returns, so the name stays taken for the whole run.
  const OnlyWizard only;
  if (!only) {
    CString title;
    CWnd* const open = CWnd::FindWindow(nullptr, GetApplicationTitle(title, nullptr));
    if (open) open->SetForegroundWindow();
    return S_FALSE;
  }
  theApp.m_nMode = mode;
  theApp.m_bLaunched = launched;
  // theApp outlives a single call, so what an earlier run switched on has to be reset here.
  theApp.m_bBypassDialing = theApp.m_bDemo = theApp.m_bSkipNetwork = FALSE;
  return runWizard(parent, profile);
}

void WINAPI ReconfigOldOH() {
  AFX_MANAGE_STATE(AfxGetStaticModuleState());
  theApp.Start();
  reconfigurePreviousGeneration();
}
