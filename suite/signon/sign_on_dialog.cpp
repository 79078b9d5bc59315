// What the Sign On window shows and how its choices depend on each other.
#include "suite/signon/sign_on_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/connclient/connclient.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/installdata/installdata.h"
#include "suite/signon/access_number_changes.h"
#include "suite/signon/configuration_dialog.h"
#include "suite/signon/phone_book_entry.h"
#include "suite/signon/resource.h"
#include "suite/skinframe/skinframe.h"

namespace {

constexpr UINT messageFirstIdle = 3023;
constexpr UINT commandAbout = 16;
UINT messageExitNow, messageShellStarted;  // set when the dialog is made

enum ComboImage {
  imageOffline = 0,
  imageNetwork = 1,
  imageModem = 3,
  imageProfile = 4,
  imageEntry = 6,
  imageNew = 7,
  imageWireless = 8,
};

CString stringOf(UINT id) {
  CString text;
  text.LoadString(id);
  return text;
}

int addItem(CComboBoxEx& box, const CString& text, int image, LPARAM data) {
  CString copy(text);
  COMBOBOXEXITEM item{};
  item.mask = CBEIF_TEXT | CBEIF_IMAGE | CBEIF_SELECTEDIMAGE | CBEIF_LPARAM;
  item.iItem = -1;
  item.pszText = copy.GetBuffer();
  item.iImage = item.iSelectedImage = image;
  item.lParam = data;
  return box.InsertItem(&item);
}

CString selectedText(const CComboBoxEx& box) {
  CString text;
  const int index = box.GetCurSel();
  if (index >= 0) box.GetLBText(index, text);
  return text;
}

int findExact(const CComboBoxEx& box, const CString& text) {
  for (int i = 0; i < box.GetCount(); ++i) {
    CString item;
    box.GetLBText(i, item);
    if (item == text) return i;
  }
  return -1;
}

bool isProfile(const CString& name) { return !name.IsEmpty() && CProfile().Load(name) == 0; }

// A profile's entry stands for the profile.
CString profileOfEntry(const CString& entry) {
  constexpr int prefix = sizeof CPhoneBookEntry::profilePrefix - 1;
  const CString name =
      entry.Left(prefix) == CPhoneBookEntry::profilePrefix ? entry.Mid(prefix) : CString();
  return isProfile(name) ? name : CString();
}

std::vector<CString> phoneBook() {
  std::vector<CString> names;
  COHEnumDevData entries;
  if (entries.Load(CLSID_PhoneBookEntries))
    while (entries.Next()) names.emplace_back(entries.GetEntryName());
  return names;
}

int imageOf(const CDevice& device) {
  if (device.IsWirelessModem()) return imageWireless;
  if (device.Type() == CDevice::typeNetworkAdapter) return imageNetwork;
  return device.Type() >= 2 && device.Type() <= 4 ? imageModem : imageNew;
}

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
  messageShellStarted = RegisterWindowMessage("OHOpenBrambleWithArgument");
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
  if (m_wish.signsOnItself && !m_wish.canBeStopped)  // only the progress shows
    SetWindowPos(nullptr, 10000, 10000, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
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
  constexpr char key[] = "SOFTWARE\\Quorvanta Network\\5.0\\Browser", value[] = "Bramble Argument";
  CString argument;
  if (basekit::readValue(HKEY_LOCAL_MACHINE, key, value, argument)) m_shellArgument = argument;
  basekit::deleteValue(HKEY_LOCAL_MACHINE, key, value);
  return 0;
}

// ---- First idle time ---------------------------------------------------------------------------

LRESULT CProfileMgrDlg::OnFirstIdle(WPARAM, LPARAM) {
  ShowWindow(SW_SHOW);  // before anything is asked
  UpdateWindow();
  EnableWindow(FALSE);
  TakeAccessNumberChanges(*this);
  FillLocations("", TRUE);
  constexpr int fixedItems = 2;
  if (m_cboLocations.GetCount() <= fixedItems &&
      Ask(IDS_NO_LOCATIONS, "", "", MB_YESNO | MB_ICONQUESTION) == IDYES &&
      LocationWizard(0, nullptr, nullptr) == locationWizardFinished)
    FillLocations("", TRUE);
  FillProfiles("");
  EnableWindow(TRUE);
  OnSelchangeProfiles();
  if (!m_wish.hasCommandLine) {
    ShowTip();
    CheckNewDevices();
  }
  CWnd& password = *GetDlgItem(IDC_PASSWORD);
  password.SetFocus();
  password.SendMessage(EM_SETSEL, 0, -1);
  if (m_wish.signsOnItself && !(m_wish.canBeStopped && WaitForUser()))
    PostMessage(WM_COMMAND, IDC_SIGN_ON);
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
  const CTime now = CTime::GetCurrentTime();
  if (settings.GetValue("TipTime", shown) && (now - shown).GetTotalHours() < 24) return;
  CTipOfDay tip(tips, static_cast<int>(last) + 1, TRUE, 0, nullptr);
  tip.DoModal();
  settings.SetValue("LastTip", static_cast<DWORD>(tip.GetCurrentTip()));
  settings.SetValue("TipTime", now);
  profile.SetBOOL(CProfile::StartupTips, tip.GetShowAtStartup());
  profile.Save();
}

BOOL CProfileMgrDlg::WaitForUser() {
  constexpr DWORD patience = 1500, step = 10;
  constexpr UINT signs[] = {WM_KEYDOWN, WM_SYSKEYDOWN, WM_LBUTTONDOWN, WM_RBUTTONDOWN,
                            WM_NCLBUTTONDOWN};
  const DWORD start = GetTickCount();
  for (bool sign = false; GetTickCount() - start < patience;) {
    // Every message still reaches its window.
    for (MSG next; PeekMessage(&next, nullptr, 0, 0, PM_NOREMOVE) && AfxPumpMessage();)
      sign |= std::ranges::count(signs, next.message) != 0;
    if (sign || !m_hWnd) return TRUE;
    MsgWaitForMultipleObjects(0, nullptr, FALSE, step, QS_ALLINPUT);
  }
  return FALSE;
}

// ---- Profiles ----------------------------------------------------------------------------------

CString CProfileMgrDlg::SelectedProfile() const { return selectedText(m_cboProfiles); }

void CProfileMgrDlg::FillProfiles(const CString& wanted) {
  CStringArray profiles;
  CProfile::GetProfiles(profiles);
  CString select = wanted.IsEmpty() ? CProfile::GetDefault() : wanted;
  if (!isProfile(select)) {
    if (profiles.GetSize() > 0)
      CProfile::SetDefault(select = profiles[0]);
    else
      GetDefaultConnectoid(select);
  }
  if (!m_wish.name.IsEmpty()) select = m_wish.name;

  m_cboProfiles.ResetContent();
  for (const CString& entry : phoneBook()) {
    const CString profile = profileOfEntry(entry);
    const bool isSuites = !profile.IsEmpty();
    addItem(m_cboProfiles, isSuites ? profile : entry, isSuites ? imageProfile : imageEntry,
            isSuites);
  }
  for (int i = 0; i < profiles.GetSize(); ++i)
    if (findExact(m_cboProfiles, profiles[i]) < 0)
      addItem(m_cboProfiles, profiles[i], imageProfile, TRUE);
  m_cboProfiles.SetCurSel(std::max(0, findExact(m_cboProfiles, select)));
  addItem(m_cboProfiles, stringOf(IDS_NEW_PROFILE), imageNew, FALSE);
  m_nProfile = m_cboProfiles.GetCurSel();
  OnProfileChanged();
}

void CProfileMgrDlg::OnSelchangeProfiles() {
  const CString name = SelectedProfile();
  const BOOL chosen = std::exchange(m_bProfileClosedUp, FALSE);
  if (name == stringOf(IDS_NEW_PROFILE)) {
    if (chosen) return MakeProfile();
    m_cboProfiles.SetCurSel(std::max(0, m_cboProfiles.GetCurSel() - 1));  // passed by an arrow key
  } else if (CProfile profile; profile.Load(name) == 0 && profile.GetBOOL(CProfile::Dirty)) {
    if (!HandleDirtyProfile(name)) return;
  }
  m_nProfile = m_cboProfiles.GetCurSel();
  OnProfileChanged();
}

void CProfileMgrDlg::MakeProfile() {
  if (ManageProfile(manageNewProfile, m_hWnd, TRUE, nullptr) != 0) {
    m_cboProfiles.SetCurSel(m_nProfile);
    return;
  }
  if (CSetupData::GetRebootFlag()) QVAExitWindowsEx(EWX_REBOOT, 0);
  FillProfiles("");
}

BOOL CProfileMgrDlg::HandleDirtyProfile(const CString& name) {
  const int answer = PromptDirtyProfile(m_hWnd, name);
  if (answer == IDYES) {
    if (ManageProfile(manageDirtyProfile, m_hWnd, TRUE, nullptr) == 0) FillProfiles("");
  } else if (answer == IDCANCEL && PromptDeleteProfile(m_hWnd, name) == IDYES) {
    RemoveProfile(name);
    if (!EnsureProfilesExist()) return FALSE;
    FillProfiles("");
  }
  return TRUE;
}

void CProfileMgrDlg::RemoveProfile(const CString& name) {
  // The entry of a connection that is up can't go.
  const CString entry = CPhoneBookEntry::profilePrefix + name;
  if (!IsConnectoidActive(entry)) CPhoneBookEntry(entry).Delete();
  CProfile().Delete(name);
}

BOOL CProfileMgrDlg::EnsureProfilesExist() {
  CStringArray profiles;
  CProfile::GetProfiles(profiles);
  if (profiles.GetSize() > 0) return TRUE;
  if (Ask(IDS_NO_PROFILES, "", "", MB_YESNO | MB_ICONQUESTION) == IDYES &&
      ManageProfile(manageNewProfile, nullptr, TRUE, nullptr) == 0)
    return TRUE;
  Ask(IDS_NO_PROFILES_LEFT, "", "", MB_OK | MB_ICONERROR);
  EndDialog(IDCANCEL);
  return FALSE;
}

void CProfileMgrDlg::OnProfileChanged() {
  m_bSavePassword = FALSE;
  m_strPassword.Empty();
  const CString name = SelectedProfile();
  BOOL canConfigure = FALSE;
  if (CProfile profile; !name.IsEmpty() && profile.Load(name) == 0) {
    ShowSuiteProfile(profile);
    canConfigure = TRUE;
  } else if (!name.IsEmpty() && !ShowPhoneBookEntry(name)) {
    return;
  }
  GetDlgItem(IDC_CONFIGURE)->EnableWindow(canConfigure);
  for (const int id : {IDC_PASSWORD_LABEL, IDC_PASSWORD, IDC_SAVE_PASSWORD})
    GetDlgItem(id)->EnableWindow(!name.IsEmpty());
  UpdateData(FALSE);
  GetDlgItem(IDC_SIGN_ON)->EnableWindow(!m_strPassword.IsEmpty());
  GetDlgItem(IDC_PASSWORD)->Invalidate();
}

void CProfileMgrDlg::ShowSuiteProfile(const CProfile& profile) {
  m_bSavePassword = profile.GetBOOL(CProfile::SavePW);
  if (m_bSavePassword) m_strPassword = profile.GetSTR(CProfile::PW2, TRUE);
  const CString location = SelectedLocationName();
  FillLocations(location, TRUE);
  ShowUserNameRow(FALSE);
}

// FALSE: the entry has gone meanwhile, and the list was made anew.
BOOL CProfileMgrDlg::ShowPhoneBookEntry(const CString& name) {
  CPhoneBookEntry entry(name);
  const std::optional<RASDIALPARAMS> parameters = entry.GetDialParams();
  if (!parameters) {
    if (name != stringOf(IDS_NEW_PROFILE)) FillProfiles("");
    return FALSE;
  }
  if (entry.HasPassword() && parameters->szPassword[0]) {
    m_bSavePassword = TRUE;
    m_strPassword = parameters->szPassword;
  }
  m_strUser = parameters->szUserName;
  FillLocations(CLocation::GetDefault(), FALSE);
  ShowUserNameRow(TRUE);
  return TRUE;
}

// The password's row makes room for the user name's.
void CProfileMgrDlg::ShowUserNameRow(BOOL show) {
  const auto placeOf = [this](int id) {
    CRect place;
    GetDlgItem(id)->GetWindowRect(place);
    ScreenToClient(place);
    return place;
  };
  const auto move = [this](int id, int x, int y) {
    GetDlgItem(id)->SetWindowPos(nullptr, x, y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
  };
  constexpr int gap = 5;
  for (const int id : {IDC_USER_LABEL, IDC_USER})
    GetDlgItem(id)->ShowWindow(show ? SW_SHOWNA : SW_HIDE);
  const CRect user = placeOf(IDC_USER), password = placeOf(IDC_PASSWORD);
  const CRect label = placeOf(IDC_PASSWORD_LABEL), check = placeOf(IDC_SAVE_PASSWORD);
  const int row = user.top - placeOf(IDC_PROFILES).top;
  const int top = show ? user.top + row : user.top;
  move(IDC_PASSWORD, user.left, top);
  move(IDC_PASSWORD_LABEL, label.left, top + (password.Height() - label.Height()) / 2);
  if (show)
    move(IDC_SAVE_PASSWORD, user.left + password.Width() + gap,
         top + (password.Height() - check.Height()) / 2);
  else
    move(IDC_SAVE_PASSWORD, user.left, top + password.Height() + gap);
}

void CProfileMgrDlg::OnPasswordEdited() {
  GetDlgItem(IDC_SIGN_ON)->EnableWindow(GetDlgItem(IDC_PASSWORD)->GetWindowTextLength() > 0);
}

// ---- Configure ---------------------------------------------------------------------------------

// With a restricted profile on the computer, only others may, and only with their password.
BOOL CProfileMgrDlg::MayConfigure(const CString& profile) {
  CStringArray names;
  CProfile::GetProfiles(names);
  bool restricted = false;
  for (int i = 0; i < names.GetSize(); ++i)
    restricted |= CProfile(names[i]).GetBOOL(CProfile::RestrictCfg) != 0;
  if (!restricted) return TRUE;
  if (CProfile(profile).GetBOOL(CProfile::RestrictCfg)) {
    MessageBeep(MB_ICONEXCLAMATION);
    Ask(IDS_NOT_AUTHORIZED, profile, "", MB_OK | MB_ICONEXCLAMATION);
    return FALSE;
  }
  return PromptPassword(m_hWnd, profile) == IDOK;
}

void CProfileMgrDlg::OnConfigure() {
  const CString profile = SelectedProfile();
  if (!isProfile(profile) || !MayConfigure(profile)) return;
  switch (CConfigurationDlg(this).DoModal()) {
    case IDC_MANAGE_PROFILES:
      UpdateData(TRUE);
      ProfileSettings(m_hWnd, profile, FALSE);
      if (EnsureProfilesExist()) FillProfiles(profile);
      break;
    case IDC_MANAGE_LOCATIONS: {
      const CString location = SelectedLocationName();
      ConnectSettings(location);
      m_devices.RemoveAll();
      FillLocations(location, TRUE);
      break;
    }
    default:
      break;
  }
}

// ---- Locations ---------------------------------------------------------------------------------

CLocation* CProfileMgrDlg::SelectedLocation() {
  const int index = m_cboLocations.GetCurSel();
  return index < 0 ? nullptr : reinterpret_cast<CLocation*>(m_cboLocations.GetItemData(index));
}

CString CProfileMgrDlg::SelectedLocationName() {
  const CLocation* const location = SelectedLocation();
  return location ? location->m_entry.m_strName : CString();
}

BOOL CProfileMgrDlg::HasDevice(const CString& name) const {
  for (int i = 0; i < m_devices.GetSize(); ++i)
    if (m_devices[i].Name() == name) return TRUE;
  return FALSE;
}

std::unique_ptr<CLocation> CProfileMgrDlg::LoadLocation(const CString& name) {
  for (;;) {
    auto location = std::make_unique<CLocation>();
    if (location->Load(name) != 0) return nullptr;
    CDevice device;
    location->GetDevice(device);
    if (HasDevice(device.Name()) || std::ranges::count(m_keptLocations, name)) return location;
    switch (Ask(IDS_DEVICE_GONE, name, device.Name(), MB_YESNOCANCEL | MB_ICONQUESTION,
                IDS_DEVICE_GONE_BUTTONS)) {
      case IDYES:
        if (LocationProperties(name) == IDOK) {
          location->Load(name);
          return location;
        }
        break;  // asks again
      case IDNO:
        location->Delete();
        return nullptr;
      default:
        m_keptLocations.push_back(name);
        return location;
    }
  }
}

CString CProfileMgrDlg::LocationText(const CLocation& location) const {
  CDevice device;
  location.GetDevice(device);
  CString text, suffix;
  if (device.RequiresPOPPhoneNumbers())
    suffix.Format(stringOf(IDS_AREA_CODE), location.m_entry.m_strAreaCode);
  else if (device.IsPPPOE())
    suffix = stringOf(IDS_HIGH_SPEED);
  if (suffix.IsEmpty()) return location.m_entry.m_strName;
  text.Format(stringOf(IDS_LOCATION_ITEM), location.m_entry.m_strName, suffix);
  return text;
}

void CProfileMgrDlg::FillLocations(const CString& select, BOOL withExtras) {
  const CWaitCursor wait;
  const CString wanted = select.IsEmpty() ? CLocation::GetDefault() : select;
  if (m_devices.IsEmpty() || m_wish.listsDevicesAnew) GetAvailableDevices(m_devices);
  CStringArray names;
  CLocation::GetLocations(names, FALSE);
  m_cboLocations.ResetContent();
  m_locations.clear();
  m_cboLocations.SetImageList(withExtras ? &m_images : nullptr);
  for (int i = 0; i < names.GetSize(); ++i) {
    auto location = withExtras ? LoadLocation(names[i]) : std::make_unique<CLocation>(names[i]);
    if (!location) continue;
    CDevice device;
    location->GetDevice(device);
    const int index = addItem(m_cboLocations, withExtras ? LocationText(*location) : names[i],
                              imageOf(device), reinterpret_cast<LPARAM>(location.get()));
    if (names[i] == wanted) m_cboLocations.SetCurSel(index);
    m_locations.push_back(std::move(location));
  }
  if (withExtras) {
    addItem(m_cboLocations, stringOf(IDS_WORK_OFFLINE), imageOffline, 0);
    addItem(m_cboLocations, stringOf(IDS_NEW_LOCATION), imageNew, 0);
  }
  if (m_cboLocations.GetCurSel() < 0) m_cboLocations.SetCurSel(0);
  m_nLocation = m_cboLocations.GetCurSel();
  ShowNumber(SelectedLocationName());
}

void CProfileMgrDlg::OnSelchangeLocations() {
  const BOOL chosen = std::exchange(m_bLocationClosedUp, FALSE);
  if (selectedText(m_cboLocations) == stringOf(IDS_NEW_LOCATION)) {
    if (chosen && LocationWizard(0, nullptr, nullptr) == locationWizardFinished) {
      m_devices.RemoveAll();
      return FillLocations("", TRUE);
    }
    m_cboLocations.SetCurSel(chosen ? m_nLocation : std::max(0, m_cboLocations.GetCurSel() - 1));
  }
  m_nLocation = m_cboLocations.GetCurSel();
  ShowNumber(SelectedLocationName());
}

void CProfileMgrDlg::CheckNewDevices() {
  if (m_devices.IsEmpty()) GetAvailableDevices(m_devices);
  for (const CString& name : m_keptLocations) {
    CDevice device;
    CLocation(name).GetDevice(device);
    if (!HasDevice(device.Name())) m_devices.Add(device);
  }
  CStringArray known;
  GetKnownDeviceNames(known);
  const auto isKnown = [&known](const CString& name) {
    for (int i = 0; i < known.GetSize(); ++i)
      if (known[i] == name) return true;
    return false;
  };
  const CArray<CDevice, CDevice&>& devices = m_devices;
  std::vector<CDevice> found;
  CStringArray names;
  for (int i = 0; i < devices.GetSize(); ++i) {
    names.Add(devices[i].Name());
    if (devices[i].IsDisplayable() && !isKnown(devices[i].Name())) found.push_back(devices[i]);
  }
  for (const CDevice& device : found) {
    if (Ask(IDS_NEW_DEVICE, device.Name(), "", MB_YESNO | MB_ICONQUESTION) != IDYES) continue;
    CLocation location(CLocation::GetDefault());
    location.m_entry.m_strName.Empty();
    location.SetDevice(device);
    location.ClearExtra();
    if (LocationWizard(wizardWithLocation, &location, nullptr) == locationWizardFinished)
      FillLocations("", TRUE);
  }
  SetKnownDeviceNames(names);
}

// ---- The number --------------------------------------------------------------------------------

CString CProfileMgrDlg::NumberOf(const CString& locationName, BOOL& isLink) {
  CString text;
  CLocation location(locationName);
  const CString name = SelectedProfile();
  if (isProfile(name)) {
    isLink = TRUE;
    CDevice device;
    location.GetDevice(device);
    CLocation::Numbers numbers;
    location.GetPhoneNumbers(numbers);
    if (device.RequiresPOPPhoneNumbers() && numbers.GetSize() > 0)
      GetNumberAsDialed(&location, text, &numbers[0]);
    return text;
  }
  isLink = FALSE;
  const std::optional<RASENTRY> entry = CPhoneBookEntry(name).GetProperties();
  CDevice device;
  if (!entry || (device.Find(entry->szDeviceName) && !device.RequiresPOPPhoneNumbers()))
    return text;
  const CString local(entry->szLocalPhoneNumber);
  if (!(entry->dwfOptions & RASEO_UseCountryAndAreaCodes)) return local;
  const int dash = local.Find('-');
  constexpr int exchangeLength = 3;
  CPhoneNumber number;
  number.Set(entry->szAreaCode, local.Left(dash < 0 ? exchangeLength : dash),
             local.Mid(dash < 0 ? exchangeLength : dash + 1), "", "", entry->dwCountryCode,
             entry->dwCountryID, 0, FALSE, FALSE);
  GetNumberAsDialed(&location, text, &number);
  return text;
}

void CProfileMgrDlg::ShowNumber(const CString& locationName) {
  m_lnkNumber.SetURL("");
  BOOL isLink = FALSE;
  const CString number = locationName.IsEmpty() ? CString() : NumberOf(locationName, isLink);
  const bool has = !number.IsEmpty(), canEnter = has && isLink;
  if (canEnter) {
    const CLocation location(locationName);
    m_bEnterNumber = location.m_bUseCustomNumber;
    m_strOwnNumber = location.m_strCustomNumber;
  } else {
    m_bEnterNumber = FALSE;
  }
  m_lnkNumber.SetWindowText(number);
  m_lnkNumber.EnableWindow(TRUE);
  m_lnkNumber.SetUnderline(isLink);
  const COLORREF color = isLink ? COLORREF(-1) : GetSysColor(COLOR_BTNTEXT);
  m_lnkNumber.SetColors(color, color, color);
  m_lnkNumber.SetLinkCursor(isLink ? HCURSOR() : ::LoadCursor(nullptr, IDC_ARROW));
  const std::pair<int, bool> shown[] = {{IDC_NUMBER_LABEL, has},
                                        {IDC_ENTER_NUMBER, canEnter},
                                        {IDC_OWN_NUMBER, canEnter && m_bEnterNumber},
                                        {IDC_NUMBER, has && !m_bEnterNumber}};
  for (const auto& [id, show] : shown) GetDlgItem(id)->ShowWindow(show ? SW_SHOWNA : SW_HIDE);
  // Only these: a password that is being typed stays.
  CheckDlgButton(IDC_ENTER_NUMBER, static_cast<UINT>(m_bEnterNumber));
  SetDlgItemText(IDC_OWN_NUMBER, m_strOwnNumber);
}

void CProfileMgrDlg::OnEnterNumber() {
  UpdateData(TRUE);
  GetDlgItem(IDC_OWN_NUMBER)->ShowWindow(m_bEnterNumber ? SW_SHOWNA : SW_HIDE);
  GetDlgItem(IDC_NUMBER)->ShowWindow(m_bEnterNumber ? SW_HIDE : SW_SHOWNA);
  if (m_bEnterNumber) GetDlgItem(IDC_OWN_NUMBER)->SetFocus();
}

void CProfileMgrDlg::OnNumberClicked() {
  const CString location = SelectedLocationName();
  if (!m_lnkNumber.GetUnderline() || location.IsEmpty()) return;
  m_lnkNumber.EnableWindow(FALSE);
  if (AddPhoneNumber(location) == 0) {
    SelectedLocation()->Load(location);
    ShowNumber(location);
  }
  m_lnkNumber.EnableWindow(TRUE);
}
