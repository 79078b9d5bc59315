/*
 * Passes power events from the desktop to a handler, and sends simulated ones to the desktop, over
 * the channel's power service.
 */
#include "platform/desktop/power.h"

#include "platform/desktop/channel.h"
#include "platform/desktop/wire.h"

namespace platform {

void onPowerEvent(std::function<void(UINT event)> handler) {
  Channel::instance().serve(
      Service::power,
      [handler = std::move(handler)](ProgramNumber sender, std::string_view bytes, const Answer&) {
        WireReader message(bytes);
        const auto event = message.get<UINT>();
        // A message from another program, or one too short to hold an event, is dropped.
        if (sender == desktopProgram && message.ok()) handler(event);
      });
}

void simulatePowerEvent(UINT event) {
  Channel::instance().notify(desktopProgram, Service::power, WireWriter().put(event).bytes());
}

}  // namespace platform
