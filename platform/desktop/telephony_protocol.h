// What programs and the desktop say to each other about dial-up connections (Service::telephony),
// and what the desktop hears from the program that holds a real line.
#pragma once

#include <cstdint>

namespace platform {

enum class LineRequest : std::uint8_t {
  // entry, device type, device, number, user, enciphered password, script, outcomes; each outcome
  // is a count and its LineSteps -> connection, or 0 when the device is in use
  dial = 1,
  nextStep,  // connection -> state, error, extended error; refused when there will be none
  hangUp,    // connection -> whether there was one
  // -> for each connection: connection, entry, device type, device, state, error, and since it
  // stands: milliseconds, bytes sent and received; of a real line also speed, interface, its own
  // address and the other side's
  list,
  calls,  // -> for each call: entry, device, number, user, enciphered password
  drop,   // every line is cut -> nothing
  // A notice for a desktop that takes over: connection, entry, device type, device, number, user,
  // enciphered password, milliseconds since it stands
  bringBack,
  // entry, device type, device, number, user, enciphered password, and the order for the program
  // that holds a real line -> as for dial
  call,
  interfaces,  // -> those of real lines, also while they are being left
};

struct LineStep {
  std::uint32_t delay;  // milliseconds since the step before
  std::uint32_t state;  // RASCONNSTATE
  std::uint32_t error;
  std::uint32_t extendedError;
};

// Each is written at once.
struct LineReport {
  std::uint32_t state = 0;
  std::uint32_t error = 0;
  std::uint32_t speed = 0;  // bits per second; 0: not known
  char interface[16] = "";
  char address[16] = "";
  char server[16] = "";
};

inline constexpr std::uint32_t lineConnected = 0x2000;

}  // namespace platform
