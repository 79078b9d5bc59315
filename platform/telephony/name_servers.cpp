#include "platform/telephony/name_servers.h"

#include <algorithm>
#include <fstream>
#include <sstream>

namespace platform {

std::vector<std::string> nameServersIn(const std::string& file) {
  std::vector<std::string> servers;
  std::ifstream lines(file);
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::string word, server;
    if (words >> word >> server && word == "nameserver") servers.push_back(server);
  }
  return servers;
}

// A service of this computer may answer in their place and keep them in a file of its own.
std::vector<std::string> nameServers() {
  const std::vector<std::string> servers = nameServersIn("/etc/resolv.conf");
  const bool isOwnService = std::ranges::all_of(
      servers, [](const std::string& server) { return server.starts_with("127."); });
  const std::vector<std::string> behind =
      isOwnService ? nameServersIn("/run/systemd/resolve/resolv.conf") : servers;
  return behind.empty() ? servers : behind;
}

}  // namespace platform
