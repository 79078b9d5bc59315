// What the wizard does at each of its steps.
#include "platform/desktop/objects.h"
#include "platform/media/sound.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/enrollwiz/account/setup_status.h"
#include "suite/enrollwiz/application.h"
#include "suite/enrollwiz/pages/access_info_page.h"
#include "suite/enrollwiz/pages/access_info_update_page.h"
#include "suite/enrollwiz/pages/install_type_page.h"
#include "suite/enrollwiz/pages/license_page.h"
#include "suite/enrollwiz/pages/mailbox_info_page.h"
#include "suite/enrollwiz/pages/main_menu_page.h"
#include "suite/enrollwiz/pages/member_info_page.h"
#include "suite/enrollwiz/pages/payment_page.h"
#include "suite/enrollwiz/pages/product_page.h"
#include "suite/enrollwiz/pages/referral_page.h"
#include "suite/enrollwiz/pages/summary_page.h"
#include "suite/enrollwiz/pages/welcome_page.h"
#include "suite/enrollwiz/previous/browsers.h"
#include "suite/enrollwiz/previous/install_engine.h"
#include "suite/enrollwiz/previous/previous_generation.h"
#include "suite/enrollwiz/registration/registration.h"
#include "suite/enrollwiz/wizard/wizard_dialog.h"
#include "suite/interfaces/enrollwiz.h"
#include "suite/setup/netsetup/netsetup.h"

namespace {

constexpr DWORD restartIsDue = 2;       // before anything else
constexpr int outsideStepVersion = 20;  // of the functions of outside steps
constexpr char applicationsKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Components\\IAppStatus";

// Sound and video both have to work, on a display with more than 16 colors. HasWelcome uses the
// opposite: the written welcome appears where this is false.
bool canNarrate() {
  constexpr DWORD fewColors = 16;
  return !GetDisableMedia() && waveOutGetNumDevs() > 0 && DisplayableColors() > fewColors &&
         VerifyMediaControlDevice("avivideo");
}

}  // namespace

HINSTANCE findSuiteLibrary(const char* name) {
  if (const HINSTANCE library = LoadLibrary(name)) return library;
  // The plain name follows the system's search order. When that finds nothing, the directory of
  // this module is tried, which need not be the program's. The result may be null, so callers go
  // by whether BoundLibrary finds the function.
  char path[MAX_PATH] = "";
  GetModuleFileName(platform::thisModule(), path, sizeof path);
  CString beside = path;
  PathCutFileName(beside);
  QvaPathAppend(beside, name);
  return LoadLibrary(beside);
}

// The step's number selects the method. Numbers without a row, such as stepAccountEnd and
// stepTutorPlay, pass without any work; text that is no "$" id counts as stepOutside and goes to
// RunOutsideStep.
CRegWizardDlg::Outcome CRegWizardDlg::RunStep() {
  static constexpr std::pair<int, Action> actions[] = {
      {stepMainMenu, &CRegWizardDlg::ShowMainMenu},
      {stepInstallType, &CRegWizardDlg::ShowInstallType},
      {stepSetup, &CRegWizardDlg::InstallFiles},
      {stepLicense, &CRegWizardDlg::ShowLicense},
      {stepRegistration, &CRegWizardDlg::InsertAccountSteps},
      {stepMemberInfo, &CRegWizardDlg::ShowMemberInfo},
      {stepAccessInfo, &CRegWizardDlg::ShowAccessInfo},
      {stepProducts, &CRegWizardDlg::ShowProducts},
      {stepPhones, &CRegWizardDlg::ChooseNumbers},
      {stepDownload, &CRegWizardDlg::DownloadLists},
      {stepUpload, &CRegWizardDlg::UploadAccount},
      {stepPrint, &CRegWizardDlg::ShowSummary},
      {stepSoftware, &CRegWizardDlg::OfferSoftware},
      {stepTutor, &CRegWizardDlg::ShowTutorial},
      {stepMailboxInfo, &CRegWizardDlg::ShowMailboxInfo},
      {stepMemberInfoUpdate, &CRegWizardDlg::ShowMemberInfoUpdate},
      {stepAccessInfoUpdate, &CRegWizardDlg::ShowAccessInfoUpdate},
      {stepConvertOldAccounts, &CRegWizardDlg::ConvertAccounts},
      {stepNetConfig, &CRegWizardDlg::ConfigureNetwork},
      {stepWelcome, &CRegWizardDlg::ShowWelcome},
      {stepReferral, &CRegWizardDlg::ShowReferral},
      {stepDeviceConfig, &CRegWizardDlg::ChooseLocation},
      {stepInitializeCOM, &CRegWizardDlg::StartSetupsCOM},
      {stepPaymentMethod, &CRegWizardDlg::ShowPaymentMethod},
      {stepPaymentMethodUpdate, &CRegWizardDlg::ShowPaymentMethodUpdate},
      {stepOutside, &CRegWizardDlg::RunOutsideStep},
  };
  const int step = stepOf(GetCurrentStep());
  const auto* const entry = std::ranges::find(actions, step, &std::pair<int, Action>::first);
  return entry == std::end(actions) ? Outcome::passed : (this->*entry->second)();
}

