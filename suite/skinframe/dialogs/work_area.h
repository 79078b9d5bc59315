// What the host's panels leave free of the monitor that shows a window, or most of it.
#pragma once

#include "platform/windows/framework/framework.h"

inline CRect workAreaAround(const CWnd& window) {
  MONITORINFO monitor{};
  monitor.cbSize = sizeof monitor;
  GetMonitorInfo(MonitorFromWindow(window.m_hWnd, MONITOR_DEFAULTTONEAREST), &monitor);
  return monitor.rcWork;
}
