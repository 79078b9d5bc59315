// The ports of this computer over which one can call: serial ones, and network cards for a DSL
// line. Listing them opens none.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace platform {

struct SerialPortEntry {
  std::string device;      // "/dev/ttyACM0"
  std::string name = {};   // as what is plugged in calls itself; empty for a port of the computer
  bool isModem = false;    // it says so itself
  bool mayBeAsked = true;  // nobody else's, and nothing that says it is something else
};
std::vector<SerialPortEntry> serialPorts(const std::filesystem::path& system = "/sys");
// "enp3s0": with a cable, not by radio.
std::vector<std::string> networkCards(const std::filesystem::path& system = "/sys");

struct FoundModem {
  std::string device;
  std::string name;
};
// Asks each port that may be asked and whose signals tell of a modem. The others are opened at
// most. `isDenied`: ports were left out, as this user may not use them.
std::vector<FoundModem> searchModems(const std::vector<SerialPortEntry>& ports, bool& isDenied);

}  // namespace platform
