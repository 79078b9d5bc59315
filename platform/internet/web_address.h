// The parts of an address of the web.
#pragma once

#include <string>
#include <string_view>

namespace platform {

struct WebAddress {
  std::string scheme;  // lower case, as the host
  std::string host;
  std::string path = "/";  // without query
  bool isSecure() const { return scheme == "https"; }
};

// Empty scheme: it isn't one.
WebAddress webAddressOf(std::string_view text);

// The user's folder of this name in the registry ("Cookies", "Cache"), as the host has it. Empty:
// there is none.
std::string userFolder(const char* name);

}  // namespace platform
