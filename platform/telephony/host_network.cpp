/*
 * Finds the network by which the host reaches the internet: defaultRoute() takes interface and
 * gateway from the kernel's table, and hostNetwork() then looks up that interface's IPv4 address
 * and mask. If any step finds nothing, or the host's network isn't to be used, the result is
 * empty.
 */
#include "platform/telephony/host_network.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>

#include <fstream>
#include <sstream>

#include "platform/telephony/devices.h"
#include "platform/telephony/line_client.h"

namespace platform {
namespace {

std::string textOf(in_addr address) {
  char text[INET_ADDRSTRLEN] = "";
  inet_ntop(AF_INET, &address, text, sizeof text);
  return text;
}

std::string textOf(const sockaddr* address) {
  return address ? textOf(reinterpret_cast<const sockaddr_in*>(address)->sin_addr) : std::string();
}

struct Route {
  std::string interface;
  std::string gateway;
};

// A real call is no network of the card's.
Route defaultRoute() {
  const std::vector<std::string> lines = lineInterfaces();
  std::ifstream table("/proc/net/route");
  for (std::string line; std::getline(table, line);) {
    Route route;
    std::string target;
    in_addr gateway{};
    std::istringstream columns(line);
    columns >> route.interface >> target >> std::hex >> gateway.s_addr;
    if (columns && target == "00000000" && !std::ranges::count(lines, route.interface)) {
      route.gateway = textOf(gateway);
      return route;
    }
  }
  return {};
}

}  // namespace

// Only a network that leads somewhere puts the computer on line.
HostNetwork hostNetwork() {
  const Route route = usesHostNetwork() ? defaultRoute() : Route();
  ifaddrs* list = nullptr;
  if (route.interface.empty() || ::getifaddrs(&list) != 0) return {};
  const std::unique_ptr<ifaddrs, decltype(&::freeifaddrs)> owner(list, ::freeifaddrs);
  for (const ifaddrs* each = list; each; each = each->ifa_next) {
    // An interface may be listed several times, once for each address, and without any; the first
    // IPv4 one counts.
    if (each->ifa_addr && each->ifa_addr->sa_family == AF_INET &&
        route.interface == each->ifa_name) {
      return {textOf(each->ifa_addr), textOf(each->ifa_netmask), route.gateway};
    }
  }
  return {};
}

}  // namespace platform
