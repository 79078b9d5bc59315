// What must be known of the X server's own events where the toolkit misreads or reorders them.
// On the screen thread.
#pragma once

#include <cstdint>

namespace platform {

void watchHostEvents();
std::uint32_t lastKeyTime();  // of the newest key that came from the host, handled or not

}  // namespace platform
