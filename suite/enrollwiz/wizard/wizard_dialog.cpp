/*
 * Runs the wizard's window and the walk through theApp.m_steps. Next and Back arrive as commands
 * in Turn, which asks the active page and then lets OnNext run one step after the other until a
 * step waits for the user, fails or closes the window. m_iCurStep and the marks in CSetupStatus
 * move together: walking on sets marks, going back removes them. Window messages let pages and
 * other libraries add pages, insert steps and play clips. Cancelling ends in a closed window, a
 * return to the main menu, or no change.
 */
#include "suite/enrollwiz/wizard/wizard_dialog.h"

#include "platform/messages/send.h"
#include "suite/basekit/basekit.h"
#include "suite/enrollwiz/account/setup_status.h"
#include "suite/enrollwiz/application.h"
#include "suite/enrollwiz/pages/main_menu_page.h"
#include "suite/enrollwiz/resource.h"
#include "suite/interfaces/enrollwiz.h"
#include "suite/interfaces/wizard_messages.h"

BEGIN_MESSAGE_MAP(CRegWizardDlg, CEDialog)
ON_WM_CLOSE()
ON_WM_SYSCOMMAND()
ON_WM_TIMER()
ON_WM_DESTROY()
END_MESSAGE_MAP()

namespace {

// Accepted by ActivatePage in place of an index; with five pages it means index 4.
constexpr int lastAddedPage = -2;
constexpr UINT clipEnded = 21435;  // a notification

}  // namespace

CRegWizardDlg::CRegWizardDlg(CWnd* owner, UINT order)
    : CEDialog(IDD_WIZARD, owner), m_pCaller(owner), m_nOrder(order) {
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = IDD_WIZARD;
}

CRegWizardDlg::~CRegWizardDlg() = default;

// Both ends are checked, since the index is -1 before the walk and equals the size after the last
// step.
CString CRegWizardDlg::GetCurrentStep() const {
  return m_iCurStep >= 0 && m_iCurStep < theApp.m_steps.GetSize() ? theApp.m_steps[m_iCurStep]
                                                                  : CString();
}

// ---- Opening -----------------------------------------------------------------------------------

BOOL CRegWizardDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  CString title = theApp.m_strTitle;
  // The launcher knows a running wizard by these.
  if (theApp.m_bLaunched)
    title =
        theApp.m_nMode == wizardTutorial ? "Quorvanta 5.0 - Tutorial" : "Quorvanta 5.0 - Software";
  SetWindowText(title);
  const HICON icon = theApp.LoadIcon(IsSetupMode() ? IDI_SETUP_WIZARD : IDI_WIZARD);
  SetIcon(icon, TRUE);
  SetIcon(icon, FALSE);
  m_buttons.Init(this, IDC_BUTTONS, 0);
  for (const UINT id : {UINT{ID_WIZBACK}, UINT{ID_WIZNEXT}, UINT{IDCANCEL}, UINT{IDHELP}})
    m_buttons.AddButton(id, FALSE);
  m_tabs.Init(this, IDC_PAGE, CETabCtrl::wizard);
  m_narration.Init(this, IDC_PLAY_BAR, ID_WIZBACK);
  GetDlgItem(ID_WIZBACK)->EnableWindow(FALSE);
  // Without a list there is nothing to walk, and DoModal returns IDCANCEL.
  if (!readSteps(m_nOrder, theApp.m_steps)) {
    EndDialog(IDCANCEL);
    return FALSE;
  }
  // Marks of an earlier run are taken over. A finished upload is not repeated, and from then on
  // closing counts as IDOK; a location chosen earlier makes the location wizard open at its last
  // page.
  if (CSetupStatus::IsDone(stepId(stepDeviceConfig))) m_nLocationPage = -1;
  m_bDownloaded = CSetupStatus::IsDone(stepId(stepDownload));
  m_bUploaded = CSetupStatus::IsDone(stepId(stepUpload));
  theApp.m_bHasOrder = CSetupStatus::IsDone(stepId(stepProducts));
  CProfile& profile = *theApp.GetProfile();
  profile.SerializeEx(1);
  if (theApp.m_nMode == wizardChangeMailbox) theApp.m_savedProfile = profile;
  // Posted, not called, so that the first step runs after the dialog is set up. The FALSE below
  // leaves the focus to ActivatePage.
  PostMessage(WM_COMMAND, ID_WIZNEXT);
  return FALSE;
}

