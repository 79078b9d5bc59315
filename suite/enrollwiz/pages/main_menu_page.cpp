#include "suite/enrollwiz/pages/main_menu_page.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/basekit/suite_version.h"
#include "suite/connclient/connclient.h"
#include "suite/enrollwiz/account/service_urls.h"
#include "suite/enrollwiz/account/setup_status.h"
#include "suite/enrollwiz/previous/previous_generation.h"
#include "suite/enrollwiz/wizard/wizard_dialog.h"
#include "suite/interfaces/enrollwiz.h"

IMPLEMENT_DYNCREATE(CMainMenuExPage, CWizardPage)

BEGIN_MESSAGE_MAP(CMainMenuExPage, CWizardPage)
ON_WM_ERASEBKGND()
ON_BN_CLICKED(IDC_NEW_MEMBER, &CMainMenuExPage::OnNewMember)
ON_BN_CLICKED(IDC_CURRENT_MEMBER, &CMainMenuExPage::OnCurrentMember)
ON_BN_CLICKED(IDC_ADD_MAILBOX, &CMainMenuExPage::OnAddMailbox)
ON_BN_CLICKED(IDC_REINSTALL, &CMainMenuExPage::OnReinstall)
ON_CONTROL_RANGE(STN_CLICKED, IDC_NEW_MEMBER_LINK, IDC_ADD_MAILBOX_TEXT, &CMainMenuExPage::OnLink)
END_MESSAGE_MAP()

namespace {

constexpr char productName[] = "Quorvanta 5.0";

struct MenuItem {
  int button;
  int link;
  int text;
  int icon;
  DWORD scriptId;  // in the script's list of buttons
};
constexpr MenuItem items[] = {
    {IDC_NEW_MEMBER, IDC_NEW_MEMBER_LINK, IDC_NEW_MEMBER_TEXT, IDI_NEW_MEMBER, 1},
    {IDC_CURRENT_MEMBER, IDC_CURRENT_MEMBER_LINK, IDC_CURRENT_MEMBER_TEXT, IDI_CURRENT_MEMBER, 2},
    {IDC_ADD_MAILBOX, IDC_ADD_MAILBOX_LINK, IDC_ADD_MAILBOX_TEXT, IDI_ADD_MAILBOX, 3},
    {IDC_REINSTALL, IDC_REINSTALL_LINK, IDC_REINSTALL_TEXT, IDI_REINSTALL, 4}};

CString aboutProduct(UINT textId) {
  CString text;
  text.Format(textId, productName);
  return text;
}

}  // namespace

// ---- Opening -----------------------------------------------------------------------------------

BOOL CMainMenuExPage::OnInitDialog() {
  CWizardPage::OnInitDialog();
  if (!m_background.Load("MENULOGO.BMP"))
    static_cast<void>(m_background.Load(platform::thisModule(), MAKEINTRESOURCE(IDB_MENU_LOGO)));
  m_letters = LoadAccelerators(platform::thisModule(), MAKEINTRESOURCE(IDR_MAIN_MENU));
  for (std::size_t index = 0; index < std::size(items); ++index) {
    const MenuItem& item = items[index];
    m_buttons[index].InitImage(*this, item.button, theApp.LoadIcon(static_cast<UINT>(item.icon)));
    GetDlgItem(item.link)->SetFont(&GetBoldFont());
  }
  const bool isInstalled = CSetupData::IsComponentInstalled(nullptr) != 0;
  DecideReinstall(isInstalled);
  ApplyScript(isInstalled);
  theApp.GetSetupData().SetSetupAction(IDS_ACCOUNT_ORDER);
  theApp.DeleteProfile();
  if (isInstalled && isSetupProgram())
    PostMessage(WM_COMMAND, MAKEWPARAM(IDC_REINSTALL, BN_CLICKED),
                GetDlgItem(IDC_REINSTALL)->m_hWnd.number());
  return TRUE;
}

// In the corner, where no text is.
BOOL CMainMenuExPage::OnEraseBkgnd(CDC* context) {
  const BOOL erased = CWizardPage::OnEraseBkgnd(context);
  CRect area;
  GetClientRect(&area);
  m_background.Draw(*context, area.right - m_background.GetWidth(),
                    area.bottom - m_background.GetHeight());
  return erased;
}