// ---- Installation ------------------------------------------------------------------------------

bool CRegWizardDlg::IsInstalled() const {
  // Asking has a side effect: automatic dialing is switched off each time, even when the question
  // comes from UpdateBack. A reinstallation ignores installed components, but still counts as
  // installed once the setup is marked as processed.
  SetAutoDial(FALSE);
  return (!theApp.IsAction(IDS_REINSTALL_ORDER) && CSetupData::IsComponentInstalled(nullptr)) ||
         IsSetupCfgProcessed();
}

bool CRegWizardDlg::AreApplicationsPending() const {
  CRegistry registry;
  // The key's existence is enough, its content isn't read. While it is there, a first installation
  // passes the menu, the account steps and the choice of numbers.
  return theApp.m_nMode == wizardFirstInstallation && !theApp.IsAction(IDS_REINSTALL_ORDER) &&
         basekit::openKey(registry, HKEY_LOCAL_MACHINE, applicationsKey);
}

// IsPassedGoingBack asks this too, so Back and Next agree on whether there is a page. HasLicense
// is used the same way.
bool CRegWizardDlg::HasWelcome() const {
  CString text;
  return !IsInstalled() && !canNarrate() && theApp.GetConfiguration().GetWelcomeText(text, FALSE) &&
         !text.IsEmpty();
}

bool CRegWizardDlg::HasLicense() const {
  CString text;
  return !IsInstalled() && theApp.GetConfiguration().GetLicenseText(text, FALSE) && !text.IsEmpty();
}

CRegWizardDlg::Outcome CRegWizardDlg::ShowWelcome() {
  return HasWelcome() ? ShowPage(RUNTIME_CLASS(CWelcomePage), "") : Outcome::passed;
}

CRegWizardDlg::Outcome CRegWizardDlg::ShowLicense() {
  return HasLicense() ? ShowPage(RUNTIME_CLASS(CLicensePage), "UserAgreement") : Outcome::passed;
}

CRegWizardDlg::Outcome CRegWizardDlg::ShowInstallType() {
  return IsInstalled() ? Outcome::passed : ShowPage(RUNTIME_CLASS(CInstallTypePage), "InstallDir");
}

CRegWizardDlg::Outcome CRegWizardDlg::InstallFiles() {
  if (IsInstalled()) return Outcome::passed;
  MoveOutOfSight();
  constexpr int keepsNewerFiles = 4;
  const InstallEngine engine;
  // A custom setup installs without the flag for newer files.
  const int mode = theApp.GetSetupData().IsCustomSetupMode() ? 0 : keepsNewerFiles;
  if (engine.Install(m_hWnd, theApp.GetConfiguration().GetFile(), mode) != 0) {
    // Close doesn't leave the walk by itself. Returning `waits` ends OnNext at once, while
    // `failed` would bring the window back into sight.
    m_nCancelMode = cancelCloses;
    Close(IDCANCEL);
    return Outcome::waits;
  }
  // Marked before the test for a restart, which leaves the method early. From here on IsInstalled
  // answers true.
  SetSetupCfgProcessed(TRUE);
  if (CSetupData::GetRebootFlag() == restartIsDue) {
    Close(wizardNeedsRestart);
    return Outcome::waits;
  }
  return SetUpNetwork("InstallWireless");
}

