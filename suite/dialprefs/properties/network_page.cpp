#include "suite/dialprefs/properties/network_page.h"

#include "platform/kernel/characters.h"
#include "platform/shell/host_settings.h"
#include "platform/telephony/devices.h"
#include "platform/telephony/name_servers.h"
#include "suite/accessbook/dsl_service.h"
#include "suite/connclient/connclient.h"
#include "suite/dialprefs/focus.h"

BEGIN_MESSAGE_MAP(CNetworkPage, CLocationPage)
ON_BN_CLICKED(IDC_USE_PPPOE, &CNetworkPage::UpdateControls)
ON_BN_CLICKED(IDC_NETWORK_PROPERTIES, &CNetworkPage::OnNetworkProperties)
ON_BN_CLICKED(IDC_RESTORE_DEFAULTS, &CNetworkPage::OnRestoreDefaults)
END_MESSAGE_MAP()

namespace {

constexpr LONG noSuchLocation = 1;

// Without addresses when the card is off line or gone.
IP_ADAPTER_INFO adapterNamed(const CString& device) {
  DWORD size = 0;
  GetAdaptersInfo(nullptr, &size);
  std::vector<IP_ADAPTER_INFO> adapters(size / sizeof(IP_ADAPTER_INFO));
  if (adapters.empty() || GetAdaptersInfo(adapters.data(), &size) != 0) return {};
  const std::string_view name =
      platform::cutToSize(device.view(), sizeof adapters.front().Description - 1);
  const auto found = std::ranges::find_if(
      adapters, [&](const IP_ADAPTER_INFO& adapter) { return adapter.Description == name; });
  return found == adapters.end() ? IP_ADAPTER_INFO() : *found;
}

}  // namespace

// ---- Showing -----------------------------------------------------------------------------------

BOOL CNetworkPage::OnInitDialog() {
  CLocationPage::OnInitDialog();
  CArray<CDSLService, CDSLService&> services;
  GetAvailableServices(services);
  for (const CDSLService& service : services) GetServices().AddString(service.Name());
  FindPPPOEAdapter();
  const CString name = Location().m_entry.m_strName;
  Fill(name.IsEmpty() || CLocation().Load(name) == noSuchLocation);
  ShowNetwork();
  return TRUE;
}

void CNetworkPage::FindPPPOEAdapter() {
  COHEnumDevData devices;
  if (!devices.Load(CLSID_AccessDevices)) return;
  while (devices.Next()) {
    const CString name = devices.GetName();
    if (devices.GetType() != itemNetworkAdapter && devices.GetType() != itemDialUpDevice) continue;
    if (!CDevice::IsPPPOEByNature(devices.GetSubType(), name)) continue;
    m_pppoeAdapter.SetName(name);
    m_pppoeAdapter.SetType(devices.GetType());
    m_pppoeAdapter.SetSubType(devices.GetSubType());
    return;
  }
}

void CNetworkPage::Fill(bool defaults) {
  CDevice device;
  Location().GetDevice(device);
  CComboBox& services = GetServices();
  const bool usesPPPOE = defaults ? services.GetCount() > 0 : device.IsPPPOE() != 0;
  for (int index = services.GetCount() - 1; index >= 0; --index) {
    CString name;
    services.GetLBText(index, name);
    if (name.Find("Quorvanta") >= 0) services.SetCurSel(index);
  }
  if (!defaults && usesPPPOE) services.SetWindowText(device.m_strService);
  CheckDlgButton(IDC_USE_PPPOE, usesPPPOE);
  UpdateControls();
}

void CNetworkPage::ShowNetwork() {
  CDevice device;
  Location().GetDevice(device);
  const IP_ADAPTER_INFO adapter = adapterNamed(device.Name());
  const CString address = adapter.IpAddressList.IpAddress.String;
  const bool isConnected = !address.IsEmpty() && address != "0.0.0.0";
  CString servers;
  for (const std::string& server : platform::nameServers())
    servers += (servers.IsEmpty() ? "" : ", ") + CString(server.c_str());
  const std::pair<int, CString> values[] = {{IDC_IP_ADDRESS, address},
                                            {IDC_SUBNET_MASK, adapter.IpAddressList.IpMask.String},
                                            {IDC_GATEWAY, adapter.GatewayList.IpAddress.String},
                                            {IDC_NAME_SERVERS, servers}};
  for (const auto& [id, value] : values) SetDlgItemText(id, isConnected ? value : CString());
  if (isConnected) return;
  CString text;
  text.LoadString(IDS_ADAPTER_NOT_CONNECTED);
  SetDlgItemText(IDC_IP_ADDRESS, text);
}

void CNetworkPage::UpdateControls() {
  const bool usesPPPOE = IsChecked(IDC_USE_PPPOE);
  Enable({IDC_USE_PPPOE}, GetServices().GetCount() > 0 || usesPPPOE);
  Enable({IDC_SERVICE_LABEL, IDC_SERVICE}, usesPPPOE);
  leaveDisabledControl(*this);
}

void CNetworkPage::OnRestoreDefaults() { Fill(true); }

void CNetworkPage::OnNetworkProperties() {
  if (!platform::openNetworkSetup()) Refuse(IDS_NO_NETWORK_SETUP, IDC_NETWORK_PROPERTIES);
}

// ---- Storing -----------------------------------------------------------------------------------

BOOL CNetworkPage::OnApply() {
  CDevice device;
  Location().GetDevice(device);
  device.ClearPPPOE();
  device.m_strPPPOEName.Empty();
  if (IsChecked(IDC_USE_PPPOE)) {
    device.SetPPPOE();
    device.m_strService = GetText(IDC_SERVICE);
    device.m_strPPPOEName = m_pppoeAdapter.Name();
    device.m_pppoeType = m_pppoeAdapter.Type();
    device.m_pppoeSubType = m_pppoeAdapter.SubType();
  }
  Location().SetDevice(device);
  return TRUE;
}
