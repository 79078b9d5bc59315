#include "suite/dialprefs/properties/network_page.h"

#include "suite/accessbook/dsl_service.h"
#include "suite/basekit/basekit.h"
#include "suite/connclient/connclient.h"
#include "suite/dialprefs/focus.h"
#include "suite/dialprefs/wizard/location_wizard.h"

using namespace dialprefs;

BEGIN_MESSAGE_MAP(CNetworkPage, CLocationPage)
ON_BN_CLICKED(IDC_USE_PPPOE, &CNetworkPage::OnUsePPPOE)
ON_BN_CLICKED(IDC_SERVER_ASSIGNED, &CNetworkPage::UpdateControls)
ON_BN_CLICKED(IDC_FIXED_ADDRESS, &CNetworkPage::UpdateControls)
ON_BN_CLICKED(IDC_DISABLE_DNS, &CNetworkPage::UpdateControls)
ON_BN_CLICKED(IDC_ENABLE_DNS, &CNetworkPage::UpdateControls)
ON_CBN_SELCHANGE(IDC_NAME_SERVERS, &CNetworkPage::UpdateControls)
ON_BN_CLICKED(IDC_ADD_NAME_SERVER, &CNetworkPage::OnAddNameServer)
ON_BN_CLICKED(IDC_REMOVE_NAME_SERVER, &CNetworkPage::OnRemoveNameServer)
ON_BN_CLICKED(IDC_RESTORE_DEFAULTS, &CNetworkPage::OnRestoreDefaults)
END_MESSAGE_MAP()

namespace {

constexpr int mostNameServers = 3;
constexpr LONG noSuchLocation = 1;

}  // namespace

// ---- Showing -----------------------------------------------------------------------------------

BOOL CNetworkPage::OnInitDialog() {
  CLocationPage::OnInitDialog();
  CArray<CDSLService, CDSLService&> services;
  GetAvailableServices(services);
  for (const CDSLService& service : services) GetCombo(IDC_SERVICE).AddString(service.Name());
  for (int field = 0; field < 4; ++field)
    GetAddressControl(IDC_SUBNET_MASK).SetFieldRange(field, 0, 255);
  FindAdapter();
  const CString name = Location().m_entry.m_strName;
  Fill(name.IsEmpty() || CLocation().Load(name) == noSuchLocation);
  return TRUE;
}

void CNetworkPage::FindAdapter() {
  CDevice device;
  Location().GetDevice(device);
  COHEnumDevData devices;
  if (!devices.Load(CLSID_AccessDevices)) return;
  while (devices.Next()) {
    const CString name = devices.GetName();
    if (devices.GetType() != itemNetworkAdapter && devices.GetType() != itemDialUpDevice) continue;
    if (m_pppoeAdapter.Name().IsEmpty() && CDevice::IsPPPOEByNature(devices.GetSubType(), name)) {
      m_pppoeAdapter.SetName(name);
      m_pppoeAdapter.SetType(devices.GetType());
      m_pppoeAdapter.SetSubType(devices.GetSubType());
    }
    if (name == device.Name())
      m_settings = NetworkSettings(devices.GetNetKey(), devices.GetNetTransKey());
  }
}

