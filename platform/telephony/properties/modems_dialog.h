// Library-internal: the computer's modems, to be added and removed.
#pragma once

#include "platform/kernel/types.h"

namespace platform {

// False when they stay as they are.
bool showModems(HWND owner);

}  // namespace platform