void CMainMenuExPage::DecideReinstall(bool isInstalled) {
  const CString version = GetInstalledProductString();
  const bool isAsked = theApp.m_nMode == wizardFirstInstallation &&
                       (!IsSetupCfgProcessed() || isInstalled) && !version.IsEmpty();
  const int difference = compareVersions(version, suiteVersion);
  m_bUpgrades = difference < 0;
  const bool isShown = isAsked && (m_bUpgrades || (difference == 0 && isInstalled));
  SetDlgItemText(IDC_REINSTALL_LINK, aboutProduct(m_bUpgrades ? IDS_UPGRADE : IDS_REINSTALL));
  if (!m_bUpgrades) SetDlgItemText(IDC_REINSTALL_TEXT, aboutProduct(IDS_REINSTALL_TEXT));
  Show({IDC_REINSTALL, IDC_REINSTALL_LINK, IDC_REINSTALL_TEXT}, isShown);
}

void CMainMenuExPage::ApplyScript(bool isInstalled) {
  enum State : DWORD { hidden = 0, disabled = 2 };
  for (const MenuItem& item : items) {
    CMenuButtonEntry entry;
    // A mailbox is added where the account's mailboxes are listed.
    const bool isMailbox = item.button == IDC_ADD_MAILBOX;
    if (!isMailbox && theApp.GetConfiguration().GetMenuButton(item.scriptId, entry) != 0) continue;
    const DWORD state = isMailbox                         ? DWORD{hidden}
                        : isInstalled && isSetupProgram() ? entry.stateInstalledFromSetup
                        : isInstalled                     ? entry.stateInstalled
                                                          : entry.stateNotInstalled;
    if (state == hidden) Show({item.button, item.link, item.text}, false);
    if (state == disabled) Enable({item.button, item.link, item.text}, false);
  }
}

void CMainMenuExPage::SetWizardButtons(int keep) {
  CETabPage::SetWizardButtons(keep);
  ShowWizardButton(ID_WIZBACK, SW_HIDE, nullptr);
  ShowWizardButton(ID_WIZNEXT, SW_HIDE, nullptr);
  ShowWizardButton(IDCANCEL, SW_SHOW, "E&xit");
  CETabPage::SetWizardButtons(1);
}

BOOL CMainMenuExPage::PreTranslateMessage(MSG* message) {
  // Enter presses the button that has the focus: there is no Next here.
  if (message->message == WM_KEYDOWN && message->wParam == VK_RETURN)
    for (const MenuItem& item : items)
      if (GetFocus() == GetDlgItem(item.button)) {
        GetDlgItem(item.button)->SendMessage(BM_CLICK);
        return TRUE;
      }
  if (m_letters && TranslateAccelerator(m_hWnd, m_letters, message)) return TRUE;
  return CWizardPage::PreTranslateMessage(message);
}

HBRUSH CMainMenuExPage::OnCtlColor(CDC* dc, CWnd* control, UINT type) {
  const HBRUSH usual = CWizardPage::OnCtlColor(dc, control, type);
  constexpr COLORREF linkColor = RGB(0x20, 0x4A, 0x87);
  for (const MenuItem& item : items)
    if (control->GetDlgCtrlID() == item.link && control->IsWindowEnabled())
      dc->SetTextColor(linkColor);
  return usual;
}

// A click on its text is one on the button.
void CMainMenuExPage::OnLink(UINT id) {
  for (const MenuItem& item : items)
    if (static_cast<int>(id) == item.link || static_cast<int>(id) == item.text)
      if (CWnd* const button = GetDlgItem(item.button); button->IsWindowEnabled())
        button->SendMessage(BM_CLICK);
}

// ---- Choices -----------------------------------------------------------------------------------

void CMainMenuExPage::Choose(UINT order) {
  theApp.m_pWizard->ReloadSteps();
  if (std::exchange(m_nChosen, order) != order) theApp.m_pWizard->KeepOnlyActivePage();
  theApp.GetSetupData().SetSetupAction(order);
  GetParent()->PostMessage(WM_COMMAND, ID_WIZNEXT);
}

void CMainMenuExPage::OnNewMember() {
  if (!HangUpConnections()) return;
  theApp.m_bBypassDialing = FALSE;
  theApp.DeleteProfile();
  Choose(IDS_ACCOUNT_ORDER);
}