CRegWizardDlg::Outcome CRegWizardDlg::SetUpNetwork(const char* function) {
  const BoundLibrary library(LoadOHLibraryEx("netsetup.DLL"));
  int(WINAPI * install)(HWND, int) = nullptr;
  // Without the library or the function the network is left as it is, and the walk goes on.
  if (!library.find(function, install)) return Outcome::done;
  switch (install(m_hWnd, TRUE)) {
    case networkFailed:
      Close(IDCANCEL);
      return Outcome::waits;
    case networkNeedsRestart: {
      constexpr DWORD restartDelay = 5000;
      // Closed before the wait, so that a Next or Cancel arriving during these five seconds is
      // refused.
      Close(wizardNeedsRestart);
      SleepAndDispatch(restartDelay);
      return Outcome::waits;
    }
    case networkRestarting:
      // runWizard turns this result into E_ABORT, unlike the restart above, which it reports as
      // S_OK.
      Close(wizardAborted);
      return Outcome::waits;
    default:
      return Outcome::done;
  }
}

CRegWizardDlg::Outcome CRegWizardDlg::ConfigureNetwork() {
  MoveOutOfSight();
  // The previous generation is reconfigured even when the network setup is skipped.
  reconfigurePreviousGeneration();
  return theApp.m_bSkipNetwork ? Outcome::done : SetUpNetwork("InstallNetComponents");
}

CRegWizardDlg::Outcome CRegWizardDlg::ConvertAccounts() {
  ConvertOldAccounts(false);
  return Outcome::done;
}

CRegWizardDlg::Outcome CRegWizardDlg::StartSetupsCOM() {
  if (!isSetupProgram()) return Outcome::passed;
  // Registering the same text gives the same message number in every program, so the caller can
  // recognize it. A missing caller or an answer of zero makes the step fail, and the walk returns
  // to the page that was shown.
  const UINT message = RegisterWindowMessage("QuorvantaSetupInitCOM");
  return m_pCaller && message && m_pCaller->SendMessage(message) ? Outcome::done : Outcome::failed;
}

// ---- Account -----------------------------------------------------------------------------------

CRegWizardDlg::Outcome CRegWizardDlg::ShowMainMenu() {
  if (AreApplicationsPending()) return Outcome::passed;
  const bool isInstalled = CSetupData::IsComponentInstalled(nullptr) != 0;
  // When a profile is added or the suite is installed, the menu can be left without a question.
  m_nCancelMode = theApp.m_nMode == wizardAddProfile || isInstalled
                      ? int{cancelCloses}
                      : int{cancelCloses | cancelAsks};
  return ShowPage(RUNTIME_CLASS(CMainMenuExPage),
                  IsSetupCfgProcessed() && !isInstalled ? "MenuSetup" : "MenuAccess");
}

CRegWizardDlg::Outcome CRegWizardDlg::InsertAccountSteps() {
  if (AreApplicationsPending()) return Outcome::passed;
  // In a first installation Cancel leads back to the menu; in the other modes it closes, and
  // outside wizardAddProfile it asks first.
  m_nCancelMode = theApp.m_nMode == wizardFirstInstallation ? int{cancelReturnsToMenu}
                  : theApp.m_nMode == wizardAddProfile      ? int{cancelCloses}
                                                            : int{cancelCloses | cancelAsks};
  CStringArray steps;
  readSteps(theApp.GetSetupData().GetSetupAction(), steps);
  // The steps go right behind this one in their own order: at index 5, three steps land at 6, 7
  // and 8. Nothing here checks for steps inserted before, so the list has to be reloaded before
  // this step runs again. An unreadable list inserts nothing.
  for (int i = 0; i < steps.GetSize(); ++i) theApp.m_steps.InsertAt(m_iCurStep + 1 + i, steps[i]);
  m_bRetry = FALSE;
  return Outcome::done;
}

CRegWizardDlg::Outcome CRegWizardDlg::ShowMemberInfo() {
  return ShowPage(RUNTIME_CLASS(CMemberInfoPage), "MemberInfo");
}