// EndDialog merely asks the modal loop to end, and the calling code runs on. m_bClosed is what
// stops OnNext's loop and makes Turn and OnClose refuse further commands.
void CRegWizardDlg::Close(int result) {
  m_bClosed = true;
  m_narration.Close();
  EndDialog(result);
}

void CRegWizardDlg::OnDestroy() {
  m_narration.Close();
  CEDialog::OnDestroy();
}

// The window is moved, not hidden, so it can still own the windows that open meanwhile. The caller
// repaints at once what was covered.
void CRegWizardDlg::MoveOutOfSight() {
  m_bOutOfSight = true;
  constexpr int farAway = 10000;
  SetWindowPos(nullptr, farAway, farAway, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
  if (m_pCaller && m_pCaller->GetSafeHwnd()) m_pCaller->UpdateWindow();
}

// What was open meanwhile may have left another program's window in front.
void CRegWizardDlg::ComeIntoSight() {
  CenterWindow(GetDesktopWindow());
  // The foreground is claimed only after MoveOutOfSight; an ordinary change of pages doesn't take
  // it from another program.
  if (std::exchange(m_bOutOfSight, false)) SetForegroundWindow();
}

// ---- Next and Back -----------------------------------------------------------------------------

BOOL CRegWizardDlg::OnCommand(WPARAM wParam, LPARAM lParam) {
  if (m_narration.OnCommand(HWND(lParam))) return TRUE;
  switch (LOWORD(wParam)) {
    case ID_WIZNEXT:
    case ID_WIZBACK:
      Turn(LOWORD(wParam) == ID_WIZBACK);
      return TRUE;
    case IDCANCEL:
      OnClose();
      return TRUE;
    case idCloseWithoutAsking:
      CloseByUser();
      return TRUE;
    case IDHELP:
      if (CETabPage* const page = GetActivePage(); page && page->GetHelpID())
        m_nHelpID = static_cast<DWORD>(page->GetHelpID());
      OnHelp();
      return TRUE;
    case IDC_BUTTONS:
      m_buttons.ArrangeButtons();
      return TRUE;
    default:
      return CEDialog::OnCommand(wParam, lParam);
  }
}

void CRegWizardDlg::Turn(bool back) {
  // A step may open windows or wait while messages are handled. A second Next arriving then must
  // not start a walk inside the walk, which would move m_iCurStep under it.
  if (m_bWalking || m_bClosed) return;
  m_narration.Stop();
  // The page may refuse, for instance over incomplete input, and then nothing has been changed.
  if (CETabPage* const page = GetActivePage())
    if (!(back ? page->OnWizardBack() : page->OnWizardNext())) return;
  m_bWalking = true;
  OnNext(back);
  m_bWalking = false;
  if (m_bClosed) return;
  if (!GetActivePage()) return Close(IDCANCEL);  // nothing could be shown
  UpdateBack();
}

// The loop marks the step it leaves, moves on by one and runs the new step. Going back uses the
// same loop: from step 5 to the page at 4, GetPreviousStep returns 3, and the increment leads to
// 4.
LONG CRegWizardDlg::OnNext(bool back) {
  theApp.GetSetupData().RefreshTokens();
  const int shown = m_iCurStep;
  m_bGoingBack = back;
  if (back) m_iCurStep = GetPreviousStep();
  while (!m_bClosed) {
    m_narration.Close();
    if (m_iCurStep >= 0) CSetupStatus::SetDone(GetCurrentStep(), true);
    if (++m_iCurStep >= theApp.m_steps.GetSize()) {
      Close(IDOK);
      return 0;
    }
    switch (RunStep()) {
      case Outcome::passed:
        // Who goes back means the step before that one.
        if (m_bGoingBack) m_iCurStep = GetPreviousStep();
        break;
      // From here the walk goes forward, even if it came from Back. After GoBackFromTransaction
      // the page meant still appears, because GetPreviousStep has removed its mark.
      case Outcome::done:
        m_bGoingBack = false;
        break;
      case Outcome::waits:
        return 0;
      case Outcome::failed:
        // The page on screen still belongs to the step where the walk began, so the index returns
        // to it.
        m_iCurStep = shown;
        ComeIntoSight();
        return E_FAIL;
    }
  }
  return 0;
}

// Back doesn't stop at steps that work without a page of their own, nor at those that would show
// none now. The conditions have to match the ones by which the steps themselves pass.
bool CRegWizardDlg::IsPassedGoingBack(int step) const {
  switch (stepOf(theApp.m_steps[step])) {
    case stepRegistration:
    case stepDownload:
    case stepUpload:
      return true;
    case stepPhones:
      return !NeedsLocationWizard();
    case stepWelcome:
      return !HasWelcome();
    case stepLicense:
      return !HasLicense();
    default:
      return false;
  }
}

// One before the step to be shown, since OnNext goes on to the next one.
int CRegWizardDlg::GetPreviousStep() {
  // Marks are removed on the whole way back, those of skipped steps included, so that all of these
  // run again going forward. With the upload at 5, unneeded numbers at 4 and a page at 3, the
  // result is 2.
  CSetupStatus::SetDone(GetCurrentStep(), false);
  for (int step = m_iCurStep - 1; step >= 0; --step) {
    CSetupStatus::SetDone(theApp.m_steps[step], false);
    if (!IsPassedGoingBack(step)) return step - 1;
  }
  Close(IDCANCEL);
  return -1;
}

// The same search as in GetPreviousStep, but without touching the marks, so Back is enabled just
// when it would find something.
bool CRegWizardDlg::HasPreviousPage() const {
  for (int step = m_iCurStep - 1; step >= 0; --step)
    if (!IsPassedGoingBack(step)) return true;
  return false;
}

void CRegWizardDlg::UpdateBack() { GetDlgItem(ID_WIZBACK)->EnableWindow(HasPreviousPage()); }

// ---- Pages -------------------------------------------------------------------------------------

int CRegWizardDlg::FindPage(CRuntimeClass* kind) const {
  for (int index = 0; index < m_tabs.GetSize(); ++index)
    if (m_tabs.GetPage(index)->GetRuntimeClass() == kind) return index;
  return -1;
}

int CRegWizardDlg::AddPage(CRuntimeClass* kind) {
  // Held by the unique_ptr until the cast shows that it is a page; then it is handed over to the
  // tabs.
  std::unique_ptr<CObject> object(kind->CreateObject());
  auto* const page = dynamic_cast<CETabPage*>(object.get());
  if (!page) return -1;
  object.release();
  return m_tabs.AddPage(page, "");
}

CRegWizardDlg::Outcome CRegWizardDlg::ShowPage(CRuntimeClass* kind, const char* narration) {
  // A mark from an earlier run skips the page on the way forward. Going back shows it regardless.
  if (!m_bGoingBack && CSetupStatus::IsDone(GetCurrentStep())) return Outcome::passed;
  int index = FindPage(kind);
  const bool isNew = index < 0;
  if (isNew && (index = AddPage(kind)) < 0) return Outcome::failed;
  // A page that can't be activated is walked past, while one that can't be created stops the walk.
  if (ActivatePage(index) != 0) return Outcome::passed;
  Narrate(narration, !isNew);
  return Outcome::waits;
}

LRESULT CRegWizardDlg::ActivatePage(int index) {
  if (index == lastAddedPage) index = m_tabs.GetSize() - 1;
  // This also catches lastAddedPage with no pages at all, which has become -1.
  if (index < 0 || index >= m_tabs.GetSize() || m_tabs.ActivatePage(index) != 0) return E_FAIL;
  ComeIntoSight();
  CETabPage& page = *m_tabs.GetPage(index);
  // The focus moves to the first control unless the page already put it on one of its own.
  if (const HWND first = ::GetNextDlgTabItem(page, HWND(), FALSE);
      first && !page.IsChild(GetFocus()))
    page.GotoDlgCtrl(FromHandle(first));
  return 0;
}

void CRegWizardDlg::ShowCorrections() {
  for (int index = 0; index < m_tabs.GetSize(); ++index)
    if (auto* const page = dynamic_cast<CWizardPage*>(m_tabs.GetPage(index));
        page && page->GetSafeHwnd())
      page->ShowProfile();
}

void CRegWizardDlg::KeepOnlyActivePage() {
  // From the end, so that a removal doesn't shift the indexes still to be visited. The active
  // page's index is asked for anew each time, as it can change with the removals.
  for (int index = m_tabs.GetSize() - 1; index >= 0; --index)
    if (index != m_tabs.GetActivePageID()) m_tabs.RemovePage(index);
}

LRESULT CRegWizardDlg::InsertStep(const char* after, const char* step) {
  // Both names go through stepId, so "Products" and "$10" mean the same. The search begins at the
  // current step, since an insertion behind the walk would never run.
  const CString wanted = stepId(CString(after));
  for (int index = std::max(m_iCurStep, 0); index < theApp.m_steps.GetSize(); ++index) {
    if (theApp.m_steps[index] != wanted) continue;
    theApp.m_steps.InsertAt(index + 1, stepId(CString(step)));
    return 0;
  }
  return E_FAIL;
}

LRESULT CRegWizardDlg::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
  // These carry pointers.
  const bool isOwn = !platform::isFromOtherProgram() && !m_bClosed;
  switch (message) {
    case WM_WIZARD_ADDPAGE:
      return isOwn && wParam && m_tabs.AddPage(reinterpret_cast<CETabPage*>(wParam), "") >= 0
                 ? 0
                 : E_FAIL;
    case WM_WIZARD_ACTIVATEPAGE:
      return ActivatePage(static_cast<int>(wParam));
    case WM_WIZARD_INSERTSTEP:
      return isOwn && wParam && lParam ? InsertStep(reinterpret_cast<const char*>(wParam),
                                                    reinterpret_cast<const char*>(lParam))
                                       : E_FAIL;
    case WM_WIZARD_PLAY:
      if (!isOwn || !lParam) return 0;
      // The tutorial's clip is looked up again under its name in the configuration; others are
      // played as they were passed.
      if (const auto& clip = *reinterpret_cast<const CMediaEntry*>(lParam);
          CString(clip.GetPlace()) == GetTutorialName())
        Narrate(GetTutorialName(), false);
      else
        m_narration.Play(clip, false);
      return 0;
    case WM_WIZARDBUTTONSCHANGED:
      m_buttons.ArrangeButtons();
      return 0;
    default:
      return CEDialog::WindowProc(message, wParam, lParam);
  }
}