void CMainMenuExPage::OnCurrentMember() {
  if (!HangUpConnections()) return;
  theApp.DeleteProfile();
  OfferLegacyAccount();
  Choose(IDS_RETRIEVE_ORDER);
}

void CMainMenuExPage::OnAddMailbox() {
  if (HangUpConnections()) Choose(IDS_MAILBOX_ORDER);
}

void CMainMenuExPage::OnReinstall() {
  CRegWizardDlg& wizard = *theApp.m_pWizard;
  wizard.StopNarration();
  const CString question = aboutProduct(m_bUpgrades ? IDS_CONFIRM_UPGRADE : IDS_CONFIRM_REINSTALL);
  if (tellUser(this, question, MB_YESNO | MB_ICONQUESTION) != IDYES) {
    GetParent()->PostMessage(WM_COMMAND, idCloseWithoutAsking);
    return;
  }
  if (!basekit::askProgramsToEnd()) {
    tellUser(this,
             CString("Setup was unable to close necessary program(s) automatically.  Please close "
                     "the program(s) and run Setup again."),
             MB_OK | MB_ICONEXCLAMATION);
    return;
  }
  wizard.MoveOutOfSight();
  basekit::waitForProgramsToEnd();
  CSetupStatus::Restart();
  SetSetupCfgProcessed(FALSE);
  theApp.GetSetupData().SetComponentInstalled(theApp.GetConfiguration().GetUniqueName(), FALSE);
  theApp.GetSetupData().SetSetupAction(IDS_REINSTALL_ORDER);
  wizard.StartAgain(IDS_REINSTALL_ORDER);
}

// The registration server is called on the line that they use.
bool CMainMenuExPage::HangUpConnections() {
  if (!(theApp.GetConfiguration().GetRegistrationBias() & 1)) return true;
  for (const CString& name : getActiveConnections()) {
    if (tellUser(this, IDS_CONNECTION_DETECTED, MB_YESNO | MB_ICONQUESTION) != IDYES) return false;
    CUpdateDlg status(this);
    status.DoIt(this, IDS_DISCONNECTING, productName, FALSE, theApp.LoadIcon(IDI_DISCONNECTING));
    const CManagerPatience withManager;
    CComPtr<IOHConnect> connection;
    if (SUCCEEDED(CoCreateInstance(CLSID_OHConnect, CLSCTX_ALL, &connection)) && connection)
      connection->HangUp(CComBSTR(name));
    constexpr DWORD longestWait = 30'000, step = 500;
    const DWORD start = GetTickCount();
    while (isConnectionActive(name) && GetTickCount() - start < longestWait) SleepAndDispatch(step);
    status.DestroyWindow();
    if (isConnectionActive(name)) return false;
  }
  return true;
}

// What the provider's former product knows of the person; asked once on a computer.
void CMainMenuExPage::OfferLegacyAccount() {
  constexpr char checked[] = "LegacyBrightwoldCheck";
  if (basekit::readNumber(basekit::versionKey, checked)) return;
  struct Account {
    char accessId[260], accessPassword[260], user[260], password[260], domain[260], name[260];
  };
  auto account = std::make_unique<Account>();
  const BoundLibrary library(LoadOHLibraryEx("legacyinfo.DLL"));
  BOOL(WINAPI * find)(Account*) = nullptr;
  if (library.find("IsBrightwoldInstalled", find) && find(account.get()) &&
      tellUser(this, IDS_LEGACY_ACCOUNT, MB_YESNO | MB_ICONQUESTION) == IDYES) {
    CProfile& profile = Profile();
    profile.SetSTR(CProfile::AccessID, account->accessId);
    profile.SetSTR(CProfile::PW1, account->accessPassword, TRUE);
    profile.SetSTR(CProfile::PrimEmailID, account->user);
    profile.SetSTR(CProfile::Domain, account->domain);
    if (*account->password) {
      profile.SetSTR(CProfile::PW2, account->password, TRUE);
      profile.SetBOOL(CProfile::SavePW, TRUE);
    }
    FillServiceUrls(profile);
    const CString name = account->name;
    const int blank = name.Find(' ');
    profile.SetSTR(CProfile::FName, blank < 0 ? CString() : name.Left(blank), TRUE);
    profile.SetSTR(CProfile::LName, name.Mid(blank + 1), TRUE);
  }
  basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::versionKey, checked, DWORD{TRUE});
}