CRegWizardDlg::Outcome CRegWizardDlg::ShowAccessInfo() {
  return ShowPage(RUNTIME_CLASS(CAccessInfoPage),
                  theApp.IsAction(IDS_ACCOUNT_ORDER) ? "CreateUserInfo" : "RetrieveUserInfo");
}

CRegWizardDlg::Outcome CRegWizardDlg::ShowMailboxInfo() {
  return ShowPage(RUNTIME_CLASS(CMailboxInfoPage), "NewMailboxNamePass");
}

static bool leavesOrderOut() { return theApp.m_bBypassDialing && !theApp.m_bDemo; }

CRegWizardDlg::Outcome CRegWizardDlg::ShowProducts() {
  if (leavesOrderOut()) return Outcome::passed;
  // Without a list nothing could be chosen, and the page not be left.
  if (!m_bGoingBack && CProductSelPage::ReadList().empty()) {
    if (theApp.m_bDemo) return Outcome::passed;
    // DownloadLists passes while this is set, and would fetch mere numbers at best. Clearing it
    // requests all lists.
    m_bDownloaded = false;
    const Outcome fetched = DownloadLists();
    // A failed download has already moved the index back or closed the window. Showing the page
    // now would do so under the wrong step, so the outcome is passed on.
    if (m_bGoingBack || m_bClosed) return fetched;
  }
  return ShowPage(RUNTIME_CLASS(CProductSelPage), "ProductList");
}

CRegWizardDlg::Outcome CRegWizardDlg::ShowReferral() {
  return leavesOrderOut() ? Outcome::passed : ShowPage(RUNTIME_CLASS(CReferralPage), "Referral");
}

CRegWizardDlg::Outcome CRegWizardDlg::ShowPaymentMethod() {
  const Outcome outcome = ShowPage(RUNTIME_CLASS(CPaymentMethodPage), "PaymentMethod");
  // What is typed at once is the number.
  if (outcome == Outcome::waits) static_cast<CPaymentMethodPage*>(GetActivePage())->GotoNumber();
  return outcome;
}

CRegWizardDlg::Outcome CRegWizardDlg::ShowSummary() {
  const Outcome outcome = ShowPage(RUNTIME_CLASS(CPrintPage), "AccountSummary");
  // There is nothing left to do but to finish.
  if (outcome == Outcome::waits) GotoDlgCtrl(GetDlgItem(ID_WIZNEXT));
  return outcome;
}

CRegWizardDlg::Outcome CRegWizardDlg::ShowAccessInfoUpdate() {
  // Drops the ask bit; ConfirmCancel still asks while typed text would be lost.
  m_nCancelMode = cancelCloses;
  const bool isMailbox =
      theApp.m_nMode == wizardChangeMailbox || theApp.GetProfile()->GetBOOL(CProfile::Mailbox);
  return ShowPage(RUNTIME_CLASS(CAccessInfoUpdatePage),
                  isMailbox ? "UpdateUserInfoMB" : "UpdateUserInfo");
}

CRegWizardDlg::Outcome CRegWizardDlg::ShowMemberInfoUpdate() {
  return ShowPage(RUNTIME_CLASS(CMemberInfoUpdatePage), "UpdateMemberInfo");
}

CRegWizardDlg::Outcome CRegWizardDlg::ShowPaymentMethodUpdate() {
  return ShowPage(RUNTIME_CLASS(CPaymentMethodUpdatePage), "PaymentMethodUpdate");
}

// ---- Registration server -----------------------------------------------------------------------

static bool needsNumbers(const CLocation& location) {
  CDevice device;
  location.GetDevice(device);
  return device.RequiresPOPPhoneNumbers() != 0;
}

static void noteFetched(CLocation& location) {
  // Cleared before Save, so that the stored location no longer asks for numbers. One without a
  // name isn't stored.
  location.m_bNewLocalNumber = FALSE;
  // If it can't be kept, the numbers are fetched again.
  if (!location.m_entry.m_strName.IsEmpty()) static_cast<void>(location.Save());
}

// Returns to the last page after a failed transaction. The index already stands one before that
// page, so the outcome is `done`: with `passed`, OnNext would call GetPreviousStep again and go
// one page too far. If the upload at 8 fails and the page is at 7, the index becomes 6 and the
// loop goes on to 7.
CRegWizardDlg::Outcome CRegWizardDlg::GoBackFromTransaction() {
  m_bRetry = TRUE;
  m_nLocationPage = -1;
  m_bGoingBack = true;
  m_iCurStep = GetPreviousStep();
  return m_bClosed ? Outcome::waits : Outcome::done;
}

