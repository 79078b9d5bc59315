// What the program that holds a real line is asked to do.
#pragma once

#include <array>

#include "platform/telephony/modem/modem.h"

namespace platform {

struct LineOrder {
  bool isDsl = false;
  std::string port;  // "/dev/ttyS0", or the network card of a DSL line: "enp3s0"
  ModemSettings modem = {};
  std::string number = {};
  std::string user = {};
  std::string password = {};                    // enciphered
  std::string address = {};                     // one's own, where the other side doesn't choose it
  std::array<std::string, 2> nameServers = {};  // in place of those that the other side gives
  bool isWayToInternet = true;
  bool compressesHeaders = true;
  bool compressesData = true;

  std::string pack() const;
  static std::optional<LineOrder> unpack(std::string_view bytes);
};

}  // namespace platform
