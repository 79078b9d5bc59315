// Sizes, settings and screens. A test may replace any of them (see test.h).
#pragma once

#include <vector>

#include "platform/messages/messages.h"
#include "platform/windows/painting/gdi.h"

// Declares the part of the Windows API that describes the desktop rather than one window: metrics,
// system parameters, monitors, beeps and notification icons. A caller picks a value by its index
// or action, and a structure carries the larger results. The numbers and the layouts are those of
// Windows, so programs that pass them as plain integers or raw memory still fit. Screens have a
// second, simpler form in the platform namespace: a list of areas, which the window manager reads
// and which tests replace.
enum SystemMetric : int {
  SM_CXSCREEN = 0,
  SM_CYSCREEN = 1,
  SM_CXVSCROLL = 2,
  SM_CYHSCROLL = 3,
  SM_CYCAPTION = 4,
  SM_CXBORDER = 5,
  SM_CYBORDER = 6,
  SM_CXDLGFRAME = 7,
  // The same index under a second name, as with the frame sizes at 32 and 33. A switch can't have
  // both names as cases.
  SM_CXFIXEDFRAME = 7,
  SM_CYDLGFRAME = 8,
  SM_CYFIXEDFRAME = 8,
  SM_CYVTHUMB = 9,
  SM_CXHTHUMB = 10,
  SM_CXICON = 11,
  SM_CYICON = 12,
  SM_CXCURSOR = 13,
  SM_CYCURSOR = 14,
  SM_CYMENU = 15,
  SM_CXFULLSCREEN = 16,
  SM_CYFULLSCREEN = 17,
  SM_MOUSEPRESENT = 19,
  SM_CYVSCROLL = 20,
  SM_CXHSCROLL = 21,
  SM_DEBUG = 22,
  SM_SWAPBUTTON = 23,
  SM_CXMIN = 28,
  SM_CYMIN = 29,
  SM_CXSIZE = 30,
  SM_CYSIZE = 31,
  SM_CXFRAME = 32,
  SM_CXSIZEFRAME = 32,
  SM_CYFRAME = 33,
  SM_CYSIZEFRAME = 33,
  SM_CXMINTRACK = 34,
  SM_CYMINTRACK = 35,
  SM_CXDOUBLECLK = 36,
  SM_CYDOUBLECLK = 37,
  SM_CXICONSPACING = 38,
  SM_CYICONSPACING = 39,
  SM_MENUDROPALIGNMENT = 40,
  SM_PENWINDOWS = 41,
  SM_DBCSENABLED = 42,
  SM_CMOUSEBUTTONS = 43,
  SM_SECURE = 44,
  SM_CXEDGE = 45,
  SM_CYEDGE = 46,
  SM_CXMINSPACING = 47,
  SM_CYMINSPACING = 48,
  SM_CXSMICON = 49,
  SM_CYSMICON = 50,
  SM_CYSMCAPTION = 51,
  SM_CXSMSIZE = 52,
  SM_CYSMSIZE = 53,
  SM_CXMENUSIZE = 54,
  SM_CYMENUSIZE = 55,
  SM_ARRANGE = 56,
  SM_CXMINIMIZED = 57,
  SM_CYMINIMIZED = 58,
  SM_CXMAXTRACK = 59,
  SM_CYMAXTRACK = 60,
  SM_CXMAXIMIZED = 61,
  SM_CYMAXIMIZED = 62,
  SM_NETWORK = 63,
  SM_CLEANBOOT = 67,
  SM_CXDRAG = 68,
  SM_CYDRAG = 69,
  SM_SHOWSOUNDS = 70,
  SM_CXMENUCHECK = 71,
  SM_CYMENUCHECK = 72,
  SM_SLOWMACHINE = 73,
  SM_MIDEASTENABLED = 74,
  SM_MOUSEWHEELPRESENT = 75,
  SM_XVIRTUALSCREEN = 76,
  SM_YVIRTUALSCREEN = 77,
  SM_CXVIRTUALSCREEN = 78,
  SM_CYVIRTUALSCREEN = 79,
  SM_CMONITORS = 80,
  SM_SAMEDISPLAYFORMAT = 81,
  SM_REMOTESESSION = 0x1000,
};
int GetSystemMetrics(int index);
// The window that has such a client area. A menu bar counts as one line.
BOOL AdjustWindowRectEx(RECT* area, DWORD style, BOOL menu, DWORD exStyle);

