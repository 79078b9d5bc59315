// For tests of what takes its time: Windows can run faster than the host.
#pragma once

#include "platform/kernel/types.h"

namespace platform {

// The tick count runs `factor` times as fast; Sleep, waits with a limit and timers that are set
// from now on take that much less, in every program of the desktop. Waits for other programs and
// double clicks get no more time than that either: hurry only while it is needed. 1: as usual.
void hurryTime(DWORD factor);

// How long a time of Windows lasts on the host. INFINITE stays.
DWORD hostTimeOf(DWORD milliseconds);

}  // namespace platform
