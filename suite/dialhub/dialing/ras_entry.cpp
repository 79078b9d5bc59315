#include "suite/dialhub/dialing/ras_entry.h"

#include "suite/accessbook/accessbook.h"
#include "suite/basekit/basekit.h"
#include "suite/dialhub/devices/collections.h"
#include "suite/dialhub/devices/device_types.h"
#include "suite/dialhub/dialing/fixed_text.h"
#include "suite/dialhub/dialing/name_servers.h"
#include "suite/dialhub/dialing/ras_library.h"
#include "suite/dialhub/errors.h"
#include "suite/dialhub/resource.h"
#include "suite/dialhub/windows/trace.h"
#include "suite/profilestore/profilestore.h"
#include "suite/provider/provider.h"

namespace {

constexpr DWORD modemOptions = RASEO_UseCountryAndAreaCodes | RASEO_SpecificNameServers |
                               RASEO_IpHeaderCompression | RASEO_RemoteDefaultGateway |
                               RASEO_SwCompression;
static_assert(modemOptions == 541);
constexpr LONG locationWithoutNumbers = 3;

RASENTRY emptyEntry() {
  RASENTRY entry{};
  entry.dwSize = sizeof entry;
  entry.dwfNetProtocols = RASNP_Ip;
  entry.dwFramingProtocol = RASFP_Ppp;
  return entry;
}

RASDIALPARAMS emptyParameters(const CString& entry) {
  RASDIALPARAMS parameters{};
  parameters.dwSize = sizeof parameters;
  put(parameters.szEntryName, entry);
  return parameters;
}

// "192.0.2.1,192.0.2.2", also with semicolons or blanks between them.
std::vector<RASIPADDR> parseAddresses(const CString& text) {
  std::vector<RASIPADDR> addresses;
  for (int start = 0; start < text.GetLength();) {
    const CString element = text.Mid(start).SpanExcluding(",; ");
    start += element.GetLength() + 1;
    unsigned a = 0, b = 0, c = 0, d = 0;
    if (std::sscanf(element, "%3u.%3u.%3u.%3u", &a, &b, &c, &d) != 4) continue;
    if (std::max({a, b, c, d}) > 255) continue;
    addresses.push_back({LOBYTE(a), LOBYTE(b), LOBYTE(c), LOBYTE(d)});
  }
  return addresses;
}

CString localNumber(const CPhoneNumber& number) {
  return number.m_strExchange.IsEmpty() ? number.m_strNumber : number.GetExPhoneNumber();
}

void setNumber(RASENTRY& entry, const CLocation& location, const CLocation::Numbers& numbers) {
  if (numbers.IsEmpty()) {
    entry.dwCountryID = location.m_entry.m_dwCountryID;
    entry.dwCountryCode = location.m_entry.m_dwCountryCode;
    put(entry.szAreaCode, location.m_entry.m_strAreaCode);
    put(entry.szLocalPhoneNumber, "000-0000");
    return;
  }
  const CPhoneNumber& number = numbers[0];
  entry.dwCountryID = number.m_dwCountryID;
  entry.dwCountryCode = number.m_dwCountryCode;
  put(entry.szAreaCode, number.m_strAreaCode);
  put(entry.szLocalPhoneNumber, localNumber(number));
  put(entry.szScript, number.GetLoginScript());
  // A number without a country is dialed as it stands.
  if (number.m_dwCountryCode == 0) entry.dwfOptions &= ~DWORD(RASEO_UseCountryAndAreaCodes);
}

// Device and number of an entry for this location.
RASENTRY entryFor(const CLocation& location, const CLocation::Numbers& numbers) {
  CDevice device;
  location.GetDevice(device);
  RASENTRY entry = emptyEntry();
  put(entry.szDeviceName, device.Name());
  put(entry.szDeviceType, deviceTypeName(device.SubType()));
  if (device.RequiresPOPPhoneNumbers()) {
    entry.dwfOptions = modemOptions;
    setNumber(entry, location, numbers);
    return entry;
  }
  entry.dwfOptions = RASEO_RemoteDefaultGateway;
  if (device.IsPPPOE()) {
    put(entry.szLocalPhoneNumber, "1.1.1.1");
    put(entry.szDeviceName, device.m_strPPPOEName);
    put(entry.szDeviceType, deviceTypeName(device.m_pppoeSubType));
  } else if (device.IsWirelessModem()) {
    if (!numbers.IsEmpty()) put(entry.szLocalPhoneNumber, localNumber(numbers[0]));
    put(entry.szDeviceType, RASDT_Modem);
  }
  return entry;
}

// The system's own modem lights would stand beside the suite's.
void hideModemLights(const CString& name) {
  constexpr std::size_t smallest = 64;
  constexpr DWORD knownVersion = 0x00010003;
  constexpr DWORD modemProvider = 6;
  constexpr DWORD lights = 0x8;
  RASENTRY entry = emptyEntry();
  DWORD size = sizeof entry;
  DWORD infoSize = 0;
  RAS(RasGetEntryProperties, nullptr, LPCSTR(name), &entry, &size, nullptr, &infoSize);
  if (infoSize < smallest) return;
  std::vector<BYTE> info(infoSize);
  const auto field = [&info](std::size_t offset) {
    DWORD value;
    std::memcpy(&value, info.data() + offset, sizeof value);
    return value;
  };
  if (RAS(RasGetEntryProperties, nullptr, LPCSTR(name), &entry, &size, info.data(), &infoSize) ||
      field(4) != knownVersion || field(48) != modemProvider) {
    return;
  }
  const DWORD options = field(8) & ~lights;
  std::memcpy(info.data() + 8, &options, sizeof options);
  RAS(RasSetEntryProperties, nullptr, LPCSTR(name), &entry, size, info.data(), infoSize);
}

// What an entry is made of, complete before anything is written.
struct Plan {
  CProfile profile;
  RASENTRY entry{};
  CString user;
};

Plan planFor(const CString& profileName, const CString& locationName) {
  Plan plan;
  CLocation location;
  if (const LONG error = location.Load(locationName); error && error != locationWithoutNumbers) {
    throw CCMException(error, IDS_LOCATION_FAILED);
  }
  if (const LONG error = plan.profile.Load(profileName)) {
    throw CCMException(error, IDS_PROFILE_FAILED);
  }
  CLocation::Numbers numbers;
  location.GetNumbersToDial(numbers);
  plan.entry = entryFor(location, numbers);

  const auto addresses = parseAddresses(plan.profile.GetSTR(CProfile::IPAddress));
  if (!addresses.empty()) plan.entry.ipaddr = addresses[0];
  auto servers = parseAddresses(plan.profile.GetSTR(CProfile::DNS));
  if (servers.size() < 2) servers = parseAddresses(provider::nameServers);
  plan.entry.ipaddrDns = servers.at(0);
  plan.entry.ipaddrDnsAlt = servers.at(1);

  plan.user =
      accessName(plan.profile.GetSTR(CProfile::AccessID), plan.profile.GetSTR(CProfile::NamePrefix),
                 plan.profile.GetSTR(CProfile::AccessDomain));
  return plan;
}

CString nameFor(const CString& name, const CString& profile) {
  return name.IsEmpty() ? entryPrefix + profile : name;
}

// Whether the phone book has it; it tells names apart without regard to letter case.
bool isTaken(const CString& name) {
  CDeviceList entries;
  collectPhoneBook(entries);
  while (entries.Next())
    if (name.CompareNoCase(entries.GetEntryName()) == 0) return true;
  return false;
}

}  // namespace