// ---- Narration ---------------------------------------------------------------------------------

const char* CRegWizardDlg::GetTutorialName() const {
  return theApp.m_bLaunched ? "TutorialList" : "TutorialListSetup";
}

void CRegWizardDlg::Narrate(const char* place, bool wasPlayed) {
  CMediaEntry clip;
  // Without an entry or a file, the former clip must not go on under the new page.
  if (theApp.GetConfiguration().GetMediaEntry(place, clip) != 0 || !*clip.GetFile())
    m_narration.Close();
  else
    m_narration.Play(clip, wasPlayed);
}

void CRegWizardDlg::OnTimer(UINT_PTR timer) {
  if (timer == CNarration::timer)
    m_narration.OnTimer();
  else
    CEDialog::OnTimer(timer);
}

BOOL CRegWizardDlg::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) {
  if (reinterpret_cast<const NMHDR*>(lParam)->code != clipEnded)
    return CEDialog::OnNotify(wParam, lParam, result);
  if (CETabPage* const page = GetActivePage()) page->SendMessage(WM_WIZARD_CLIPENDED);
  return TRUE;
}

// ---- Giving up ---------------------------------------------------------------------------------

void CRegWizardDlg::OnClose() {
  if (m_bWalking || m_bClosed) return;
  m_narration.Stop();
  CETabPage* const page = GetActivePage();
  if (!page || page->OnWizardCancel()) OnCancel();
}

