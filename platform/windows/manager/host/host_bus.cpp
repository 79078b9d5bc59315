/*
 * Opens the user's bus on trial, gives it five seconds to become ready and, if it is still silent
 * then, points the bus address at a place where no bus can answer.
 */
#include "platform/windows/manager/host/host_bus.h"

#include <systemd/sd-bus.h>

#include <chrono>

#include "platform/kernel/processes/host_environment.h"

namespace platform {

namespace {

using Clock = std::chrono::steady_clock;
constexpr auto patience = std::chrono::seconds(5);

// It takes the call, but nobody answers.
bool isBusSilent() {
  sd_bus* bus = nullptr;
  if (sd_bus_open_user(&bus) < 0) return false;
  const auto end = Clock::now() + patience;
  int state = 0;
  while (state == 0 && Clock::now() < end) {
    const auto rest = std::chrono::duration_cast<std::chrono::microseconds>(end - Clock::now());
    const int done = sd_bus_process(bus, nullptr);
    if (done == 0 && rest.count() > 0) sd_bus_wait(bus, static_cast<std::uint64_t>(rest.count()));
    // Zero means not ready yet. An error ends the loop as readiness does, and neither counts as
    // silence.
    state = done < 0 ? done : sd_bus_is_ready(bus);
  }
  sd_bus_close_unref(bus);
  return state == 0;
}

}  // namespace

void avoidSilentBus() {
  if (isBusSilent()) setHostVariable("DBUS_SESSION_BUS_ADDRESS", "unix:path=/dev/null");
}

}  // namespace platform
