// The devices as the system's device tree shows them.
#include "platform/kernel/errors.h"
#include "platform/kernel/system.h"
#include "platform/registry/registry.h"
#include "platform/telephony/devices.h"

namespace platform {
namespace {

// A device with its place in its class. Keys and ids are built from the index, so it must come out
// the same in every list made from the same devices.
struct TreeDevice {
  Device device;
  int index;  // among those of its class
  bool isModem() const {
    return device.kind == DeviceKind::modem || device.kind == DeviceKind::cableModem;
  }
  const GUID& deviceClass() const { return isModem() ? GUID_DEVCLASS_MODEM : GUID_DEVCLASS_NET; }
};

std::vector<TreeDevice> treeDevices(const GUID* wanted) {
  std::vector<TreeDevice> list;
  int modems = 0;
  int adapters = 0;
  for (const Device& device : devices()) {
    // These exist for the dial-up service only.
    if (device.kind == DeviceKind::isdn || device.kind == DeviceKind::pppoe) continue;
    TreeDevice entry{device, 0};
    // Counted before the filter below, so that a device has the same index in a list of one class
    // as in a list of all. A modem, a card and another modem get 0, 0 and 1.
    entry.index = entry.isModem() ? modems++ : adapters++;
    if (!wanted || entry.deviceClass() == *wanted) list.push_back(entry);
  }
  return list;
}

std::string subKey(const TreeDevice& entry) {
  char number[16];
  // The third modem, index 2, gives "Modem\0002".
  std::snprintf(number, sizeof number, "%04d", entry.index);
  return std::string(entry.isModem() ? "Modem\\" : "Net\\") + number;
}

std::string deviceId(const TreeDevice& entry) {
  if (entry.device.kind == DeviceKind::dialUpAdapter) return "*PNP8387";
  // Numbers start at 1000 to keep four digits: the first modem is "MODEM\VID_1000", and an adapter
  // of index 1 is "PCI\VEN_1001".
  return (entry.isModem() ? "MODEM\\VID_" : "PCI\\VEN_") + std::to_string(1000 + entry.index);
}

// Each adapter has two keys of its own, so that what is set for one never changes another.
std::string networkKey(const TreeDevice& entry) {
  const std::string number = std::to_string(entry.index);
  // For the adapter of index 1 the key ends in "Class\Net\0001" on Windows 9x and in
  // "Adapter1\Parameters\Tcpip" elsewhere.
  return isWindows9x()
             ? "System\\CurrentControlSet\\Services\\Class\\" + subKey(entry)
             : "System\\CurrentControlSet\\Services\\Adapter" + number + "\\Parameters\\Tcpip";
}

std::string bindingKey(const TreeDevice& entry) {
  const std::string number = std::to_string(entry.index);
  return isWindows9x()
             ? "System\\CurrentControlSet\\Services\\Class\\NetTrans\\000" + number
             : "System\\CurrentControlSet\\Services\\Tcpip\\Parameters\\Interfaces\\Adapter" +
                   number;
}

const char* flag(bool set) { return set ? "1" : "0"; }

// Gives each property as text, flags as "1" or "0". Nothing means that the device doesn't have the
// property, which the caller reports as ERROR_INVALID_DATA: modems have no network keys, and
// adapters no friendly name or device type.
std::optional<std::string> propertyOf(const TreeDevice& entry, DWORD property) {
  const bool isAdapter = !entry.isModem();
  switch (property) {
    case SPDRP_DEVICEDESC:
      return entry.device.name;
    case SPDRP_FRIENDLYNAME:
      if (isAdapter) return std::nullopt;
      return entry.device.name;
    case SPDRP_CLASS:
      return isAdapter ? "Net" : "Modem";
    case SPDRP_DRIVER:
    case SPDRP_REGISTRY_SUBKEY:
      return subKey(entry);
    case SPDRP_HARDWAREID:
    case SPDRP_DEVICE_ID:
      return deviceId(entry);
    case SPDRP_DEVICE_TYPE:
      if (isAdapter) return std::nullopt;
      return "1";
    case SPDRP_IS_CABLE_MODEM:
      return flag(entry.device.kind == DeviceKind::cableModem);
    case SPDRP_HAS_EXTRA_CONFIG:
      return flag(false);
    case SPDRP_NOT_IN_ROOT:
      return flag(entry.device.kind == DeviceKind::networkCard);
    case SPDRP_HAS_TCPIP:
      return flag(isAdapter && entry.device.hasTcpIp);
    case SPDRP_NET_TRANS_KEY:
      // An adapter without TCP/IP has no binding, so its key is withheld rather than made up,
      // while the network key below is given regardless.
      if (!isAdapter || !entry.device.hasTcpIp) return std::nullopt;
      return bindingKey(entry);
    case SPDRP_NET_KEY:
      if (!isAdapter) return std::nullopt;
      return networkKey(entry);
    default:
      return std::nullopt;
  }
}

// Keeps the lists behind the handles given out. Each is a snapshot from the time it was asked for
// and stays until it is removed. Every access holds the lock, so threads can share the handles.
class DeviceLists {
 public:
  HDEVINFO add(std::vector<TreeDevice> list) {
    std::lock_guard guard(lock_);
    // Counting up before use makes 1 the first handle, and a removed list's number isn't given to
    // the next one.
    lists_[++last_] = std::move(list);
    return HDEVINFO(last_);
  }
  bool remove(HDEVINFO list) {
    std::lock_guard guard(lock_);
    return lists_.erase(list.number()) != 0;
  }
  std::optional<TreeDevice> find(HDEVINFO list, DWORD index) {
    std::lock_guard guard(lock_);
    const auto found = lists_.find(list.number());
    if (found == lists_.end() || index >= found->second.size()) return std::nullopt;
    // Returned as a copy, since another thread may remove the list once the lock is released.
    return found->second[index];
  }
  static DeviceLists& instance() {
    // Never destroyed, so that calls made while the program ends still find it.
    static DeviceLists& all = *new DeviceLists;
    return all;
  }

