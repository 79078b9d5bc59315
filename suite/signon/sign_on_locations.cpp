// The locations of the Sign On window: their list, the devices behind them, and the number that is
// dialed.
#include "suite/basekit/basekit.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/signon/phone_book_entry.h"
#include "suite/signon/resource.h"
#include "suite/signon/sign_on_dialog.h"
#include "suite/signon/sign_on_lists.h"
#include "suite/skinframe/dialogs/text_room.h"

static ListImage imageOf(const CDevice& device) {
  if (device.IsWirelessModem()) return imageWireless;
  if (device.Type() == CDevice::typeNetworkAdapter) return imageNetwork;
  return device.Type() >= 2 && device.Type() <= 4 ? imageModem : imageNew;
}

CLocation* CProfileMgrDlg::SelectedLocation() {
  const int index = m_cboLocations.GetCurSel();
  return index < 0 ? nullptr : reinterpret_cast<CLocation*>(m_cboLocations.GetItemData(index));
}

CString CProfileMgrDlg::SelectedLocationName() {
  const CLocation* const location = SelectedLocation();
  return location ? location->m_entry.m_strName : CString();
}

bool CProfileMgrDlg::HasDevice(const CString& name) const {
  for (int i = 0; i < m_devices.GetSize(); ++i)
    if (m_devices[i].Name() == name) return true;
  return false;
}

std::unique_ptr<CLocation> CProfileMgrDlg::LoadLocation(const CString& name) {
  for (;;) {
    auto location = std::make_unique<CLocation>();
    if (location->Load(name) != 0) return nullptr;
    CDevice device;
    location->GetDevice(device);
    if (HasDevice(device.Name()) || std::ranges::count(m_keptLocations, name)) return location;
    switch (IsLocked() ? IDCANCEL
                       : Ask(IDS_DEVICE_GONE, name, device.Name(), MB_YESNOCANCEL | MB_ICONQUESTION,
                             IDS_DEVICE_GONE_BUTTONS)) {
      case IDYES:
        if (MayConfigure() && LocationProperties(name) == IDOK) {
          location->Load(name);
          return location;
        }
        break;  // asks again
      case IDNO:
        if (!MayConfigure()) break;
        static_cast<void>(location->Delete());  // else the question comes again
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
  if (m_devices.IsEmpty() || m_wish.listsDevicesAnew) GetAvailableDevices(m_devices);
  CStringArray names;
  CLocation::GetLocations(names, FALSE);
  const bool worksOffline = withExtras && select.IsEmpty() && !m_locations.empty() &&
                            selectedText(m_cboLocations) == stringOf(IDS_WORK_OFFLINE);
  m_cboLocations.ResetContent();
  m_locations.clear();
  m_cboLocations.SetImageList(withExtras ? &m_images : nullptr);
  for (int i = 0; i < names.GetSize(); ++i) {
    auto location = withExtras ? LoadLocation(names[i]) : std::make_unique<CLocation>(names[i]);
    if (!location) continue;
    CDevice device;
    location->GetDevice(device);
    addItem(m_cboLocations, withExtras ? LocationText(*location) : names[i], imageOf(device),
            reinterpret_cast<LPARAM>(location.get()));
    m_locations.push_back(std::move(location));
  }
  if (withExtras) {
    addItem(m_cboLocations, stringOf(IDS_WORK_OFFLINE), imageOffline, 0);
    addItem(m_cboLocations, stringOf(IDS_NEW_LOCATION), imageNew, 0);
  }
  makeRoomForEntries(m_cboLocations);
  // What was wanted may have another name meanwhile, or be gone.
  if (worksOffline)
    m_cboLocations.SetCurSel(static_cast<int>(m_locations.size()));
  else if (!SelectLocation(select) && !SelectLocation(CLocation::GetDefault()))
    m_cboLocations.SetCurSel(0);
  m_nLocation = m_cboLocations.GetCurSel();
  ShowNumber(SelectedLocationName());
}

bool CProfileMgrDlg::SelectLocation(const CString& name) {
  for (std::size_t i = 0; i < m_locations.size(); ++i)
    if (m_locations[i]->m_entry.m_strName == name)
      return m_cboLocations.SetCurSel(static_cast<int>(i)) >= 0;
  return false;
}

void CProfileMgrDlg::OnSelchangeLocations() {
  const BOOL chosen = std::exchange(m_bLocationClosedUp, FALSE);
  if (selectedText(m_cboLocations) == stringOf(IDS_NEW_LOCATION)) {
    if (chosen && MayConfigure() && LocationWizard(0, nullptr, nullptr) == locationWizardFinished) {
      m_devices.RemoveAll();
      return FillLocations("", TRUE);
    }
    m_cboLocations.SetCurSel(chosen ? m_nLocation : std::max(0, m_cboLocations.GetCurSel() - 1));
  }
  m_nLocation = m_cboLocations.GetCurSel();
  ShowNumber(SelectedLocationName());
}

void CProfileMgrDlg::CheckNewDevices() {
  if (IsLocked()) return;  // offered to the next one who may use them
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
    if (!MayConfigure()) return;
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
  // The number is the location's, for everybody.
  const BOOL mayChange = !CProfile(SelectedProfile()).GetBOOL(CProfile::RestrictCfg);
  for (const int id : {IDC_ENTER_NUMBER, IDC_OWN_NUMBER}) GetDlgItem(id)->EnableWindow(mayChange);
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
  if (!m_lnkNumber.GetUnderline() || location.IsEmpty() || !MayConfigure()) return;
  m_lnkNumber.EnableWindow(FALSE);
  if (AddPhoneNumber(location) == 0) {
    SelectedLocation()->Load(location);
    ShowNumber(location);
  }
  m_lnkNumber.EnableWindow(TRUE);
}
