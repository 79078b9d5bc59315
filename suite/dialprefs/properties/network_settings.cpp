#include "suite/dialprefs/properties/network_settings.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"

namespace dialprefs {
namespace {

constexpr char protocolOfAll[] = "System\\CurrentControlSet\\Services\\VxD\\MSTCP";  // Windows 9x

CString readText(const CString& key, const char* name) {
  return basekit::readText(HKEY_LOCAL_MACHINE, key, name, CRegistry::permissionRead);
}

// The first of several texts.
CString readFirst(const CString& key, const char* name) {
  CStringArray texts;
  basekit::readValue(HKEY_LOCAL_MACHINE, key, name, texts, CRegistry::permissionRead);
  return texts.IsEmpty() ? CString() : texts[0];
}

template <class Value>
void write(const CString& key, const char* name, const Value& value) {
  basekit::noteValue(HKEY_LOCAL_MACHINE, key, name, value);
}

void writeList(const CString& key, const char* name, const CString& text) {
  CStringArray texts;
  texts.Add(text);
  write(key, name, texts);
}

CString joinedAddresses(const CDWordArray& addresses) {
  CString text;
  for (const DWORD address : addresses) text += (text.IsEmpty() ? "" : ",") + addressText(address);
  return text;
}

}  // namespace

DWORD addressOf(const CString& text) {
  CStringArray parts;
  if (StringToStringArray(text, parts, '.') != 4) return 0;
  DWORD address = 0;
  for (const CString& part : parts) {
    const std::string_view digits = part.view();
    const bool isNumber = !digits.empty() && digits.size() <= 3 &&
                          digits.find_first_not_of("0123456789") == digits.npos;
    const int number = isNumber ? atoi(part) : 256;
    if (number > 255) return 0;
    address = address << 8 | static_cast<DWORD>(number);
  }
  return address;
}

CString addressText(DWORD address) {
  CString text;
  text.Format("%d.%d.%d.%d", address >> 24, address >> 16 & 0xFF, address >> 8 & 0xFF,
              address & 0xFF);
  return text;
}

NetworkSettings::NetworkSettings(const CString& adapterKey, const CString& protocolKey)
    : m_adapterKey(adapterKey), m_protocolKey(protocolKey) {}

CString NetworkSettings::NamesKey() const { return WindowsNT() ? m_adapterKey : protocolOfAll; }

void NetworkSettings::Read(CDevice& device) const {
  if (!IsKnown()) return;
  const bool isNT = WindowsNT() != 0;
  const CString address =
      isNT ? readFirst(m_protocolKey, "IPAddress") : readText(m_protocolKey, "IPAddress");
  const CString mask =
      isNT ? readFirst(m_protocolKey, "SubnetMask") : readText(m_protocolKey, "IPMask");
  const CString gateway =
      isNT ? readFirst(m_adapterKey, "DefaultGateway") : readText(m_protocolKey, "DefaultGateway");
  device.m_dwIPAddress = addressOf(address);
  device.m_dwSubnetMask = addressOf(mask);
  device.m_dwGateway = addressOf(gateway);
  device.m_strHost.Empty();
  device.m_strDomain.Empty();
  device.m_dnsServers.RemoveAll();
  if (readText(NamesKey(), "EnableDNS") != "1") return;
  device.m_strHost = readText(NamesKey(), "HostName");
  device.m_strDomain = readText(NamesKey(), "Domain");
  CStringArray servers;
  StringToStringArray(readText(NamesKey(), "NameServer"), servers, ',');
  for (CString server : servers)
    if (const DWORD number = addressOf(server.Trim())) device.m_dnsServers.Add(number);
}

bool NetworkSettings::Write(const CDevice& device) const {
  if (!IsKnown()) return false;
  CDevice current = device;
  Read(current);
  if (current == device) return false;
  CRegistryTransaction writing;
  WriteAddresses(device);
  WriteNames(device);
  return writing.commit() == ERROR_SUCCESS;
}

void NetworkSettings::WriteAddresses(const CDevice& device) const {
  const CString address = addressText(device.m_dwIPAddress),
                mask = addressText(device.m_dwSubnetMask),
                gateway = addressText(device.m_dwGateway);
  if (WindowsNT()) {
    for (const CString& key : {m_protocolKey, m_adapterKey}) {
      write(key, "EnableDHCP", DWORD{device.m_dwIPAddress == 0});
      writeList(key, "IPAddress", address);
      writeList(key, "SubnetMask", mask);
    }
    writeList(m_adapterKey, "DefaultGateway", gateway);
    writeList(m_adapterKey, "DefaultGatewayMetric", "1");
    return;
  }
  CString number;
  number.Format("%x", device.m_dwIPAddress);
  write(m_protocolKey, "IPAddress", address);
  write(m_adapterKey, "FIPAddress", number);
  write(m_protocolKey, "IPMask", mask);
  write(m_protocolKey, "DefaultGateway", gateway);
  write(m_protocolKey, "DefaultGatewayMetric", DWORD{1});
}

void NetworkSettings::WriteNames(const CDevice& device) const {
  const bool enabled = !device.m_strHost.IsEmpty();
  write(NamesKey(), "EnableDNS", CString(enabled ? "1" : "0"));
  write(NamesKey(), "HostName", enabled ? device.m_strHost : CString());
  write(NamesKey(), "Domain", enabled ? device.m_strDomain : CString());
  write(NamesKey(), "NameServer", enabled ? joinedAddresses(device.m_dnsServers) : CString());
}

}  // namespace dialprefs
