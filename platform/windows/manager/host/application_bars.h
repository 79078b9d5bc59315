// Bars that programs keep at the edges of a screen, in front of other windows or in their place.
// The desktop program knows the bars of all programs; the work area of each screen is what they
// leave.
#pragma once

#include "platform/kernel/types.h"

inline constexpr DWORD ABM_NEW = 0;
inline constexpr DWORD ABM_REMOVE = 1;
inline constexpr DWORD ABM_QUERYPOS = 2;
inline constexpr DWORD ABM_SETPOS = 3;
inline constexpr DWORD ABM_GETAUTOHIDEBAR = 7;
inline constexpr DWORD ABM_SETAUTOHIDEBAR = 8;
inline constexpr DWORD ABM_WINDOWPOSCHANGED = 9;

// Posted to a bar as its callback message, in wParam.
inline constexpr UINT ABN_STATECHANGE = 0;
inline constexpr UINT ABN_POSCHANGED = 1;     // another bar or a screen has changed
inline constexpr UINT ABN_FULLSCREENAPP = 2;  // lParam: a window covers a whole screen, or none
inline constexpr UINT ABN_WINDOWARRANGE = 3;

inline constexpr UINT ABE_LEFT = 0;
inline constexpr UINT ABE_TOP = 1;
inline constexpr UINT ABE_RIGHT = 2;
inline constexpr UINT ABE_BOTTOM = 3;

struct APPBARDATA {
  DWORD cbSize;  // not looked at
  HWND hWnd;
  UINT uCallbackMessage;
  UINT uEdge;
  RECT rc;
  LPARAM lParam;
};

// ABM_QUERYPOS gives what the host and other bars leave of the rectangle on its screen.
// ABM_SETPOS gives the rectangle back as it was granted: bars that came earlier keep their place.
// One bar can hide itself at each edge; ABM_GETAUTOHIDEBAR gives its window.
UINT_PTR SHAppBarMessage(DWORD message, APPBARDATA* data);

namespace platform {

struct Monitor;

// Learns of the bars that are there, and of every change from now on.
void followBars();
// Takes from each work area what bars have reserved there.
void leaveRoomForBars(std::vector<Monitor>& monitors, HWND except = {});
// The screens have changed: this program's bars look for their place again.
void screensChanged();
// After a top-level window was moved, shown or hidden: bars make way for one that covers a screen.
void noteCoverage(HWND window, bool covers);
// The window is gone, and with it its bar.
void forgetBar(HWND window);

}  // namespace platform
