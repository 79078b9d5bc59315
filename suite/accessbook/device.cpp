/*
 * Keeps one device, matches it against the devices that the connection manager lists, and stores
 * it as values of a registry key. Setting the name, type or subtype works out the flags anew, and
 * the flags in turn decide whether a second device belongs to it. Load also accepts the older form
 * of one text for each device: ParseOld takes it apart, Save writes it in the present form, and
 * only then is the old text deleted, so loading can write. The functions at the end keep a
 * separate list of device names under a key of their own.
 */
#include "suite/accessbook/device.h"

#include "platform/kernel/errors.h"
#include "suite/accessbook/numbered_name.h"
#include "suite/accessbook/rows.h"
#include "suite/basekit/registry/registry.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/basekit/windows_system.h"
#include "suite/connclient/connclient.h"

using accessbook::numbered;
using accessbook::numberOf;

namespace {

constexpr char knownDevicesKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\KnownDevices";
constexpr BYTE pppoeOnNT = 11;
constexpr BYTE pppoeOn9x = 6;
// These bits of the stored type hold the flags; its two low bytes hold type and subtype.
constexpr DWORD flagBits = 0xF0000000;
// Save numbers as many servers as there are; Load takes back the first three.
constexpr int readDnsServers = 3;
constexpr LONG registryFails = 1;  // also for a value that has to be there

bool sameText(const CString& first, const CString& second) {
  return first.CompareNoCase(second) == 0;
}

// Load and Save both walk this table and the next, so a value has the same name in both
// directions.
struct StoredNumber {
  const char* name;
  DWORD CDevice::*member;
};
constexpr StoredNumber storedNumbers[] = {{"IPAddress", &CDevice::m_dwIPAddress},
                                          {"SubnetMask", &CDevice::m_dwSubnetMask},
                                          {"Gateway", &CDevice::m_dwGateway}};
struct StoredText {
  const char* name;
  CString CDevice::*member;
};
constexpr StoredText storedTexts[] = {{"Service", &CDevice::m_strService},
                                      {"Host", &CDevice::m_strHost},
                                      {"Domain", &CDevice::m_strDomain}};

}  // namespace

// The order of the DNS servers counts: the same two servers swapped make the devices unequal.
bool CDevice::operator==(const CDevice& other) const {
  return sameText(m_strName, other.m_strName) && m_type == other.m_type &&
         m_subType == other.m_subType && m_dwIPAddress == other.m_dwIPAddress &&
         m_dwSubnetMask == other.m_dwSubnetMask && m_dwGateway == other.m_dwGateway &&
         m_dwFlags == other.m_dwFlags && sameText(m_strHost, other.m_strHost) &&
         sameText(m_strDomain, other.m_strDomain) && sameText(m_strService, other.m_strService) &&
         sameText(m_strPPPOEName, other.m_strPPPOEName) &&
         std::ranges::equal(m_dnsServers, other.m_dnsServers);
}

void CDevice::Clear() { *this = CDevice(); }

void CDevice::SetName(const char* name) {
  m_strName = name;
  _CalcDevFlags();
}

void CDevice::SetType(BYTE type) {
  m_type = type;
  _CalcDevFlags();
}

void CDevice::SetSubType(BYTE subType) {
  m_subType = subType;
  _CalcDevFlags();
}

// The subtype number for PPPoE depends on the system, and the name must contain the text in just
// this letter case.
int CDevice::IsPPPOEByNature(BYTE subType, const char* name) {
  return subType == (WindowsNT() ? pppoeOnNT : pppoeOn9x) && CString(name).Find("iVasion") >= 0;
}

int CDevice::IsWirelessModemByNature(BYTE, const char* name) {
  return CString(name).MakeUpper().Find("RICOCHET") >= 0;
}

// This overwrites what SetPPPOE or SetWirelessModem set, so call those after the setters for name,
// type and subtype. A device that would match both tests counts as PPPoE.
void CDevice::_CalcDevFlags() {
  m_dwFlags = IsPPPOEByNature(m_subType, m_strName)           ? flagPPPOE
              : IsWirelessModemByNature(m_subType, m_strName) ? flagWirelessModem
                                                              : DWORD(0);
}

