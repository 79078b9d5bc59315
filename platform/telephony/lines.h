// The telephone line of a computer without a modem: plays for each number what happens when it is
// dialed. "C:\WINDOWS\LINES.INI" holds it as plain text, and the modems and DSL lines that are
// there:
//
//   [Numbers]
//   *=connected
//   4045551212=busy, busy, connected
//   18005550188=login refused
//   [Options]
//   Pace=100
//   HostNetwork=1
//   [Devices]
//   Standard 56000 bps Modem=modem
//   Courier V.Everything=modem, /dev/ttyS0
//   iVasion PPPoE Adapter=pppoe, enp3s0
//   Network Card=network card, 192.168.0.7, 255.255.255.0, 192.168.0.1
//
// A number stands for every dialed text whose digits end with its own; the longest wins, "*" is all
// others. Of several outcomes the first call gets the first, the next one the second, and the last
// one stays. Outcomes: connected, busy, no answer, no carrier, no dial tone, voice answer, login
// refused, no response, "drops 30" (stands for so many seconds), or steps of one's own, as
// "2:500 3:1500 5:200:691" (state, milliseconds before it, error, extended error).
// A modem or DSL line with a port is a real one, for which numbers and pace say nothing.
// The pace is in percent of the real time; 0 plays all at once.
#pragma once

#include <string>
#include <vector>

#include "platform/kernel/types.h"

namespace platform {

void setLine(const std::string& number, const std::string& outcomes);
void setLinePace(int percent);

// What programs of this desktop dialed since it runs, oldest first.
struct DialedCall {
  std::string entry;
  std::string deviceName;
  std::string number;  // as dialed, with prefixes and marks
  std::string user;
  std::string password;
};
std::vector<DialedCall> dialedCalls();

// Cuts the line of every connection, as a fault of the exchange would.
void dropLines();

}  // namespace platform
