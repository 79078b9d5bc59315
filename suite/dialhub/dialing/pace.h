// How long the connection manager waits between its steps.
#pragma once

#include <algorithm>
#include <cstdlib>

#include "platform/kernel/types.h"

// Tests that play a scripted line faster than real time shorten these waits too, in percent.
inline DWORD paced(DWORD milliseconds) {
  static const DWORD percent = [] {
    const char* const set = std::getenv("QUORVANTA_DIAL_PACE");
    return set ? static_cast<DWORD>(std::clamp(std::atoi(set), 0, 100)) : 100;
  }();
  return static_cast<DWORD>(std::uint64_t(milliseconds) * percent / 100);
}
// Timers need some time between their ticks.
inline UINT pacedTimer(UINT milliseconds) { return std::max<UINT>(paced(milliseconds), 10); }