int CDevice::IsDisplayable() const {
  constexpr BYTE displayable[] = {1, 2, 3, 4, 8, 18};
  return std::ranges::count(displayable, m_subType) != 0;
}

// The type alone doesn't decide: a wireless modem or PPPoE device can have the dial-up type and
// still needs no access numbers.
int CDevice::RequiresPOPPhoneNumbers() const {
  return m_type == typeDialUpDevice && !IsWirelessModem() && !IsPPPOE();
}

int CDevice::RequiresConnectoid() const { return m_type == typeDialUpDevice || IsPPPOE(); }

int CDevice::Find(const char* name) {
  COHEnumDevData devices;
  if (!devices.Load(CLSID_AccessDevices)) return FALSE;
  while (devices.Next()) {
    if (!sameText(devices.GetName(), name)) continue;
    // Clearing waits for a match, so a failed search changes nothing. A match also drops the old
    // addresses, DNS servers and second device, and takes the name as the list spells it.
    Clear();
    SetName(devices.GetName());
    SetType(devices.GetType());
    SetSubType(devices.GetSubType());
    return TRUE;
  }
  return FALSE;
}

LONG CDevice::Save(const char* key) const {
  if (m_strName.IsEmpty()) return ERROR_INVALID_DATA;
  CRegistryTransaction saving;
  CRegistry registry;
  // Type 2, subtype 11 and flagPPPOE make 0x10000B02; Load takes the three apart again.
  const DWORD type = m_type | static_cast<DWORD>(m_subType << 8) | (m_dwFlags & flagBits);
  if (!basekit::createKey(registry, HKEY_LOCAL_MACHINE, key) ||
      !registry.SetValue("DeviceName1", m_strName) || !registry.SetValue("Type1", type)) {
    return registryFails;
  }
  for (const auto& [name, member] : storedNumbers)
    if (this->*member) registry.SetValue(name, this->*member);
  for (const auto& [name, member] : storedTexts) {
    // An empty text removes the value, so that a former one under the same key doesn't come back
    // with the next Load.
    if ((this->*member).IsEmpty()) {
      registry.DeleteValue(name);
    } else {
      registry.SetValue(name, this->*member);
    }
  }
  // Zero entries are skipped without using up a number: 0, A, B are stored as numbers 1 and 2.
  int number = 0;
  for (const DWORD server : m_dnsServers)
    if (server) registry.SetValue(numbered("DNS", ++number), server);

  // A device that is no longer PPPoE must not leave its second device behind.
  if (!IsPPPOE()) {
    registry.DeleteValue("DeviceName0");
    registry.DeleteValue("Type0");
  } else {
    if (!registry.SetValue("DeviceName0", m_strPPPOEName)) return registryFails;
    registry.SetValue("Type0", static_cast<DWORD>(m_pppoeType | m_pppoeSubType << 8));
  }
  return saving.commit() == ERROR_SUCCESS ? 0 : registryFails;
}

// Servers are added to those already in the list, so the caller clears the device first, as
// CLocation::Load does.
LONG CDevice::Load(const char* key) {
  CRegistryTransaction loading;
  CRegistry registry;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, key, CRegistry::permissionRead))
    return registryFails;
  CString text;
  // This value exists only in the older form and decides which way the key is read.
  if (registry.GetValue("Device0", text)) {
    const LONG result = LoadAndUpgrade73(key, text);
    return result ? result : loading.commit();
  }
  DWORD type = 0;
  if (!registry.GetValue("DeviceName1", m_strName) || !registry.GetValue("Type1", type))
    return registryFails;
  // The members are set directly, not through the setters, because those would replace the stored
  // flags with calculated ones.
  m_type = LOBYTE(type);
  m_subType = HIBYTE(type);
  m_dwFlags = type & flagBits;
  for (const auto& [name, member] : storedNumbers) registry.GetValue(name, this->*member);
  for (const auto& [name, member] : storedTexts)
    if (registry.GetValue(name, text)) this->*member = text;
  for (int i = 1; i <= readDnsServers; ++i) {
    DWORD server = 0;
    if (registry.GetValue(numbered("DNS", i), server) && server) m_dnsServers.Add(server);
  }
  // The second device's name is required for PPPoE, but its type may be missing and is then 0.
  if (!IsPPPOE()) return 0;
  if (!registry.GetValue("DeviceName0", m_strPPPOEName) || m_strPPPOEName.IsEmpty())
    return registryFails;
  type = 0;
  registry.GetValue("Type0", type);
  m_pppoeType = LOBYTE(type);
  m_pppoeSubType = HIBYTE(type);
  return 0;
}

