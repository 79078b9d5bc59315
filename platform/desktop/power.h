// Suspend and resume of the computer, as the desktop learns it from the host. Each program passes
// it on to its windows as WM_POWERBROADCAST.
#pragma once

#include <functional>

#include "platform/kernel/types.h"

namespace platform {

// `event` is PBT_APMSUSPEND or PBT_APMRESUMESUSPEND. Runs on the channel's reading thread.
void onPowerEvent(std::function<void(UINT event)> handler);
// As if it came from the host: every program of the desktop gets it.
void simulatePowerEvent(UINT event);

}  // namespace platform
