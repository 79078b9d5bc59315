// Library-internal: the connections of all programs, as the desktop lists them.
#pragma once

#include <string>
#include <vector>

#include "platform/kernel/types.h"

namespace platform {

struct LineConnection {
  DWORD number = 0;
  std::string entry;
  std::string deviceType;
  std::string device;
  DWORD state = 0;
  DWORD error = 0;
  DWORD milliseconds = 0;  // since it stands
  DWORD bytesSent = 0;
  DWORD bytesReceived = 0;
};
std::vector<LineConnection> lineConnections();

// The connection's own address; the entry may ask for one.
std::string addressOf(const LineConnection& connection);
inline constexpr char dialInServer[] = "10.64.0.1";

}  // namespace platform
