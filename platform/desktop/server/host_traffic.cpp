/*
 * Adds up the byte counters in /proc/net/dev, for one interface or for all of them.
 */
#include "platform/desktop/server/host_traffic.h"

#include <fstream>
#include <sstream>

namespace platform {

HostTraffic hostTraffic(std::string_view interface) {
  constexpr int columnsBetween = 7;
  HostTraffic traffic;
  std::ifstream table("/proc/net/dev");
  for (std::string line; std::getline(table, line);) {
    const auto colon = line.find(':');
    const auto begin = line.find_first_not_of(' ');
    // The table's two heading lines have no colon and are skipped here.
    if (colon == std::string::npos || begin >= colon) continue;
    if (!interface.empty() && line.substr(begin, colon - begin) != interface) continue;
    std::istringstream columns(line.substr(colon + 1));
    std::uint64_t received = 0, sent = 0, ignored = 0;
    columns >> received;
    // Received bytes are column one; passing over seven more leads to column nine, the sent bytes.
    for (int i = 0; i < columnsBetween; ++i) columns >> ignored;
    columns >> sent;
    // Only the low 32 bits count: 4294967297 adds 1.
    traffic.received += static_cast<std::uint32_t>(received);
    traffic.sent += static_cast<std::uint32_t>(sent);
  }
  return traffic;
}

}  // namespace platform
