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
  // Of a real line only.
  DWORD speed = 0;  // bits per second; 0: not known
  std::string interface;
  std::string address;
  std::string server;
  bool isPlayed() const { return interface.empty(); }
};
std::vector<LineConnection> lineConnections();
// Of real lines, also of those that are being left.
std::vector<std::string> lineInterfaces();

// The connection's own address, and that of the other side.
std::string addressOf(const LineConnection& connection);
std::string serverOf(const LineConnection& connection);

}  // namespace platform