CRegWizardDlg::Outcome CRegWizardDlg::DownloadLists() {
  // After the first success there is a reason to call again just when the device needs access
  // numbers and the location has changed. Then the numbers alone are fetched, not all lists.
  if (m_bDownloaded && !(needsNumbers(m_location) && m_location.m_bNewLocalNumber))
    return Outcome::passed;
  if (RegistrationProc(*this, m_bDownloaded ? MT_GET_PREFERRED_PHONE_LIST : MT_GET_ALL_LISTS) != 0)
    return GoBackFromTransaction();
  m_bDownloaded = true;
  noteFetched(m_location);
  return Outcome::done;
}

// An action without a transaction of its own merely fetches numbers.
static LONG transactionOf(UINT action) {
  switch (action) {
    case IDS_ACCOUNT_ORDER:
      return MT_CREATE_ACCOUNT;
    case IDS_RETRIEVE_ORDER:
      return MT_RETRIEVE_ACCOUNT;
    case IDS_UPDATE_ORDER:
      return MT_UPDATE_ACCOUNT;
    case IDS_MAILBOX_ORDER:
      return MT_CREATE_MAILBOX;
    default:
      return MT_GET_PREFERRED_PHONE_LIST;
  }
}

// An account is created, and paid for, once.
CRegWizardDlg::Outcome CRegWizardDlg::UploadAccount() {
  // Once the upload is done, a changed location may still require numbers, but the type can no
  // longer be one that creates an account or a mailbox.
  const LONG type = m_bUploaded ? LONG{MT_GET_PREFERRED_PHONE_LIST}
                                : transactionOf(theApp.GetSetupData().GetSetupAction());
  if (m_bUploaded && !(needsNumbers(m_location) && m_location.m_bNewLocalNumber))
    return Outcome::passed;
  MoveOutOfSight();
  if (RegistrationProc(*this, type) != 0) return GoBackFromTransaction();
  // The exchange sets the flag and returns its former value, so a later fetch of numbers doesn't
  // repeat the finishing work.
  if (!std::exchange(m_bUploaded, true)) FinishFirstUpload(type);
  noteFetched(m_location);
  return Outcome::done;
}

void CRegWizardDlg::FinishFirstUpload(LONG type) {
  // Marked here already and not left to OnNext, so that the mark is set before the work below
  // begins.
  CSetupStatus::SetDone(GetCurrentStep(), true);
  // The account is called from there: cancelling now must not delete it.
  CSetupStatus::SetLocation(CSetupStatus::GetLocation(), false);
  // Added to the bits that are there, so where Cancel leads stays the same. A retrieved account
  // existed before and needs no such question.
  if (type != MT_RETRIEVE_ACCOUNT && !theApp.m_bBypassDialing && !theApp.m_bDemo)
    m_nCancelMode |= cancelAsks;
  // Changes to an existing account leave the browsers and cookies alone.
  if (IsUpdateMode() || theApp.m_nMode == wizardChangeAccount) return;
  enrollwiz::ReconfigureBrowsers(theApp.m_nMode != wizardFirstInstallation, selectInternetExplorer);
  enrollwiz::ReconfigureBrowsers(true, selectNetscape);
  WriteCookies(theApp.GetProfile()->GetName(), FALSE, FALSE);
}

// ---- Dialing location --------------------------------------------------------------------------

bool CRegWizardDlg::NeedsLocationWizard() const {
  constexpr int enoughNumbers = 2;
  CLocation::Numbers chosen;
  m_location.GetPhoneNumbers(chosen);
  // One chosen number still opens the wizard, two are enough. A device that needs no access
  // numbers never asks for them.
  return needsNumbers(m_location) && chosen.GetSize() < enoughNumbers;
}