void CRegWizardDlg::OnSysCommand(UINT command, LPARAM lParam) {
  constexpr UINT commandBits = 0xFFF0;
  // Windows uses the low four bits of the command itself: 0xF063 has to count as SC_CLOSE, 0xF060.
  // Leaving this way thus asks the page as the Cancel button does.
  if ((command & commandBits) == SC_CLOSE) return OnClose();
  CEDialog::OnSysCommand(command, lParam);
}

void CRegWizardDlg::OnCancel() { LeaveBy(ProcessCancelRequest()); }

// What is with the provider is done, and nobody shall order it a second time.
void CRegWizardDlg::CloseByUser() { Close(m_bUploaded ? IDOK : IDCANCEL); }

void CRegWizardDlg::LeaveBy(CancelAnswer answer) {
  if (answer == CancelAnswer::closes) return CloseByUser();
  if (answer == CancelAnswer::stays) return;
  // ReturnToMenu puts the index just before the menu, and the posted Next walks onto it. The pages
  // are gone by then, so Turn has none to ask.
  ReturnToMenu();
  m_tabs.CleanUp();
  PostMessage(WM_COMMAND, ID_WIZNEXT);
}

// From the menu on, pages are filled in until all of it is with the provider.
bool CRegWizardDlg::LosesWhatWasTyped() const {
  const CETabPage* const page = GetActivePage();
  return page && !m_bUploaded && !page->IsKindOf(RUNTIME_CLASS(CMainMenuExPage)) &&
         theApp.GetProfile(FALSE);
}

