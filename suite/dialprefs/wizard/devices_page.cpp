/*
 * Lists the devices that can connect the computer and stores the chosen one in the location.
 * LookForDevices gathers them at the start, at each activation and after the modem properties;
 * FillList then shows m_devices so that item numbers and vector indexes agree, which GetChosen
 * relies on. Changes of the wireless mark stay in m_devices until Next, where the location takes
 * them over. During setup, an empty list leads once to the system's modem settings.
 */
#include "suite/dialprefs/wizard/devices_page.h"

#include "platform/telephony/tapi.h"
#include "suite/basekit/basekit.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/dialprefs/small_images.h"

BEGIN_MESSAGE_MAP(CDevicesPage, CLocationWizardPage)
ON_WM_DESTROY()
ON_WM_TIMER()
ON_BN_CLICKED(IDC_WIRELESS, &CDevicesPage::OnWireless)
ON_BN_CLICKED(IDC_MODEM_PROPERTIES, &CDevicesPage::OnModemProperties)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_DEVICES, &CDevicesPage::OnDeviceChosen)
ON_NOTIFY(NM_DBLCLK, IDC_DEVICES, &CDevicesPage::OnDoubleClick)
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR raiseTimer = 642;
constexpr UINT raiseInterval = 1000;  // milliseconds

// Adds new names to the known ones and removes none. The list is written back only if it has
// grown.
void rememberDevices(const std::vector<CDevice>& devices) {
  CStringArray known;
  GetKnownDeviceNames(known);
  const auto before = known.GetSize();
  for (const CDevice& device : devices)
    if (std::ranges::find(known, device.Name()) == known.end()) known.Add(device.Name());
  if (known.GetSize() != before) SetKnownDeviceNames(known);
}

}  // namespace

BOOL CDevicesPage::OnInitDialog() {
  CLocationWizardPage::OnInitDialog();
  m_list.SubclassDlgItem(IDC_DEVICES, this);
  m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
  m_list.SetImageList(&smallImages(), LVSIL_SMALL);
  CRect area;
  m_list.GetClientRect(&area);
  // Leaving out the width of a scroll bar keeps the column within the window when a vertical one
  // appears.
  m_list.InsertColumn(0, "", LVCFMT_LEFT, area.Width() - GetSystemMetrics(SM_CXVSCROLL));
  LookForDevices();
  return TRUE;
}

void CDevicesPage::OnDestroy() {
  KillTimer(raiseTimer);
  CLocationWizardPage::OnDestroy();
}

BOOL CDevicesPage::OnSetActive(void* data) {
  LookForDevices();
  if (IsSetupMode() && m_devices.empty() && !m_bAskedForModem) AskForModem();
  return CLocationWizardPage::OnSetActive(data);
}

void CDevicesPage::SetWizardButtons(int keep) {
  CLocationWizardPage::SetWizardButtons(keep);
  UpdateControls();
}

// ---- The list ----------------------------------------------------------------------------------

// A device may be added at any time. Those that were there keep what the user chose for them.
void CDevicesPage::LookForDevices() {
  CArray<CDevice, CDevice&> available;
  GetAvailableDevices(available);
  CDevice own;
  Location().GetDevice(own);
  std::vector<CDevice> devices;
  for (CDevice device : available) {
    // With the onlyModems bias, devices that are not dial-up do not get into the list at all;
    // other biases only affect the first choice.
    if (!device.IsDisplayable() || (GetWizard().GetBias() & CLocationWizard::onlyModems &&
                                    device.Type() != CDevice::typeDialUpDevice))
      continue;
    // The location's own device replaces the one found, so its settings are kept. Type 0 marks a
    // device whose settings must not be taken over, as the name page leaves it for a copied
    // location.
    if (device.Name() == own.Name() && own.Type() != 0)
      device = own;
    else if (CDevice::IsWirelessModemByNature(device.SubType(), device.Name()))
      device.SetWirelessModem();
    devices.push_back(device);
  }
  rememberDevices(devices);
  // Only names and their order are compared. An unchanged list is left alone, and with it the
  // selection and the wireless marks the user has set.
  if (std::ranges::equal(devices, m_devices, {}, &CDevice::Name, &CDevice::Name)) return;
  const CDevice* const chosen = GetChosen();
  // The name is copied because chosen points into m_devices, which is replaced next.
  const CString selected = chosen ? chosen->Name() : own.Name();
  m_devices = std::move(devices);
  FillList(selected);
}

// Decides the first choice when the wanted device is missing. Without a bias or with onlyModems a
// dial-up device is preferred, with another bias a device of another type.
bool CDevicesPage::IsPreferred(const CDevice& device) {
  const int bias = GetWizard().GetBias();
  const bool modems = bias == 0 || bias & CLocationWizard::onlyModems;
  return modems == (device.Type() == CDevice::typeDialUpDevice);
}

