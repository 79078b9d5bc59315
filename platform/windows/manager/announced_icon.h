// News of the notification area.
#pragma once

#include "platform/kernel/types.h"

namespace platform {

// For an icon that brings news: where the host shows no icons, it tells the person what the tip
// says. A click there is one on the icon.
void announceIcon(HWND window, UINT id);

}  // namespace platform