 private:
  std::mutex lock_;
  std::map<std::uint32_t, std::vector<TreeDevice>> lists_;
  std::uint32_t last_ = 0;
};

bool refuse(DWORD error) {
  SetLastError(error);
  return false;
}

}  // namespace
}  // namespace platform

using namespace platform;

HDEVINFO SetupDiGetClassDevs(const GUID* deviceClass, LPCSTR, HWND, DWORD flags) {
  if (!deviceClass && !(flags & DIGCF_ALLCLASSES)) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return INVALID_HANDLE_VALUE;
  }
  // A given class filters even when DIGCF_ALLCLASSES is set. A class without devices yields an
  // empty list, not a failure, and the first enumeration then reports the end.
  return DeviceLists::instance().add(treeDevices(deviceClass));
}

BOOL SetupDiEnumDeviceInfo(HDEVINFO list, DWORD index, PSP_DEVINFO_DATA device) {
  if (!device || device->cbSize != sizeof *device) return refuse(ERROR_INVALID_PARAMETER);
  const auto found = DeviceLists::instance().find(list, index);
  if (!found) return refuse(ERROR_NO_MORE_ITEMS);
  device->ClassGuid = found->deviceClass();
  // One more than the index, so that 0 is no device. SetupDiGetDeviceRegistryProperty takes the 1
  // off again; a DevInst of 0 wraps around there to the largest DWORD and finds nothing.
  device->DevInst = index + 1;
  device->Reserved = 0;
  return TRUE;
}

BOOL SetupDiGetDeviceRegistryProperty(HDEVINFO list, PSP_DEVINFO_DATA device, DWORD property,
                                      LPDWORD type, LPBYTE buffer, DWORD size, LPDWORD needed) {
  const auto found =
      device ? DeviceLists::instance().find(list, device->DevInst - 1) : std::nullopt;
  if (!found) return refuse(ERROR_INVALID_PARAMETER);
  const auto text = propertyOf(*found, property);
  if (!text) return refuse(ERROR_INVALID_DATA);
  // Includes the closing zero, so "Net" needs 4 bytes. The length is stored before the buffer is
  // checked, which lets callers ask for it with a null buffer.
  const auto length = static_cast<DWORD>(text->size() + 1);
  if (type) *type = REG_SZ;
  if (needed) *needed = length;
  if (!buffer || size < length) return refuse(ERROR_INSUFFICIENT_BUFFER);
  std::memcpy(buffer, text->c_str(), length);
  return TRUE;
}

BOOL SetupDiDestroyDeviceInfoList(HDEVINFO list) {
  return DeviceLists::instance().remove(list) ? TRUE : refuse(ERROR_INVALID_HANDLE);
}
