// The manager's own view of the settings behind GetSystemMetrics and SystemParametersInfo.
#pragma once

#include <functional>
#include <vector>

#include "platform/kernel/types.h"

namespace platform {

struct SystemSettings {
  bool dragFullWindows = true;
  bool screenSaver = false;
  UINT doubleClickTime = 500;
  UINT hoverTime = 400;
  UINT caretBlinkTime = 530;
  std::vector<UINT> beeps;
};
SystemSettings systemSettings();
void changeSystemSettings(const std::function<void(SystemSettings&)>& change);
void replaceMetric(int index, int value);

RECT workAreaAt(POINT point);  // of the nearest monitor
RECT workAreaOf(HWND window);  // of the monitor that shows most of it, else of the first one
// The middle of that monitor. The pages of a setup stay there when a panel of the host comes.
POINT screenCenterOf(HWND window);
void workAreasChanged();  // tells the windows; maximised ones fill the new areas
bool isOnScreen(const RECT& area);
void beepOnScreen();

}  // namespace platform