void CNetworkPage::Fill(bool defaults) {
  CDevice device;
  Location().GetDevice(device);
  CComboBox& services = GetCombo(IDC_SERVICE);
  const bool hasServices = services.GetCount() > 0;
  bool usesPPPOE = defaults ? hasServices : device.IsPPPOE() != 0;
  for (int index = services.GetCount() - 1; index >= 0; --index) {
    CString name;
    services.GetLBText(index, name);
    if (name.Find("Quorvanta") >= 0) services.SetCurSel(index);
  }
  if (!defaults && usesPPPOE) services.SetWindowText(device.m_strService);

  CDevice current = device;
  m_settings.Read(current);
  if (!usesPPPOE || defaults || device.m_strHost.IsEmpty()) device = current;
  const bool prefersFixed = defaults && (m_nBias & CLocationWizard::fixedAddresses) != 0;
  const bool isFixed = !usesPPPOE && (device.m_dwIPAddress || prefersFixed);
  const bool hasNames = !usesPPPOE && (!device.m_strHost.IsEmpty() || prefersFixed);
  CheckDlgButton(IDC_USE_PPPOE, usesPPPOE);
  CheckRadioButton(IDC_SERVER_ASSIGNED, IDC_FIXED_ADDRESS,
                   isFixed ? IDC_FIXED_ADDRESS : IDC_SERVER_ASSIGNED);
  CheckRadioButton(IDC_DISABLE_DNS, IDC_ENABLE_DNS, hasNames ? IDC_ENABLE_DNS : IDC_DISABLE_DNS);
  Location().SetDevice(device);
  ShowDevice(device);
  UpdateControls();
}

void CNetworkPage::ShowDevice(const CDevice& device) {
  const auto show = [this](int id, DWORD address) {
    GetAddressControl(id).ClearAddress();
    if (address) GetAddressControl(id).SetAddress(address);
  };
  show(IDC_IP_ADDRESS, device.m_dwIPAddress);
  show(IDC_SUBNET_MASK, device.m_dwSubnetMask);
  show(IDC_GATEWAY, device.m_dwGateway);
  show(IDC_NAME_SERVER, 0);
  SetDlgItemText(IDC_HOST, device.m_strHost);
  SetDlgItemText(IDC_DOMAIN, device.m_strDomain);
  CComboBox& servers = GetCombo(IDC_NAME_SERVERS);
  servers.ResetContent();
  for (const DWORD server : device.m_dnsServers) servers.AddString(addressText(server));
  servers.SetCurSel(servers.GetCount() ? 0 : -1);
}

void CNetworkPage::UpdateControls() {
  const bool usesPPPOE = IsChecked(IDC_USE_PPPOE);
  const bool isFixed = !usesPPPOE && IsChecked(IDC_FIXED_ADDRESS);
  const bool hasNames = !usesPPPOE && IsChecked(IDC_ENABLE_DNS);
  const CComboBox& servers = GetCombo(IDC_NAME_SERVERS);
  Enable({IDC_USE_PPPOE}, GetCombo(IDC_SERVICE).GetCount() > 0 || usesPPPOE);
  Enable({IDC_SERVICE_LABEL, IDC_SERVICE}, usesPPPOE);
  Enable({IDC_SERVER_ASSIGNED, IDC_FIXED_ADDRESS, IDC_DISABLE_DNS, IDC_ENABLE_DNS}, !usesPPPOE);
  Enable({IDC_IP_ADDRESS_LABEL, IDC_IP_ADDRESS, IDC_SUBNET_MASK_LABEL, IDC_SUBNET_MASK,
          IDC_GATEWAY_LABEL, IDC_GATEWAY},
         isFixed);
  Enable({IDC_HOST_LABEL, IDC_HOST, IDC_DOMAIN_LABEL, IDC_DOMAIN, IDC_NAME_SERVER_LABEL,
          IDC_NAME_SERVER, IDC_NAME_SERVERS},
         hasNames);
  Enable({IDC_ADD_NAME_SERVER}, hasNames && servers.GetCount() < mostNameServers);
  Enable({IDC_REMOVE_NAME_SERVER}, hasNames && servers.GetCurSel() >= 0);
  leaveDisabledControl(*this);
}

void CNetworkPage::OnUsePPPOE() {
  if (IsChecked(IDC_USE_PPPOE)) {
    CheckRadioButton(IDC_SERVER_ASSIGNED, IDC_FIXED_ADDRESS, IDC_SERVER_ASSIGNED);
    CheckRadioButton(IDC_DISABLE_DNS, IDC_ENABLE_DNS, IDC_DISABLE_DNS);
  }
  UpdateControls();
}

void CNetworkPage::OnRestoreDefaults() { Fill(true); }

// ---- Name servers ------------------------------------------------------------------------------

