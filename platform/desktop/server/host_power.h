// Listens to the host's session manager and tells when the computer is about to sleep and when it
// has woken up. Where there is none, nothing happens. Works on a thread of its own, since the
// bus may keep a caller waiting.
#pragma once

#include <functional>

namespace platform {

// `changed` runs on that thread; sleep waits for a moment so that programs can react to it.
void watchHostPower(std::function<void(bool sleeps)> changed);

}  // namespace platform
