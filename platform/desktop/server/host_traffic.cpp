#include "platform/desktop/server/host_traffic.h"

#include <fstream>
#include <sstream>
#include <string_view>

namespace platform {
namespace {

constexpr std::string_view loopback = "lo";

bool isUp(const std::string& interface) {
  std::string state;
  std::ifstream("/sys/class/net/" + interface + "/operstate") >> state;
  return state == "up" || state == "unknown";
}

}  // namespace

HostTraffic hostTraffic(std::string_view interface) {
  constexpr int columnsBetween = 7;
  HostTraffic networks, own;
  bool hasNetwork = !interface.empty();
  std::ifstream table("/proc/net/dev");
  for (std::string line; std::getline(table, line);) {
    const auto colon = line.find(':');
    const auto begin = line.find_first_not_of(' ');
    if (colon == std::string::npos || begin >= colon) continue;
    const std::string name = line.substr(begin, colon - begin);
    if (!interface.empty() && name != interface) continue;
    std::istringstream columns(line.substr(colon + 1));
    std::uint64_t received = 0, sent = 0, ignored = 0;
    columns >> received;
    for (int i = 0; i < columnsBetween; ++i) columns >> ignored;
    columns >> sent;
    const bool isOwn = name == loopback;
    HostTraffic& traffic = isOwn ? own : networks;
    traffic.received += static_cast<std::uint32_t>(received);
    traffic.sent += static_cast<std::uint32_t>(sent);
    hasNetwork = hasNetwork || (!isOwn && isUp(name));
  }
  return hasNetwork ? networks : own;  // without a network the provider is on this computer
}

}  // namespace platform