bool CRegWizardDlg::ConfirmCancel() {
  // After InsertAccountSteps in a first installation the mode is cancelReturnsToMenu alone.
  // Without the ask bit, the question then depends on whether typed text would be lost.
  if (!(m_nCancelMode & cancelAsks) && !LosesWhatWasTyped()) return true;
  if (theApp.m_nMode == wizardFirstInstallation && (m_nCancelMode & cancelCloses))
    return ExitMessageBox(this, theApp.m_strTitle) != 0;
  UINT question = IDS_CANCEL_CONFIGURATION;
  if (theApp.m_nMode == wizardChangeAccount || theApp.m_nMode == wizardChangeMailbox)
    question = IDS_CANCEL_UPDATE;
  else if (theApp.IsAction(IDS_ACCOUNT_ORDER))
    question = m_bUploaded ? IDS_CANCEL_CREATED_ACCOUNT : IDS_CANCEL_ACCOUNT;
  else if (theApp.IsAction(IDS_MAILBOX_ORDER))
    question = m_bUploaded ? IDS_CANCEL_CREATED_MAILBOX : IDS_CANCEL_MAILBOX;
  // No is the default button, so a hasty Enter doesn't give anything up.
  return tellUser(this, question, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES;
}

CRegWizardDlg::CancelAnswer CRegWizardDlg::ProcessCancelRequest() {
  if (!ConfirmCancel()) return CancelAnswer::stays;
  // After the upload the way to the menu is closed, since another choice there could order again.
  const bool returns =
      !m_bUploaded && !(m_nCancelMode & cancelCloses) && (m_nCancelMode & cancelReturnsToMenu);
  return returns ? CancelAnswer::menu : CancelAnswer::closes;
}

void CRegWizardDlg::ReturnToMenu() {
  m_nLocationPage = 0;
  // Reloaded before the search, because inserted account steps would shift the menu's place. A
  // list without a menu leaves the index at -1 and begins from the start.
  ReloadSteps();
  CSetupStatus::Restart();
  m_iCurStep = -1;
  for (int index = 0; index < theApp.m_steps.GetSize(); ++index)
    if (stepOf(theApp.m_steps[index]) == stepMainMenu) m_iCurStep = index - 1;
  m_nCancelMode = cancelCloses | cancelAsks;
  m_bUploaded = false;
}

void CRegWizardDlg::ReloadSteps() { readSteps(m_nOrder, theApp.m_steps); }

void CRegWizardDlg::StartAgain(UINT order) {
  // Kept in the member, so that a later ReloadSteps reads this list as well.
  m_nOrder = order;
  ReloadSteps();
  m_iCurStep = -1;
  m_nCancelMode = cancelCloses | cancelAsks;
  // Posted so that the caller can finish first; during a walk, Turn would refuse a direct call.
  // With the index at -1, OnNext marks no step as done.
  PostMessage(WM_COMMAND, ID_WIZNEXT);
}