// Lets the user edit m_location in the dialing library's wizard, then stores it and makes it the
// default. Next stays disabled meanwhile. m_nLocationPage goes in as the page to open and is
// passed by address, so the next opening can continue from there.
CRegWizardDlg::LocationAnswer CRegWizardDlg::AskForLocation(bool numbersOnly, bool fromTheEnd) {
  constexpr int fullWizard = 0x8B, numbersPageOnly = wizardIsStep | wizardBackLeaves;
  m_bRetry = TRUE;
  GetDlgItem(ID_WIZNEXT)->EnableWindow(FALSE);
  MoveOutOfSight();
  auto library = std::make_unique<BoundLibrary>(findSuiteLibrary("dialprefs.DLL"));
  int (*start)() = nullptr;
  int (*run)(int, CLocation*, int*) = nullptr;
  // Holds when the library or one of its functions is missing: m_location is then stored as it
  // stands, and the walk goes on.
  int result = locationWizardFinished;
  if (library->find("InitdialprefsDLL", start) && library->find("LocationWizard", run)) {
    start();
    if (numbersOnly || fromTheEnd) m_nLocationPage = -1;
    result = run(numbersOnly ? int{numbersPageOnly} : fullWizard, &m_location, &m_nLocationPage);
  }
  // Kept for as long as the dialog exists, since unloading it here would remove code that may
  // still be in use.
  m_libraries.push_back(std::move(library));
  GetDlgItem(ID_WIZNEXT)->EnableWindow();
  if (result == locationWizardBack) return LocationAnswer::back;
  if (result != locationWizardFinished) return LocationAnswer::cancelled;
  // Has to precede Save: NoteLocation recognizes a new location by its not being stored yet.
  if (!numbersOnly) NoteLocation();
  if (m_location.Save() != 0) {
    CString text;
    AfxFormatString1(text, IDS_LOCATION_NOT_SAVED, m_location.m_entry.m_strName);
    tellUser(this, text, MB_OK | MB_ICONEXCLAMATION);
    // Opens the wizard again until saving works or the user leaves it by Back or Cancel.
    return AskForLocation(numbersOnly, fromTheEnd);
  }
  m_location.SetDefault();
  // A restart is considered after the full wizard, not after the page of numbers.
  return !numbersOnly && CSetupData::GetRebootFlag() == restartIsDue ? LocationAnswer::restart
                                                                     : LocationAnswer::finished;
}

// A location that the wizard made goes again when the user chose another one or gives up.
void CRegWizardDlg::NoteLocation() {
  constexpr LONG thereIsNone = 1;
  const CString name = m_location.m_entry.m_strName, before = CSetupStatus::GetLocation();
  // The record must stay as it is: the location has been stored since, so a second look would call
  // it an old one, and giving up would leave it behind.
  if (name == before) return;
  // Just the wizard's own location is deleted here. One that existed before keeps its place when
  // another is chosen.
  if (CSetupStatus::IsNewLocation() && !before.IsEmpty())
    static_cast<void>(CLocation().Delete(before));  // the person can do it in the settings
  CLocation stored;
  // Load returning 1 means that the name is not stored, and the location is noted as new. For any
  // other result it is noted as one to be kept.
  CSetupStatus::SetLocation(name, stored.Load(name) == thereIsNone);
}

CRegWizardDlg::Outcome CRegWizardDlg::TakeLocationAnswer(bool numbersOnly) {
  while (true) {
    switch (AskForLocation(numbersOnly, m_bGoingBack)) {
      case LocationAnswer::finished:
        return Outcome::done;
      case LocationAnswer::restart:
        Close(wizardNeedsRestart);
        return Outcome::waits;
      case LocationAnswer::back:
        // Back inside the library's wizard becomes Back in this one: `passed` with this flag makes
        // OnNext look for the step before.
        m_bGoingBack = true;
        return Outcome::passed;
      case LocationAnswer::cancelled:
        break;
    }
    switch (ProcessCancelRequest()) {
      case CancelAnswer::closes:
        CloseByUser();
        return Outcome::waits;
      case CancelAnswer::menu:
        // Unlike LeaveBy, this posts no Next. A walk is under way, and `done` lets it run on to
        // the menu, just behind the index that ReturnToMenu set.
        ReturnToMenu();
        m_tabs.CleanUp();
        m_bGoingBack = false;
        return Outcome::done;
      case CancelAnswer::stays:
        break;  // shown once more
    }
  }
}

