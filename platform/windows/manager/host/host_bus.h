// The bus on which the host's programs talk to one another.
#pragma once

namespace platform {

// Before the toolkit's start: it would wait without end for a bus that hangs. Such a one is left
// alone; the program runs without screen readers and the host's notifications.
void avoidSilentBus();

}  // namespace platform