CString accessName(CString user, const CString& prefix, const CString& domain) {
  if (user.Find('@') < 0 && !domain.IsEmpty()) user += "@" + domain;
  return prefix.IsEmpty() || user.Left(prefix.GetLength()) == prefix ? user : prefix + user;
}

CPhoneNumber tollFreeNumber(const CString& digits) {
  CPhoneNumber number;
  number.Set(digits.Left(3), digits.Mid(3, 3), digits.Mid(6), "", "", 1, 1, 0, FALSE, TRUE);
  return number;
}

HRESULT CRasEntry::Check(DWORD error) {
  m_dwError = error;
  return error == 0 ? S_OK : E_FAIL;
}

HRESULT CRasEntry::FindByName(const CString& name) {
  m_dwError = 0;
  m_strName.Empty();
  if (name.IsEmpty()) return E_UNEXPECTED;
  CDeviceList entries;
  const HRESULT result = collectPhoneBook(entries);
  if (FAILED(result)) return result;
  while (entries.Next()) {
    if (name != entries.GetEntryName()) continue;
    m_strName = name;
    return S_OK;
  }
  return noSuchEntry;
}

HRESULT CRasEntry::Create(const CString& name, const CString& profile, const CString& location) {
  m_strName.Empty();
  const CString wanted = nameFor(name, profile);
  if (isTaken(wanted)) return entryExists;
  m_strName = wanted;
  const HRESULT result = CreateCpp(profile, location);
  if (result != S_OK) m_strName.Empty();
  return result;
}

