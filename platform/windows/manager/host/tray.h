// The notification area: the program's icons and what the person does with them.
#pragma once

#include <string>
#include <vector>

#include "platform/kernel/types.h"

namespace platform {

struct TrayEntry {
  HWND window;
  UINT id = 0;
  UINT message = 0;
  HICON icon;
  std::string tip;
};
std::vector<TrayEntry> trayEntries();  // without those of windows that are gone
void sendTrayMouse(const TrayEntry& entry, UINT mouseMessage);
void closeTray();  // on the screen thread, before it ends

}  // namespace platform