void CNetworkPage::OnAddNameServer() {
  const DWORD address = GetAddress(IDC_NAME_SERVER);
  if (!IsAddressValid(address, IDC_NAME_SERVER)) return;
  CComboBox& servers = GetCombo(IDC_NAME_SERVERS);
  const CString text = addressText(address);
  if (servers.FindStringExact(-1, text) >= 0) {
    MessageBeep(MB_ICONINFORMATION);
    return;
  }
  servers.SetCurSel(servers.AddString(text));
  GetAddressControl(IDC_NAME_SERVER).ClearAddress();
  UpdateControls();
}

void CNetworkPage::OnRemoveNameServer() {
  CComboBox& servers = GetCombo(IDC_NAME_SERVERS);
  const int selected = servers.GetCurSel();
  if (selected < 0) return;
  servers.DeleteString(static_cast<UINT>(selected));
  servers.SetCurSel(std::min(selected, servers.GetCount() - 1));
  UpdateControls();
}

// ---- Checks ------------------------------------------------------------------------------------

DWORD CNetworkPage::GetAddress(int id) {
  DWORD address = 0;
  GetAddressControl(id).GetAddress(address);
  return address;
}

BOOL CNetworkPage::RefuseAddress(UINT textId, int id) {
  Refuse(textId, id);
  GetAddressControl(id).SetFieldFocus(0);
  return FALSE;
}

BOOL CNetworkPage::IsAddressValid(DWORD address, int id) {
  return (address >> 24 && address & 0xFF) || RefuseAddress(IDS_INVALID_IP_ADDRESS, id);
}

BOOL CNetworkPage::IsSubnetMaskValid(DWORD mask) {
  if (!mask) return RefuseAddress(IDS_NO_SUBNET_MASK, IDC_SUBNET_MASK);
  const DWORD rest = ~mask;  // ones from the lowest bit on
  return (rest & (rest + 1)) == 0 || RefuseAddress(IDS_INVALID_SUBNET_MASK, IDC_SUBNET_MASK);
}

// ---- Storing -----------------------------------------------------------------------------------

// Without a fixed address, mask and gateway stay as they are.
BOOL CNetworkPage::TakeAddresses(CDevice& device) {
  device.m_dwIPAddress = 0;
  if (!IsChecked(IDC_FIXED_ADDRESS)) return TRUE;
  const DWORD address = GetAddress(IDC_IP_ADDRESS), mask = GetAddress(IDC_SUBNET_MASK),
              gateway = GetAddress(IDC_GATEWAY);
  if (!IsAddressValid(address, IDC_IP_ADDRESS) || !IsSubnetMaskValid(mask)) return FALSE;
  if (gateway && !(gateway >> 24)) return RefuseAddress(IDS_INVALID_GATEWAY, IDC_GATEWAY);
  device.m_dwIPAddress = address;
  device.m_dwSubnetMask = mask;
  device.m_dwGateway = gateway;
  return TRUE;
}

BOOL CNetworkPage::TakeNames(CDevice& device) {
  device.m_strHost.Empty();
  device.m_strDomain.Empty();
  device.m_dnsServers.RemoveAll();
  if (!IsChecked(IDC_ENABLE_DNS)) return TRUE;
  if (GetText(IDC_HOST).IsEmpty()) return Refuse(IDS_NO_HOST, IDC_HOST);
  device.m_strHost = GetText(IDC_HOST);
  device.m_strDomain = GetText(IDC_DOMAIN);
  CComboBox& servers = GetCombo(IDC_NAME_SERVERS);
  for (int index = 0; index < servers.GetCount(); ++index) {
    CString text;
    servers.GetLBText(index, text);
    device.m_dnsServers.Add(addressOf(text));
  }
  return TRUE;
}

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
  if (!TakeAddresses(device) || !TakeNames(device)) return FALSE;
  Location().SetDevice(device);
  m_settings.Write(device);  // the host's network needs no restart for them
  return TRUE;
}
