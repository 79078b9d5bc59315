// The class "msctls_updown32": two arrows that change the number in a neighbour, the buddy.
#pragma once

#include "platform/windows/controls/common_control_types.h"

inline constexpr const char* UPDOWN_CLASS = "msctls_updown32";

// Style bits, to be joined with | in the style given to CreateUpDownControl.
inline constexpr DWORD UDS_WRAP = 0x1;
inline constexpr DWORD UDS_SETBUDDYINT = 0x2;
inline constexpr DWORD UDS_ALIGNRIGHT = 0x4;
inline constexpr DWORD UDS_ALIGNLEFT = 0x8;
inline constexpr DWORD UDS_AUTOBUDDY = 0x10;
inline constexpr DWORD UDS_ARROWKEYS = 0x20;
inline constexpr DWORD UDS_HORZ = 0x40;
inline constexpr DWORD UDS_NOTHOUSANDS = 0x80;
inline constexpr DWORD UDS_HOTTRACK = 0x100;

// One stage of the speed-up while an arrow is held: after nSec seconds the step becomes nInc.
struct UDACCEL {
  UINT nSec;
  UINT nInc;
};
inline constexpr UINT UDM_SETRANGE = WM_USER + 101;
inline constexpr UINT UDM_GETRANGE = WM_USER + 102;
inline constexpr UINT UDM_SETPOS = WM_USER + 103;
inline constexpr UINT UDM_GETPOS = WM_USER + 104;  // high word nonzero: the text is no such number
inline constexpr UINT UDM_SETBUDDY = WM_USER + 105;
inline constexpr UINT UDM_GETBUDDY = WM_USER + 106;
inline constexpr UINT UDM_SETACCEL = WM_USER + 107;
inline constexpr UINT UDM_GETACCEL = WM_USER + 108;
inline constexpr UINT UDM_SETBASE = WM_USER + 109;
inline constexpr UINT UDM_GETBASE = WM_USER + 110;
// The older range and position messages carry 16-bit values; these carry a full int, so a limit
// such as 100000 needs them.
inline constexpr UINT UDM_SETRANGE32 = WM_USER + 111;
inline constexpr UINT UDM_GETRANGE32 = WM_USER + 112;
inline constexpr UINT UDM_SETPOS32 = WM_USER + 113;
inline constexpr UINT UDM_GETPOS32 = WM_USER + 114;

inline constexpr UINT UDN_DELTAPOS = UDN_FIRST - 1;  // nonzero: refused
// Sent before the position changes: iPos still holds the old value. With iPos 5 and iDelta 1 the
// control is about to go to 6.
struct NMUPDOWN {
  NMHDR hdr;
  int iPos;
  int iDelta;  // may be changed
};

// The upper limit comes before the lower one. Swapping them is legal and turns the arrows round,
// so the up arrow then lowers the number.
HWND CreateUpDownControl(DWORD style, int x, int y, int width, int height, HWND parent, int id,
                         HINSTANCE instance, HWND buddy, int upper, int lower, int position);
