/*
 * Turns the "Devices" section of the line file into Device records and back, and adds the modems
 * that the host's serial ports report. devices() reads the section anew at each call, falls back
 * to a fixed list when it is empty, and puts found modems in front. setDevices() writes the
 * section as a whole, without the found ones. RasEnumDevices() builds on devices() and passes on
 * only the kinds that can be dialed.
 */
#include "platform/telephony/devices.h"

#include "platform/kernel/kernel.h"
#include "platform/kernel/profile.h"
#include "platform/telephony/line_file.h"
#include "platform/telephony/modem/host_ports.h"
#include "platform/telephony/phonebook.h"

namespace platform {
namespace {

struct KindName {
  DeviceKind kind;
  const char* name;
};
constexpr KindName kindNames[] = {
    {DeviceKind::modem, "modem"},
    {DeviceKind::cableModem, "cable modem"},
    {DeviceKind::isdn, "isdn"},
    {DeviceKind::pppoe, "pppoe"},
    {DeviceKind::networkCard, "network card"},
    {DeviceKind::dialUpAdapter, "dial-up adapter"},
};

const std::vector<Device>& usualDevices() {
  static const auto& usual = *new std::vector<Device>{
      {.kind = DeviceKind::modem, .name = "Standard 56000 bps Modem"},
      {.kind = DeviceKind::modem, .name = "Ricochet Wireless Modem"},
      {.kind = DeviceKind::isdn, .name = "ISDN Line 1"},
      {.kind = DeviceKind::pppoe, .name = usualDslAdapter},
      {.kind = DeviceKind::networkCard, .name = "Ethernet Network Card"},
      {.kind = DeviceKind::dialUpAdapter, .name = "Dial-Up Adapter"},
  };
  return usual;
}

// Decides the layout of a line: for these kinds a port follows the kind, for the others address,
// mask and gateway. parseDevice() and describe() both ask here, so that what one writes the other
// can read.
bool hasPort(DeviceKind kind) { return kind == DeviceKind::modem || kind == DeviceKind::pppoe; }

Device parseDevice(const std::string& name, const std::string& description) {
  Device device;
  device.name = name;
  const std::vector<std::string> parts = commaParts(description);
  for (const KindName& kind : kindNames)
    if (_stricmp(parts[0].c_str(), kind.name) == 0) device.kind = kind.kind;
  if (hasPort(device.kind)) {
    // A port's own name may have further commas.
    const auto port = description.find_first_not_of(" ,", description.find(','));
    // "pppoe, enp3s0" has its comma at 5, the search stops at 7 and the port is "enp3s0". Without
    // a comma both searches end at npos and the port stays empty.
    if (port != description.npos) device.port = description.substr(port);
    return device;
  }
  if (parts.size() > 1) device.address = parts[1];
  if (parts.size() > 2) device.mask = parts[2];
  if (parts.size() > 3) device.gateway = parts[3];
  device.hasTcpIp = parts.size() <= 4 || parts[4] != "no TCP/IP";
  return device;
}

std::string describe(const Device& device) {
  std::string text;
  for (const KindName& kind : kindNames)
    if (kind.kind == device.kind) text = kind.name;
  if (hasPort(device.kind)) return device.port.empty() ? text : text + ", " + device.port;
  text += ", " + device.address + ", " + device.mask + ", " + device.gateway;
  return device.hasTcpIp ? text : text + ", no TCP/IP";
}

// How the dial-up service calls it; null for what can't be dialed.
const char* dialTypeOf(DeviceKind kind) {
  switch (kind) {
    case DeviceKind::modem:
      return RASDT_Modem;
    case DeviceKind::isdn:
      return RASDT_Isdn;
    case DeviceKind::pppoe:
      return isWindows9x() ? RASDT_Vpn : RASDT_Serial;
    default:
      return nullptr;
  }
}

std::vector<Device> storedDevices() {
  char first[16];
  // Only whether anything comes back counts here, so a few bytes do even for a long section.
  if (GetPrivateProfileSection("Devices", first, sizeof first, lineFile) == 0) {
    return usualDevices();
  }
  std::vector<Device> list;
  for (const auto& [name, description] : lineFileSection("Devices")) {
    list.push_back(parseDevice(name, description));
  }
  return list;
}

}  // namespace

// Real modems before played ones: programs propose the first.
std::vector<Device> devices() {
  std::vector<Device> list = storedDevices();
  if (!findsHostModems()) return list;
  std::vector<Device> found;
  for (const SerialPortEntry& port : serialPorts()) {
    if (!port.isModem || std::ranges::count(list, port.device, &Device::port)) continue;
    Device modem{
        .kind = DeviceKind::modem, .name = port.name, .port = port.device, .isFound = true};
    // Names must differ, since they are the keys of the section: a second "X" on /dev/ttyS1
    // becomes "X (/dev/ttyS1)".
    if (std::ranges::count(list, modem.name, &Device::name) ||
        std::ranges::count(found, modem.name, &Device::name)) {
      modem.name += " (" + port.device + ')';
    }
    found.push_back(std::move(modem));
  }
  list.insert(list.begin(), found.begin(), found.end());
  return list;
}

void setDevices(const std::vector<Device>& devices) {
  // With this line the section is there even for a computer without any.
  std::string lines = "; Name=kind, address, mask, gateway";
  // A found modem written here would come back as a stored one and stay listed after it is gone.
  for (const Device& device : devices)
    if (!device.isFound) lines += '\0' + device.name + '=' + describe(device);
  // The section ends with two zeros: this one and the one that c_str() adds.
  lines += '\0';
  WritePrivateProfileSection("Devices", lines.c_str(), lineFile);
}

bool usesHostNetwork() {
  const char* const forced = ::getenv("QUORVANTA_HOST_NETWORK");
  // The variable gives only the default. Once setHostNetwork() has stored a value, that one
  // counts, even against QUORVANTA_HOST_NETWORK=0.
  return GetPrivateProfileInt("Options", "HostNetwork", !forced || std::string("0") != forced,
                              lineFile) != 0;
}

void setHostNetwork(bool use) {
  WritePrivateProfileString("Options", "HostNetwork", use ? "1" : "0", lineFile);
}

bool findsHostModems() {
  const char* const wanted = ::getenv("QUORVANTA_HOST_MODEMS");
  return !wanted || std::string("0") != wanted;
}

}  // namespace platform

DWORD RasEnumDevices(LPRASDEVINFO devices, LPDWORD size, LPDWORD count) {
  std::vector<RASDEVINFO> list;
  for (const platform::Device& device : platform::devices()) {
    const char* const type = platform::dialTypeOf(device.kind);
    RASDEVINFO record{};
    record.dwSize = sizeof record;
    // The type is tested first, so that a null never reaches setField().
    if (type && platform::setField(record.szDeviceType, type) &&
        platform::setField(record.szDeviceName, device.name)) {
      list.push_back(record);
    }
  }
  return platform::giveList(list, devices, size, count);
}