inline constexpr UINT SPI_GETBEEP = 1;
inline constexpr UINT SPI_GETBORDER = 5;
inline constexpr UINT SPI_GETKEYBOARDSPEED = 10;
inline constexpr UINT SPI_GETSCREENSAVETIMEOUT = 14;
inline constexpr UINT SPI_GETSCREENSAVEACTIVE = 16;
inline constexpr UINT SPI_SETSCREENSAVEACTIVE = 17;
inline constexpr UINT SPI_SETDESKWALLPAPER = 20;
inline constexpr UINT SPI_GETKEYBOARDDELAY = 22;
inline constexpr UINT SPI_GETICONTITLEWRAP = 25;
inline constexpr UINT SPI_GETMENUDROPALIGNMENT = 27;
inline constexpr UINT SPI_GETICONTITLELOGFONT = 31;
inline constexpr UINT SPI_SETDOUBLECLICKTIME = 32;
// Setter and getter have no fixed order: here 37 sets and 38 gets, while for the screen saver 16
// gets and 17 sets. Don't derive one from the other.
inline constexpr UINT SPI_SETDRAGFULLWINDOWS = 37;
inline constexpr UINT SPI_GETDRAGFULLWINDOWS = 38;
inline constexpr UINT SPI_GETNONCLIENTMETRICS = 41;
inline constexpr UINT SPI_SETWORKAREA = 47;
inline constexpr UINT SPI_GETWORKAREA = 48;
inline constexpr UINT SPI_GETKEYBOARDPREF = 68;
inline constexpr UINT SPI_GETSCREENREADER = 70;
inline constexpr UINT SPI_GETFONTSMOOTHING = 74;
inline constexpr UINT SPI_SETFONTSMOOTHING = 75;
inline constexpr UINT SPI_GETSNAPTODEFBUTTON = 95;
inline constexpr UINT SPI_GETMOUSEHOVERTIME = 102;
inline constexpr UINT SPI_GETWHEELSCROLLLINES = 104;
inline constexpr UINT SPI_GETMENUSHOWDELAY = 106;
inline constexpr UINT SPI_GETFOREGROUNDLOCKTIMEOUT = 0x2000;
inline constexpr UINT SPI_SETFOREGROUNDLOCKTIMEOUT = 0x2001;
// A flag for the last argument of SystemParametersInfo, not an action.
inline constexpr UINT SPIF_SENDCHANGE = 2;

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
// Ten 4-byte numbers and five LOGFONTs of 60 bytes: 40 + 300 = 340. Programs pass this size in
// cbSize, so a field that grows or moves breaks them.
static_assert(sizeof(NONCLIENTMETRICS) == 340);
// The action decides what `data` points to: a RECT for SPI_GETWORKAREA, a NONCLIENTMETRICS for
// SPI_GETNONCLIENTMETRICS. The compiler can't check that they match.
BOOL SystemParametersInfo(UINT action, UINT parameter, LPVOID data, UINT change);

struct MONITORINFO {
  DWORD cbSize;
  RECT rcMonitor;
  RECT rcWork;
  DWORD dwFlags;
};
inline constexpr DWORD MONITORINFOF_PRIMARY = 1;
// These three say what a MonitorFrom... call returns when nothing matches: null, the primary
// monitor or the nearest one.
inline constexpr DWORD MONITOR_DEFAULTTONULL = 0;
inline constexpr DWORD MONITOR_DEFAULTTOPRIMARY = 1;
inline constexpr DWORD MONITOR_DEFAULTTONEAREST = 2;
HMONITOR MonitorFromPoint(POINT position, DWORD otherwise);
HMONITOR MonitorFromRect(const RECT* area, DWORD otherwise);
HMONITOR MonitorFromWindow(HWND window, DWORD otherwise);
BOOL GetMonitorInfo(HMONITOR monitor, MONITORINFO* info);

BOOL MessageBeep(UINT type);

// Notification area.
struct NOTIFYICONDATA {
  DWORD cbSize;
  HWND hWnd;
  UINT uID;
  UINT uFlags;
  UINT uCallbackMessage;
  HICON hIcon;
  // Inside the structure, not a pointer; the text and its final zero share the 64 bytes.
  CHAR szTip[64];
};
// Six fields of 4 bytes and the tip: 24 + 64 = 88. This holds only while HWND and HICON take 4
// bytes each.
static_assert(sizeof(NOTIFYICONDATA) == 88);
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
  // The area without the bars. It equals `area` when nothing takes space, as after setScreen() in
  // the tests.
  RECT workArea{};
};
// The window manager takes front() as the primary screen without asking for the size, so the list
// needs at least one entry and its order counts.
std::vector<Monitor> monitors(HWND withoutBar = {});  // as if that bar were not there
void setMonitors(std::vector<Monitor> list);          // tells every window with WM_SETTINGCHANGE

}  // namespace platform