// An account of this computer that is fetched anew is called from where it was before.
static bool keepsLocation() {
  return theApp.m_nMode == wizardRetrieve && CLocation().Load("") == 0;
}

CRegWizardDlg::Outcome CRegWizardDlg::ChooseLocation() {
  if (!m_bGoingBack && (CSetupStatus::IsDone(GetCurrentStep()) || keepsLocation())) {
    // Loaded even though nothing is shown, because the choice of numbers and both transactions
    // work with m_location.
    m_location.Load("");
    return Outcome::passed;
  }
  return TakeLocationAnswer(false);
}

CRegWizardDlg::Outcome CRegWizardDlg::ChooseNumbers() {
  // The numbers page is left out while applications are pending, for an account that keeps its
  // location, and when enough numbers are chosen.
  if (AreApplicationsPending() || keepsLocation() || !NeedsLocationWizard()) return Outcome::passed;
  return TakeLocationAnswer(true);
}

// ---- Steps of other libraries ------------------------------------------------------------------

CRegWizardDlg::Outcome CRegWizardDlg::ShowOutsidePages(const char* name, const char* function,
                                                       bool standard) {
  auto library = std::make_unique<BoundLibrary>(findSuiteLibrary(name));
  int(WINAPI * run)(HWND, CProfile*, int*, int, BOOL, BOOL) = nullptr;
  if (!library->find(function, run)) return Outcome::passed;
  int goesOn = TRUE;
  const int result = run(m_hWnd, theApp.GetProfile(FALSE), &goesOn, outsideStepVersion, standard,
                         theApp.m_bLaunched);
  // Pages from this library may now be in the tabs, and their code has to stay loaded until they
  // are gone. That is why m_libraries is declared before m_tabs.
  m_libraries.push_back(std::move(library));
  if (result == 0 && !goesOn)
    Narrate(stepOf(GetCurrentStep()) == stepTutor ? GetTutorialName()
            : theApp.m_bLaunched                  ? "InstallSoftware"
                                                  : "InstallSoftwareSetup",
            false);
  return goesOn ? Outcome::done : Outcome::waits;
}

CRegWizardDlg::Outcome CRegWizardDlg::OfferSoftware() {
  // The mutex exists by name for as long as the call runs, which lets other programs notice it.
  // Nobody takes ownership, so closing the handle is enough.
  const HANDLE installing = CreateMutex(nullptr, FALSE, "Iapps_Is_Running_During_Install");
  const Outcome outcome =
      ShowOutsidePages("appsetup.DLL", "IAppsProc", !theApp.GetSetupData().IsCustomSetupMode());
  CloseHandle(installing);
  return outcome;
}

CRegWizardDlg::Outcome CRegWizardDlg::ShowTutorial() {
  return ShowOutsidePages("tutorbox.DLL", "TutorialProc", false);
}

CRegWizardDlg::Outcome CRegWizardDlg::RunOutsideStep() {
  const CString step = GetCurrentStep();
  const int at = step.Find('@');
  if (at < 0) {
    // Text without '@' names no function and is taken out of the list. The index steps back with
    // it: removing entry 4 leaves 3, and OnNext's increment meets the former entry 5 at 4.
    theApp.m_steps.RemoveAt(m_iCurStep--);
    return Outcome::done;
  }
  theApp.GetProfile();
  // "Run@tools" is split at 3 into the function "Run" and the library "tools.dll".
  auto library = std::make_unique<BoundLibrary>(findSuiteLibrary(step.Mid(at + 1) + ".dll"));
  int(WINAPI * run)(HWND, CProfile*, int*, int, int, BOOL) = nullptr;
  if (!library->find(step.Left(at), run)) return Outcome::passed;
  int goesOn = TRUE;
  const int result =
      run(m_hWnd, theApp.GetProfile(), &goesOn, outsideStepVersion, 0, theApp.m_bLaunched);
  m_libraries.push_back(std::move(library));
  // In contrast to ShowOutsidePages, a result other than 0 stops the walk here, whatever goesOn
  // says.
  if (result != 0) return Outcome::failed;
  // The function is through without a page to wait for, so the window is brought back before the
  // next step.
  if (goesOn) ComeIntoSight();
  return goesOn ? Outcome::done : Outcome::waits;
}
