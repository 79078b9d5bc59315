// The addresses that this computer has: those of its network cards, and of the dial-up connections
// that stand.
#include "platform/kernel/characters.h"
#include "platform/telephony/devices.h"
#include "platform/telephony/host_network.h"
#include "platform/telephony/line_client.h"
#include "platform/telephony/phonebook.h"

namespace platform {
namespace {

constexpr std::time_t day = 24 * 60 * 60;

IP_ADAPTER_INFO adapter(UINT type, const std::string& name, const std::string& address,
                        const std::string& mask, const std::string& gateway) {
  IP_ADAPTER_INFO info{};
  info.Type = type;
  const auto set = [](auto& field, const std::string& text) {
    setField(field, text.empty() ? "0.0.0.0" : text);
  };
  setField(info.Description, std::string(cutToSize(name, sizeof info.Description - 1)));
  set(info.IpAddressList.IpAddress.String, address);
  set(info.IpAddressList.IpMask.String, address.empty() ? "" : mask);
  set(info.GatewayList.IpAddress.String, address.empty() ? "" : gateway);
  return info;
}

IP_ADAPTER_INFO networkCard(const Device& device, HostNetwork& host) {
  // Taking the host's network empties it for the caller too: of two cards without an address of
  // their own, the first gets the host's and the second shows 0.0.0.0.
  const HostNetwork network = device.address.empty()
                                  ? std::exchange(host, {})  // only one of them can have it
                                  : HostNetwork{device.address, device.mask, device.gateway};
  IP_ADAPTER_INFO info =
      adapter(MIB_IF_TYPE_ETHERNET, device.name, network.address, network.mask, network.gateway);
  info.DhcpEnabled = TRUE;
  if (!network.address.empty()) {
    setField(info.DhcpServer.IpAddress.String, network.gateway);
    // Rounded down to the start of the day in UTC, so that calls on one day report the same lease:
    // at 1000000 seconds it began at 950400 and ends at 1123200.
    info.LeaseObtained = std::time(nullptr) / day * day;
    info.LeaseExpires = info.LeaseObtained + 2 * day;
  }
  return info;
}

std::vector<IP_ADAPTER_INFO> allAdapters() {
  std::vector<IP_ADAPTER_INFO> list;
  const std::vector<LineConnection> connections = lineConnections();
  HostNetwork host = hostNetwork();
  for (const Device& device : devices()) {
    if (device.kind == DeviceKind::networkCard && device.hasTcpIp) {
      list.push_back(networkCard(device, host));
    }
  }
  for (const LineConnection& connection : connections) {
    if (connection.state != RASCS_Connected) continue;
    list.push_back(adapter(MIB_IF_TYPE_PPP, "WAN (PPP/SLIP) Interface", addressOf(connection),
                           "255.255.255.255", serverOf(connection)));
  }
  // Numbered once the list is complete, cards before dial-up connections. The index counts from 1
  // and the name from 0, so the first is index 1 and "Adapter0".
  for (std::size_t i = 0; i < list.size(); ++i) {
    list[i].Index = static_cast<DWORD>(i + 1);
    setField(list[i].AdapterName, "Adapter" + std::to_string(i));
  }
  return list;
}

}  // namespace
}  // namespace platform

DWORD GetAdaptersInfo(PIP_ADAPTER_INFO adapters, LPDWORD size) {
  if (!size) return ERROR_INVALID_PARAMETER;
  const std::vector<IP_ADAPTER_INFO> list = platform::allAdapters();
  if (list.empty()) return ERROR_NO_DATA;
  const auto needed = static_cast<DWORD>(list.size() * sizeof(IP_ADAPTER_INFO));
  // The exchange stores the needed size and compares the caller's old one. With a null buffer it
  // is never reached, which is why the size is set again below. Nothing is copied when the room is
  // too small.
  if (!adapters || std::exchange(*size, needed) < needed) {
    *size = needed;
    return ERROR_BUFFER_OVERFLOW;
  }
  std::copy(list.begin(), list.end(), adapters);
  // The links must point into the caller's buffer, so they are set after copying. The last one
  // keeps the null it was created with.
  for (std::size_t i = 0; i + 1 < list.size(); ++i) adapters[i].Next = &adapters[i + 1];
  return 0;
}
