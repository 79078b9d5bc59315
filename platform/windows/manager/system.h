// Sizes, settings and screens. A test may replace any of them (see test.h).
#pragma once

#include <vector>

#include "platform/messages/messages.h"
#include "platform/windows/painting/gdi.h"

int GetSystemMetrics(int index);

struct NONCLIENTMETRICS {
  UINT cbSize;
  int iBorderWidth;
  int iScrollWidth;
  int iScrollHeight;
  int iCaptionWidth;
  int iCaptionHeight;
  LOGFONT lfCaptionFont;
  int iSmCaptionWidth;
  int iSmCaptionHeight;
  LOGFONT lfSmCaptionFont;
  int iMenuWidth;
  int iMenuHeight;
  LOGFONT lfMenuFont;
  LOGFONT lfStatusFont;
  LOGFONT lfMessageFont;
};
static_assert(sizeof(NONCLIENTMETRICS) == 340);
BOOL SystemParametersInfo(UINT action, UINT parameter, LPVOID data, UINT change);

struct MONITORINFO {
  DWORD cbSize;
  RECT rcMonitor;
  RECT rcWork;
  DWORD dwFlags;
};
using LPMONITORINFO = MONITORINFO*;
inline constexpr DWORD MONITORINFOF_PRIMARY = 1;
inline constexpr DWORD MONITOR_DEFAULTTONULL = 0;
inline constexpr DWORD MONITOR_DEFAULTTOPRIMARY = 1;
inline constexpr DWORD MONITOR_DEFAULTTONEAREST = 2;
HMONITOR MonitorFromPoint(POINT position, DWORD otherwise);
HMONITOR MonitorFromRect(const RECT* area, DWORD otherwise);
HMONITOR MonitorFromWindow(HWND window, DWORD otherwise);
BOOL GetMonitorInfo(HMONITOR monitor, MONITORINFO* info);
using MONITORENUMPROC = BOOL (*)(HMONITOR monitor, HDC context, RECT* area, LPARAM parameter);
BOOL EnumDisplayMonitors(HDC context, const RECT* clip, MONITORENUMPROC procedure,
                         LPARAM parameter);

BOOL MessageBeep(UINT type);

// Notification area.
struct NOTIFYICONDATA {
  DWORD cbSize;
  HWND hWnd;
  UINT uID;
  UINT uFlags;
  UINT uCallbackMessage;
  HICON hIcon;
  CHAR szTip[64];
};
static_assert(sizeof(NOTIFYICONDATA) == 88);
using PNOTIFYICONDATA = NOTIFYICONDATA*;
inline constexpr DWORD NIM_ADD = 0;
inline constexpr DWORD NIM_MODIFY = 1;
inline constexpr DWORD NIM_DELETE = 2;
inline constexpr UINT NIF_MESSAGE = 1;
inline constexpr UINT NIF_ICON = 2;
inline constexpr UINT NIF_TIP = 4;
BOOL Shell_NotifyIcon(DWORD message, const NOTIFYICONDATA* data);

namespace platform {

// The monitors of this desktop, primary first. The screen thread sets them from the real
// screens; application bars and tests may change the work areas.
struct Monitor {
  RECT area{};
  RECT workArea{};
};
std::vector<Monitor> monitors();
void setMonitors(std::vector<Monitor> list);  // tells every window with WM_SETTINGCHANGE

}  // namespace platform