HRESULT CRasEntry::Update(const CString& name, const CString& profile, const CString& location) {
  const CString wanted = nameFor(name, profile);
  try {
    planFor(profile, location);  // a wrong name must not cost the old entry
  } catch (const CCMException& error) {
    report(error, false, "CreateCpp");
    m_strName.Empty();
    return error.result;
  }
  HRESULT result = FindByName(wanted);
  CRegistryTransaction updating;
  if (result == S_OK) result = Delete();
  if (result == S_OK) {
    m_strName = wanted;
    result = CreateCpp(profile, location);
  }
  if (result == S_OK && updating.commit() != ERROR_SUCCESS) result = E_FAIL;
  if (result != S_OK) m_strName.Empty();
  return result;
}

HRESULT CRasEntry::Delete() {
  m_dwError = 0;
  if (m_strName.IsEmpty()) return E_UNEXPECTED;
  restoreNameServers();
  const CString name = std::exchange(m_strName, CString());
  return Check(RAS(RasDeleteEntry, nullptr, LPCSTR(name)));
}

HRESULT CRasEntry::Rename(const CString& oldName, const CString& newName) {
  if (newName.IsEmpty()) return E_INVALIDARG;
  HRESULT result = FindByName(oldName);
  if (result != S_OK) return result;
  if (newName.CompareNoCase(oldName) == 0) return E_INVALIDARG;
  if (isTaken(newName)) return entryExists;
  RASENTRY properties{};
  RASDIALPARAMS parameters{};
  BOOL hasPassword = FALSE;
  result = ReadProperties(properties);
  if (result == S_OK) result = ReadDialParams(parameters, hasPassword);
  if (result != S_OK) return result;

  m_strName = newName;
  CRegistryTransaction renaming;
  result = WriteProperties(properties);
  if (result == S_OK) result = WriteDialParams(parameters, !hasPassword);
  if (result == S_OK) result = Check(RAS(RasDeleteEntry, nullptr, LPCSTR(oldName)));
  CString standard;
  if (oldName == GetDefaultConnectoid(standard)) SetDefaultConnectoid(newName);
  if (result == S_OK && renaming.commit() != ERROR_SUCCESS) result = E_FAIL;
  if (result != S_OK) m_strName.Empty();
  return result;
}

HRESULT CRasEntry::Write(const RASENTRY& properties, const CString& userName) {
  RASDIALPARAMS parameters = emptyParameters(m_strName);
  put(parameters.szUserName, userName);
  RAS(RasDeleteEntry, nullptr, LPCSTR(m_strName));
  if (WriteProperties(properties) != S_OK) {
    throw CCMException(E_FAIL, IDS_SET_PROPERTIES_FAILED, m_dwError);
  }
  WriteDialParams(parameters, TRUE);  // passwords stay with the profile
  return S_OK;
}

