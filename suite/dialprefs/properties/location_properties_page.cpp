#include "suite/dialprefs/properties/location_properties_page.h"

#include "platform/telephony/tapi.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/dialprefs/messages.h"
#include "suite/dialprefs/numbers/phone_numbers_dialog.h"
#include "suite/dialprefs/properties/dialing_properties_page.h"
#include "suite/dialprefs/properties/network_page.h"
#include "suite/dialprefs/properties/wireless_pages.h"
#include "suite/dialprefs/small_images.h"
#include "suite/installdata/application_title.h"
#include "suite/skinframe/dialogs/text_room.h"

BEGIN_MESSAGE_MAP(CLocationPropertiesPage, CLocationPage)
ON_WM_DESTROY()
ON_CBN_SELCHANGE(IDC_DEVICES, &CLocationPropertiesPage::OnDeviceChosen)
ON_MESSAGE(WM_DEVICE_CHANGED, &CLocationPropertiesPage::OnDeviceChanged)
END_MESSAGE_MAP()

namespace {

CLocationPage* newPageFor(const CDevice& device) {
  if (device.Type() == CDevice::typeNetworkAdapter) return new CNetworkPage;
  if (device.Type() != CDevice::typeDialUpDevice) return nullptr;
  if (device.IsWirelessModem()) return new CWirelessModemPage;
  return new CDialingPropertiesPage;
}

}  // namespace

CLocationPropertiesPage::CLocationPropertiesPage() : CLocationPage(IDD_LOCATION_DEVICE) {}

BOOL CLocationPropertiesPage::OnInitDialog() {
  CLocationPage::OnInitDialog();
  m_inner.Init(this, IDC_FRAME, CETabCtrl::withoutBorder);
  GetList().SetImageList(&smallImages());
  if (LoadDevices()) return TRUE;
  CString text, title;
  text.LoadString(IDS_NO_DEVICES);
  MessageBox(text, GetApplicationTitle(title, nullptr), MB_OK | MB_ICONEXCLAMATION);
  platform::showModemProperties(m_hWnd);
  if (!LoadDevices()) GetLocationDialog()->EndDialog(IDCANCEL);
  return TRUE;
}

void CLocationPropertiesPage::OnDestroy() {
  m_inner.CleanUp();
  CLocationPage::OnDestroy();
}

BOOL CLocationPropertiesPage::OnSetActive(void* data) {
  ShowDevicePage();
  return CLocationPage::OnSetActive(data);
}

// ---- Devices -----------------------------------------------------------------------------------

// Those of other locations too, so that one that is unplugged can still be chosen.
bool CLocationPropertiesPage::LoadDevices() {
  m_devices.clear();
  GetList().ResetContent();
  CArray<CDevice, CDevice&> available;
  GetAvailableDevices(available);
  for (const CDevice& device : available)
    if (device.IsDisplayable()) AddDevice(device);
  CStringArray names;
  CLocation::GetLocations(names, TRUE);
  CDevice own;
  Location().GetDevice(own);
  AddDevice(own);
  for (const CString& name : names) {
    CDevice device;
    CLocation(name).GetDevice(device);
    AddDevice(device);
  }
  makeRoomForEntries(GetList());
  AddDevicePages();
  if (GetList().GetCurSel() < 0 && !m_devices.empty()) {
    GetList().SetCurSel(0);
    Location().SetDevice(m_devices.front());
  }
  return !available.IsEmpty();
}

// Once each. The location's own has its own settings.
void CLocationPropertiesPage::AddDevice(const CDevice& device) {
  if (device.Name().IsEmpty() ||
      std::ranges::find(m_devices, device.Name(), &CDevice::Name) != m_devices.end())
    return;
  CDevice own;
  Location().GetDevice(own);
  const bool isOwn = device.Name() == own.Name() && own.Type() != 0;
  m_devices.push_back(isOwn ? own : device);
  const CString name = device.Name();
  COMBOBOXEXITEM item{};
  item.mask = CBEIF_TEXT | CBEIF_IMAGE | CBEIF_SELECTEDIMAGE;
  item.iItem = GetList().GetCount();
  item.pszText = const_cast<char*>(name.GetString());
  item.iImage = item.iSelectedImage = imageOf(m_devices.back());
  const int index = GetList().InsertItem(&item);
  if (isOwn) GetList().SetCurSel(index);
}

void CLocationPropertiesPage::AddDevicePages() {
  m_inner.CleanUp();
  m_pages.clear();
  for (const CDevice& device : m_devices) {
    CLocationPage* const page = newPageFor(device);
    if (page) page->SetLocation(m_pLocation, m_nMode);
    m_pages.push_back(page ? m_inner.AddPage(page, "") : -1);
  }
}

CLocationPage* CLocationPropertiesPage::GetDevicePage() {
  const int selected = GetList().GetCurSel();
  return selected < 0 ? nullptr
                      : static_cast<CLocationPage*>(
                            m_inner.GetPage(m_pages[static_cast<std::size_t>(selected)]));
}

void CLocationPropertiesPage::ShowDevicePage() {
  const int selected = GetList().GetCurSel();
  const int page = selected < 0 ? -1 : m_pages[static_cast<std::size_t>(selected)];
  CETabPage* const before = m_inner.GetPage(m_inner.GetSelTab());
  if (page >= 0)
    m_inner.ActivatePage(page);
  else if (before && before->GetSafeHwnd())
    before->ShowWindow(SW_HIDE);
}

// The device first: its page looks for it.
void CLocationPropertiesPage::OnDeviceChosen() {
  const int selected = GetList().GetCurSel();
  if (selected < 0) return;
  const CDevice& device = m_devices[static_cast<std::size_t>(selected)];
  CDevice before;
  Location().GetDevice(before);
  if (device.IsWirelessModem() != before.IsWirelessModem()) Location().DeletePhoneNumbers();
  Location().SetDevice(device);
  ShowDevicePage();
}

LRESULT CLocationPropertiesPage::OnDeviceChanged(WPARAM, LPARAM) {
  LoadDevices();
  ShowDevicePage();
  GetList().SetFocus();
  return 0;
}

BOOL CLocationPropertiesPage::OnWizardCancel() {
  for (int index = 0; index < m_inner.GetSize(); ++index) {
    CETabPage* const page = m_inner.GetPage(index);
    if (page->GetSafeHwnd() && !page->OnWizardCancel()) return FALSE;
  }
  return TRUE;
}

// ---- Saving ------------------------------------------------------------------------------------

bool CLocationPropertiesPage::GetMissingNumbers() {
  CPhoneNumbersDlg dialog(Location(), false, GetLocationDialog());
  if (dialog.DoModal() != IDOK) return false;
  CLocation::Numbers numbers;
  dialog.GetLocation().GetPhoneNumbers(numbers);
  Location().SetPhoneNumbers(numbers);
  return true;
}

BOOL CLocationPropertiesPage::OnPageOK() {
  CLocationPage* const page = GetDevicePage();
  if (page && page->GetSafeHwnd() && !page->OnWizardNext()) return FALSE;
  CDevice device;
  Location().GetDevice(device);
  CLocation::Numbers numbers;
  Location().GetPhoneNumbers(numbers);
  if (numbers.IsEmpty() && device.RequiresPOPPhoneNumbers() && !GetMissingNumbers()) return FALSE;
  if (device.Type() == CDevice::typeNetworkAdapter) {
    Location().m_entry.m_strAreaCode.Empty();
    Location().m_entry.m_arTollPrefixes.RemoveAll();
    Location().m_entry.m_arNoPrefixAreaCodes.RemoveAll();
  }
  return SaveLocation();
}