void CDevicesPage::FillList(const CString& selected) {
  m_list.DeleteAllItems();
  int wanted = -1, preferred = -1;
  for (int index = 0; index < static_cast<int>(m_devices.size()); ++index) {
    const CDevice& device = m_devices[static_cast<std::size_t>(index)];
    m_list.InsertItem(index, device.Name(), imageOf(device));
    if (device.Name() == selected) wanted = index;
    if (preferred < 0 && IsPreferred(device)) preferred = index;
  }
  // The wanted name wins over the first preferred device. If there is neither, nothing is selected
  // and Next stays disabled.
  const int item = wanted >= 0 ? wanted : preferred;
  if (item >= 0)
    m_list.SetItemState(item, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  UpdateControls();
}

CDevice* CDevicesPage::GetChosen() {
  const int item = m_list.GetNextItem(-1, LVNI_SELECTED);
  return item >= 0 && item < static_cast<int>(m_devices.size())
             ? &m_devices[static_cast<std::size_t>(item)]
             : nullptr;
}

void CDevicesPage::UpdateControls() {
  const CDevice* const device = GetChosen();
  const bool isModem = device && device->Type() == CDevice::typeDialUpDevice;
  Enable({IDC_WIRELESS}, isModem);
  CheckDlgButton(IDC_WIRELESS, isModem && device->IsWirelessModem());
  EnableNext(device != nullptr);
}

void CDevicesPage::OnDeviceChosen(NMHDR*, LRESULT* result) {
  *result = 0;
  UpdateControls();
}

void CDevicesPage::OnDoubleClick(NMHDR*, LRESULT* result) {
  *result = 0;
  // Posted instead of called, so the list finishes its notification before the page is turned.
  if (GetChosen()) GetWizard().PostMessage(WM_COMMAND, ID_WIZNEXT);
}

void CDevicesPage::OnWireless() {
  CDevice* const device = GetChosen();
  if (!device) return;
  if (IsChecked(IDC_WIRELESS))
    device->SetWirelessModem();
  else
    device->ClearWirelessModem();
  // The list is filled again because an item's picture is set only when it is inserted. The name
  // keeps the device selected.
  FillList(device->Name());
}

// ---- Modems of the system ----------------------------------------------------------------------

void CDevicesPage::OnModemProperties() {
  if (platform::showModemProperties(m_hWnd)) LookForDevices();
}

void CDevicesPage::AskForModem() {
  // Set before the message box: when that closes, the wizard's window is activated again and calls
  // OnSetActive, which would ask a second time.
  m_bAskedForModem = true;
  CString text, title;
  text.LoadString(IDS_NO_MODEM);
  GetWizard().GetWindowText(title);
  MessageBox(text, title, MB_OK | MB_ICONINFORMATION);
  OnModemProperties();
  SetTimer(raiseTimer, raiseInterval, nullptr);
}

// The system's windows come up behind those of the installation.
void CDevicesPage::OnTimer(UINT_PTR timer) {
  if (timer != raiseTimer) return CLocationWizardPage::OnTimer(timer);
  for (const UINT id : {IDS_MODEMS_WINDOW, IDS_INSTALL_MODEM_WINDOW, IDS_LOCATION_WINDOW}) {
    CString title;
    title.LoadString(id);
    if (const HWND window = ::FindWindow(nullptr, title)) ::BringWindowToTop(window);
  }
}

BOOL CDevicesPage::OnWizardNext() {
  const CDevice* const chosen = GetChosen();
  if (!chosen) return FALSE;
  CDevice before;
  Location().GetDevice(before);
  // Of the same device the network settings stay.
  CDevice device = before.Name() == chosen->Name() ? before : CDevice();
  // Type, subtype and flags come from the list, also for the same device, since the user may have
  // changed the wireless mark there.
  device.SetName(chosen->Name());
  device.SetType(chosen->Type());
  device.SetSubType(chosen->SubType());
  device.m_dwFlags = chosen->m_dwFlags;
  const bool dialsOtherwise = before.IsWirelessModem() != device.IsWirelessModem();
  // A modem with an unchanged wireless mark passes without a question. Nothing has been written
  // yet, so a No leaves the location as it was.
  if ((dialsOtherwise || device.Type() != CDevice::typeDialUpDevice) &&
      !GetWizard().MayReplaceNumbers())
    return FALSE;
  Location().SetDevice(device);
  // Numbers for a wireless modem do not serve an ordinary one, nor the other way round.
  if (dialsOtherwise) Location().DeletePhoneNumbers();
  return TRUE;
}