HRESULT CRasEntry::CreateCpp(const CString& profile, const CString& location) {
  m_dwError = 0;
  try {
    CRegistryTransaction creating;
    Plan plan = planFor(profile, location);
    Write(plan.entry, plan.user);
    plan.profile.SetSTR(CProfile::Connectoid, m_strName);
    static_cast<void>(plan.profile.Save());  // commit tells
    RegisterAutoDialDLL();
    hideModemLights(m_strName);
    mergeNameServers(plan.entry);
    return creating.commit() == ERROR_SUCCESS ? S_OK : E_FAIL;
  } catch (const CCMException& error) {
    CString source;
    source.Format("CreateCpp (err=%d)", error.rasError);
    report(error, false, source);
    return error.result;
  }
}

HRESULT CRasEntry::CreateCppDefault(const CLocation& location) {
  m_dwError = 0;
  m_strName = guestEntryName;
  try {
    CLocation::Numbers numbers;
    location.GetPhoneNumbers(numbers);
    CDevice device;
    location.GetDevice(device);
    if (device.RequiresPOPPhoneNumbers()) {
      CPhoneNumber registration = tollFreeNumber(provider::registrationPhone);
      numbers.RemoveAll();
      numbers.Add(registration);
    }
    RASENTRY entry = entryFor(location, numbers);
    if (device.IsWirelessModem() && numbers.IsEmpty()) put(entry.szLocalPhoneNumber, "3333");
    put(entry.szDeviceType, deviceTypeName(device.SubType()));
    entry.ipaddrDns = entry.ipaddrDnsAlt = parseAddresses(provider::registrationNameServer).at(0);
    CRegistryTransaction creating;
    Write(entry, "");
    hideModemLights(m_strName);
    mergeGuestNameServer(entry);
    return creating.commit() == ERROR_SUCCESS ? S_OK : E_FAIL;
  } catch (const CCMException& error) {
    report(error, false, "CreateCppDefault");
    return error.result;
  }
}

// --- Records ---

HRESULT CRasEntry::ReadProperties(RASENTRY& properties, bool showError) {
  m_dwError = 0;
  if (m_strName.IsEmpty()) return E_UNEXPECTED;
  properties = {};
  DWORD size = 0;
  DWORD error =
      RAS(RasGetEntryProperties, nullptr, LPCSTR(m_strName), nullptr, &size, nullptr, nullptr);
  if (error != ERROR_CANNOT_FIND_PHONEBOOK_ENTRY) {
    if (size == 0) return E_FAIL;
    std::vector<char> record(std::max<std::size_t>(size, sizeof properties));
    auto* const entry = reinterpret_cast<RASENTRY*>(record.data());
    entry->dwSize = sizeof properties;
    error = RAS(RasGetEntryProperties, nullptr, LPCSTR(m_strName), entry, &size, nullptr, nullptr);
    if (error == 0) std::memcpy(&properties, record.data(), sizeof properties);
  }
  if (error == 0 || error == ERROR_CANNOT_FIND_PHONEBOOK_ENTRY) return S_OK;
  report(CCMException(E_FAIL, 0, error), showError, "GetProperties");
  return Check(error);
}

HRESULT CRasEntry::WriteProperties(const RASENTRY& properties) {
  m_dwError = 0;
  if (m_strName.IsEmpty()) return E_UNEXPECTED;
  RASENTRY entry = properties;
  entry.dwSize = sizeof entry;
  return Check(RAS(RasSetEntryProperties, nullptr, LPCSTR(m_strName), &entry, DWORD(sizeof entry),
                   nullptr, 0u));
}

HRESULT CRasEntry::ReadDialParams(RASDIALPARAMS& parameters, BOOL& hasPassword) {
  m_dwError = 0;
  if (m_strName.IsEmpty()) return E_UNEXPECTED;
  parameters = emptyParameters(m_strName);
  hasPassword = FALSE;
  return Check(RAS(RasGetEntryDialParams, nullptr, &parameters, &hasPassword));
}

HRESULT CRasEntry::WriteDialParams(RASDIALPARAMS parameters, BOOL removePassword) {
  m_dwError = 0;
  if (m_strName.IsEmpty()) return E_UNEXPECTED;
  parameters.dwSize = sizeof parameters;
  put(parameters.szEntryName, m_strName);
  return Check(RAS(RasSetEntryDialParams, nullptr, &parameters, removePassword));
}
