// The name servers that the host asks.
#pragma once

#include <string>
#include <vector>

namespace platform {

std::vector<std::string> nameServers();
// Those in a file in the manner of /etc/resolv.conf, by their addresses.
std::vector<std::string> nameServersIn(const std::string& file);

}  // namespace platform
