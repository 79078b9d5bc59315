// Library-internal: the network that this computer really has.
#pragma once

#include <string>

namespace platform {

struct HostNetwork {
  std::string address;  // empty: off line, or not to be used
  std::string mask;
  std::string gateway;
};
HostNetwork hostNetwork();

}  // namespace platform
