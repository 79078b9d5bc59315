// What the host sent and received over its networks, so that a connection has something to show,
// and to be found idle by.
#pragma once

#include <cstdint>
#include <string_view>

namespace platform {

struct HostTraffic {
  std::uint32_t sent = 0;  // bytes; both wrap
  std::uint32_t received = 0;
};
// Over one interface ("ppp0"), or over all: also the computer's own, as the provider may be on it.
HostTraffic hostTraffic(std::string_view interface = {});

}  // namespace platform
