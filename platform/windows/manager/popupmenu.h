// Popup menus on the screen and the loop that works them.
#pragma once

#include "platform/windows/manager/menudata.h"

namespace platform {

inline constexpr char popupMenuClass[] = "#32768";
void registerPopupMenu();

}  // namespace platform
