// What the host sent and received over its networks, so that a connection that stands for them has
// something to show, and to be found idle by.
#pragma once

#include <cstdint>

namespace platform {

struct HostTraffic {
  std::uint32_t sent = 0;  // bytes; both wrap
  std::uint32_t received = 0;
};
HostTraffic hostTraffic();

}  // namespace platform
