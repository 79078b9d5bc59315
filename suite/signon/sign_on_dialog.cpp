// The Sign On window itself: how it opens, what it asks at first, and what can be configured.
#include "suite/signon/sign_on_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/pauses.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/installdata/installdata.h"
#include "suite/signon/access_number_changes.h"
#include "suite/signon/configuration_dialog.h"
#include "suite/signon/resource.h"
#include "suite/signon/sign_on_lists.h"

namespace {

constexpr UINT messageFirstIdle = 3023;
constexpr UINT commandAbout = 16;
UINT messageExitNow, messageShellStarted;  // set when the dialog is made

}  // namespace

BEGIN_MESSAGE_MAP(CProfileMgrDlg, CEDialog)
ON_WM_SYSCOMMAND()
ON_WM_PAINT()
ON_WM_TIMER()
ON_CBN_CLOSEUP(IDC_PROFILES, &CProfileMgrDlg::OnCloseupProfiles)
ON_CBN_CLOSEUP(IDC_LOCATIONS, &CProfileMgrDlg::OnCloseupLocations)
ON_CBN_SELCHANGE(IDC_PROFILES, &CProfileMgrDlg::OnSelchangeProfiles)
ON_CBN_SELCHANGE(IDC_LOCATIONS, &CProfileMgrDlg::OnSelchangeLocations)
ON_EN_UPDATE(IDC_PASSWORD, &CProfileMgrDlg::OnPasswordEdited)
ON_BN_CLICKED(IDC_ENTER_NUMBER, &CProfileMgrDlg::OnEnterNumber)
ON_BN_CLICKED(IDC_CONFIGURE, &CProfileMgrDlg::OnConfigure)
ON_BN_CLICKED(IDC_SIGN_ON, &CProfileMgrDlg::OnSignOn)
ON_MESSAGE(messageFirstIdle, &CProfileMgrDlg::OnFirstIdle)
ON_REGISTERED_MESSAGE(messageExitNow, &CProfileMgrDlg::OnExitNow)
ON_REGISTERED_MESSAGE(messageShellStarted, &CProfileMgrDlg::OnShellStarted)
END_MESSAGE_MAP()

// ---- The window --------------------------------------------------------------------------------

CProfileMgrDlg::CProfileMgrDlg(const SignOnWish& wish, CImageList& images)
    : CEDialog(IDD_SIGN_ON),
      m_wish(wish),
      m_images(images),
      m_hIcon(AfxGetApp()->LoadIcon(IDI_SIGN_ON)) {
  messageExitNow = RegisterWindowMessage("OHExitNow");
  messageShellStarted = RegisterWindowMessage(basekit::shellLineMessage);
  m_strTitle = windowTitle;
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = IDD_SIGN_ON;
}

void CProfileMgrDlg::DoDataExchange(CDataExchange* exchange) {
  CEDialog::DoDataExchange(exchange);
  DDX_Control(exchange, IDC_PROFILES, m_cboProfiles);
  DDX_Control(exchange, IDC_LOCATIONS, m_cboLocations);
  DDX_Check(exchange, IDC_SAVE_PASSWORD, m_bSavePassword);
  DDX_Text(exchange, IDC_PASSWORD, m_strPassword);
  DDX_Text(exchange, IDC_USER, m_strUser);
  DDV_MaxChars(exchange, m_strUser, 100);
  DDX_Text(exchange, IDC_OWN_NUMBER, m_strOwnNumber);
  DDV_MaxChars(exchange, m_strOwnNumber, 255);
  DDX_Check(exchange, IDC_ENTER_NUMBER, m_bEnterNumber);
}