LONG CDevice::LoadAndUpgrade73(const char* key, const CString& old) {
  ParseOld(old);
  CRegistry registry;
  // The older form kept the second device as a text of its own, with the same fields; only its
  // name, type and subtype are taken over.
  if (IsPPPOE()) {
    if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, key, CRegistry::permissionRead))
      return registryFails;
    CString text;
    registry.GetValue("VDevice", text);
    CDevice second;
    second.ParseOld(text);
    m_strPPPOEName = second.m_strName;
    m_pppoeType = second.m_type;
    m_pppoeSubType = second.m_subType;
  }
  // The old values go only after Save has succeeded, so a failure doesn't lose them. They have to
  // go, since Load would otherwise upgrade the key again each time.
  if (Save(key) != 0 || !basekit::openKey(registry, HKEY_LOCAL_MACHINE, key)) return registryFails;
  registry.DeleteValue("Device0");
  registry.DeleteValue("VDevice");
  return 0;
}

void CDevice::ParseOld(const char* text) {
  Clear();
  // The order of these names is the order of the fields. Servers start at field 8, so with 11
  // fields there are at most three.
  enum { name, type, subType, address, isPPPOE, service, host, domain, firstDns, fieldCount = 11 };
  accessbook::RowReader row(text ? text : "", '|');
  std::string_view field;
  // A text that ends early leaves the remaining members cleared.
  for (int i = 0; i < fieldCount && row.next(field); ++i) {
    const auto number = static_cast<DWORD>(numberOf(field));
    if (i == name) m_strName = CString(field);
    if (i == type) m_type = LOBYTE(number);
    if (i == subType) m_subType = LOBYTE(number);
    if (i == address) m_dwIPAddress = number;
    // The flag comes from the text and isn't worked out from name and subtype, so the setters are
    // avoided here too.
    if (i == isPPPOE && number) m_dwFlags = flagPPPOE;
    if (i == service) m_strService = CString(field);
    if (i == host) m_strHost = CString(field);
    if (i == domain) m_strDomain = CString(field);
    if (i >= firstDns && number) m_dnsServers.Add(number);
  }
}

LONG GetKnownDeviceNames(CStringArray& names) {
  names.RemoveAll();
  CRegistry registry;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, knownDevicesKey, CRegistry::permissionRead)) {
    return registryFails;
  }
  // The size of the list is the next number to ask for, so reading ends at the first gap.
  CString name;
  while (registry.GetValue(numbered("Device", names.GetSize()), name)) names.Add(name);
  return 0;
}

LONG SetKnownDeviceNames(const CStringArray& names) {
  CRegistryTransaction saving;
  CRegistry registry;
  if (!registry.Connect(HKEY_LOCAL_MACHINE)) return registryFails;
  // Deleting first keeps a shorter list from being followed by old names: after three names are
  // replaced by one, the second and third would still be read. An empty list leaves no key at all,
  // and GetKnownDeviceNames then answers 1.
  registry.DeleteKey(knownDevicesKey);
  if (!names.IsEmpty() && !registry.CreateKey(knownDevicesKey)) return registryFails;
  for (int i = 0; i < names.GetSize(); ++i)
    if (!registry.SetValue(numbered("Device", i), names[i])) return registryFails;
  return saving.commit() == ERROR_SUCCESS ? 0 : registryFails;
}