BOOL CProfileMgrDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  CString about;
  about.Format(stringOf(IDS_ABOUT), CString("Quorvanta"));
  if (CMenu* const menu = GetSystemMenu(FALSE)) {
    menu->AppendMenu(MF_SEPARATOR);
    menu->AppendMenu(MF_STRING, commandAbout, about);
  }
  SetIcon(m_hIcon, TRUE);
  SetIcon(m_hIcon, FALSE);
  m_lnkNumber.SetAutoSize(FALSE);
  m_lnkNumber.SubclassDlgItem(IDC_NUMBER, this);
  m_cboProfiles.SetImageList(&m_images);
  m_cboLocations.SetImageList(&m_images);
  if (m_wish.signsOnItself && !m_wish.canBeStopped) LeaveScreen();
  ShowUserNameRow(FALSE);
  PostMessage(messageFirstIdle);
  EnableToolTips(TRUE);
  CSetupData().CreatePrevRegFile();
  return FALSE;
}

void CProfileMgrDlg::OnPaint() {
  CEDialog::OnPaint();
  CEBitmap banner;
  if (!banner.Load("PMBANNER.BMP") &&
      !banner.Load(AfxGetResourceHandle(), MAKEINTRESOURCE(IDB_BANNER)))
    return;
  CRect place;
  GetDlgItem(IDC_BANNER)->GetWindowRect(place);
  ScreenToClient(place);
  CClientDC context(this);
  banner.Draw(context, place.left, place.top);
}

void CProfileMgrDlg::OnSysCommand(UINT command, LPARAM lParam) {
  if ((command & 0xFFF0) == commandAbout)
    COHAboutBox(m_hIcon, "Quorvanta 5.0").DoModal();
  else
    CEDialog::OnSysCommand(command, lParam);
}

BOOL CProfileMgrDlg::OnCommand(WPARAM wParam, LPARAM lParam) {
  // Before the link takes it for an address.
  if (LOWORD(wParam) == IDC_NUMBER && HIWORD(wParam) == STN_CLICKED) {
    OnNumberClicked();
    return TRUE;
  }
  return CEDialog::OnCommand(wParam, lParam);
}

LRESULT CProfileMgrDlg::OnExitNow(WPARAM, LPARAM) {
  EndDialog(IDCANCEL);
  return 1;
}

LRESULT CProfileMgrDlg::OnShellStarted(WPARAM, LPARAM) {
  using namespace basekit;
  CString line;
  if (!readValue(HKEY_LOCAL_MACHINE, browserKey, shellLineValue, line)) return 0;
  m_shellLines.push_back(line);
  deleteValue(HKEY_LOCAL_MACHINE, browserKey, shellLineValue);
  return 0;
}

// ---- First idle time ---------------------------------------------------------------------------

LRESULT CProfileMgrDlg::OnFirstIdle(WPARAM, LPARAM) {
  ShowWindow(SW_SHOW);  // before anything is asked
  UpdateWindow();
  EnableWindow(FALSE);
  takeAccessNumberChanges(*this);
  FillLocations("", TRUE);
  constexpr int fixedItems = 2;
  if (m_cboLocations.GetCount() <= fixedItems && !IsLocked() &&
      Ask(IDS_NO_LOCATIONS, "", "", MB_YESNO | MB_ICONQUESTION) == IDYES && MayConfigure() &&
      LocationWizard(0, nullptr, nullptr) == locationWizardFinished)
    FillLocations("", TRUE);
  FillProfiles("");
  EnableWindow(TRUE);
  OnSelchangeProfiles();
  if (!m_wish.hasCommandLine) {
    ShowTip();
    CheckNewDevices();
  }
  GoToPassword();
  if (m_wish.canBeStopped && m_wish.signsOnItself) m_wish.signsOnItself = !WaitForUser();
  if (m_wish.signsOnItself) PostMessage(WM_COMMAND, IDC_SIGN_ON);
  return 0;
}

void CProfileMgrDlg::ShowTip() {
  CString tips;
  GetModulePath(tips);
  QvaPathAppend(tips, "QUORVANTA.TIP");
  CRegistry settings;
  CProfile profile;
  if (!FileExists(tips) || !basekit::createKey(settings, HKEY_LOCAL_MACHINE, basekit::dialerKey) ||
      profile.Load(CProfile::GetDefault()) != 0 || !profile.GetBOOL(CProfile::StartupTips))
    return;
  DWORD last = 0;
  settings.GetValue("LastTip", last);
  CTime shown;
  const CTimeSpan day(1, 0, 0, 0);
  if (settings.GetValue("TipTime", shown) && !basekit::hasPassed(day, shown)) return;
  const CTime now = CTime::GetCurrentTime();
  CTipOfDay tip(tips, static_cast<int>(last) + 1, TRUE, 0, nullptr);
  tip.DoModal();
  settings.SetValue("LastTip", static_cast<DWORD>(tip.GetCurrentTip()));
  settings.SetValue("TipTime", now);
  profile.SetBOOL(CProfile::StartupTips, tip.GetShowAtStartup());
  static_cast<void>(profile.Save());  // else tips go on
}

bool CProfileMgrDlg::WaitForUser() {
  constexpr DWORD patience = 1500, step = 10;
  constexpr UINT signs[] = {WM_KEYDOWN, WM_SYSKEYDOWN, WM_LBUTTONDOWN, WM_RBUTTONDOWN,
                            WM_NCLBUTTONDOWN};
  const DWORD start = GetTickCount();
  for (bool sign = false; GetTickCount() - start < patience;) {
    // Every message still reaches its window.
    for (MSG next; PeekMessage(&next, nullptr, 0, 0, PM_NOREMOVE) && AfxPumpMessage();)
      sign |= std::ranges::count(signs, next.message) != 0;
    if (sign || !m_hWnd) return true;
    MsgWaitForMultipleObjects(0, nullptr, FALSE, step, QS_ALLINPUT);
  }
  return false;
}

// ---- Configure ---------------------------------------------------------------------------------

// Before the list is filled, the one that it will begin with.
CString CProfileMgrDlg::CurrentProfile() const {
  CString name = m_wish.name.IsEmpty() ? CProfile::GetDefault() : m_wish.name;
  if (m_cboProfiles.GetCount() > 0) m_cboProfiles.GetLBText(m_nProfile, name);
  return name;
}

static bool hasRestrictedProfiles() {
  CStringArray names;
  CProfile::GetProfiles(names);
  for (int i = 0; i < names.GetSize(); ++i)
    if (CProfile(names[i]).GetBOOL(CProfile::RestrictCfg)) return true;
  return false;
}

bool CProfileMgrDlg::IsLocked() const {
  const CString profile = CurrentProfile();
  return hasRestrictedProfiles() &&
         (!isProfile(profile) || CProfile(profile).GetBOOL(CProfile::RestrictCfg));
}

// Profiles and locations. With a restricted profile on the computer, only others may, and only with
// their password.
bool CProfileMgrDlg::MayConfigure() {
  const CString profile = CurrentProfile();
  if (IsLocked()) {
    MessageBeep(MB_ICONEXCLAMATION);
    Ask(IDS_NOT_AUTHORIZED, profile, "", MB_OK | MB_ICONEXCLAMATION);
    return false;
  }
  return !hasRestrictedProfiles() || PromptPassword(m_hWnd, profile) == IDOK;
}

void CProfileMgrDlg::OnConfigure() {
  const CString profile = SelectedProfile();
  if (!isProfile(profile) || !MayConfigure()) return;
  switch (CConfigurationDlg(this).DoModal()) {
    case IDC_MANAGE_PROFILES:
      ManageProfiles(profile);
      break;
    case IDC_MANAGE_LOCATIONS: {
      const CString location = SelectedLocationName(), standard = CLocation::GetDefault();
      ConnectSettings(location);
      m_devices.RemoveAll();
      // Another default is one that was chosen there.
      const CString newStandard = CLocation::GetDefault();
      FillLocations(newStandard == standard ? location : newStandard, TRUE);
      break;
    }
    default:
      break;
  }
  GoToPassword();
}

void CProfileMgrDlg::GoToPassword() {
  CWnd& password = *GetDlgItem(IDC_PASSWORD);
  password.SetFocus();
  password.SendMessage(EM_SETSEL, 0, -1);
}
