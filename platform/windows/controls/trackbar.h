// The class "msctls_trackbar32": a thumb on a channel. It tells with WM_HSCROLL or WM_VSCROLL.
#pragma once

#include "platform/windows/controls/common_control_types.h"

// Holds what a program needs to create a trackbar and talk to it. Style bits set its look, TBM
// messages set and read its state, and TB codes come back in the low word of wParam when the user
// moves the thumb. The TBCD numbers tell a custom-draw handler which part is being painted.
inline constexpr const char* TRACKBAR_CLASS = "msctls_trackbar32";

// The zero styles are defaults and can't be tested as bits: a bar is horizontal when TBS_VERT is
// missing.
inline constexpr DWORD TBS_HORZ = 0x0;
inline constexpr DWORD TBS_BOTTOM = 0x0;
inline constexpr DWORD TBS_RIGHT = 0x0;
inline constexpr DWORD TBS_AUTOTICKS = 0x1;
inline constexpr DWORD TBS_VERT = 0x2;
inline constexpr DWORD TBS_TOP = 0x4;
// The same bit as TBS_TOP, since turning the bar makes its top side the left one.
inline constexpr DWORD TBS_LEFT = 0x4;
inline constexpr DWORD TBS_BOTH = 0x8;
inline constexpr DWORD TBS_NOTICKS = 0x10;
inline constexpr DWORD TBS_ENABLESELRANGE = 0x20;
inline constexpr DWORD TBS_FIXEDLENGTH = 0x40;
inline constexpr DWORD TBS_NOTHUMB = 0x80;
inline constexpr DWORD TBS_TOOLTIPS = 0x100;

inline constexpr UINT TBM_GETPOS = WM_USER + 0;
inline constexpr UINT TBM_GETRANGEMIN = WM_USER + 1;
inline constexpr UINT TBM_GETRANGEMAX = WM_USER + 2;
// Indexes leave out both ends: 0 is the entry after the minimum.
inline constexpr UINT TBM_GETTIC = WM_USER + 3;
inline constexpr UINT TBM_SETTIC = WM_USER + 4;
inline constexpr UINT TBM_SETPOS = WM_USER + 5;
// Packs both ends into lParam as signed 16-bit words, the minimum in the low one. Larger numbers
// need the two messages below.
inline constexpr UINT TBM_SETRANGE = WM_USER + 6;
inline constexpr UINT TBM_SETRANGEMIN = WM_USER + 7;
inline constexpr UINT TBM_SETRANGEMAX = WM_USER + 8;
inline constexpr UINT TBM_CLEARTICS = WM_USER + 9;
inline constexpr UINT TBM_SETSEL = WM_USER + 10;
inline constexpr UINT TBM_SETSELSTART = WM_USER + 11;
inline constexpr UINT TBM_SETSELEND = WM_USER + 12;
inline constexpr UINT TBM_GETTICPOS = WM_USER + 15;
inline constexpr UINT TBM_GETNUMTICS = WM_USER + 16;
inline constexpr UINT TBM_GETSELSTART = WM_USER + 17;
inline constexpr UINT TBM_GETSELEND = WM_USER + 18;
inline constexpr UINT TBM_CLEARSEL = WM_USER + 19;
inline constexpr UINT TBM_SETTICFREQ = WM_USER + 20;
inline constexpr UINT TBM_SETPAGESIZE = WM_USER + 21;
inline constexpr UINT TBM_GETPAGESIZE = WM_USER + 22;
inline constexpr UINT TBM_SETLINESIZE = WM_USER + 23;
inline constexpr UINT TBM_GETLINESIZE = WM_USER + 24;
inline constexpr UINT TBM_GETTHUMBRECT = WM_USER + 25;
inline constexpr UINT TBM_GETCHANNELRECT = WM_USER + 26;
inline constexpr UINT TBM_SETTHUMBLENGTH = WM_USER + 27;
inline constexpr UINT TBM_GETTHUMBLENGTH = WM_USER + 28;
inline constexpr UINT TBM_SETTOOLTIPS = WM_USER + 29;
inline constexpr UINT TBM_GETTOOLTIPS = WM_USER + 30;
inline constexpr UINT TBM_SETTIPSIDE = WM_USER + 31;
inline constexpr UINT TBM_SETBUDDY = WM_USER + 32;
inline constexpr UINT TBM_GETBUDDY = WM_USER + 33;

// Codes of its scroll messages
inline constexpr int TB_LINEUP = 0;
inline constexpr int TB_LINEDOWN = 1;
inline constexpr int TB_PAGEUP = 2;
inline constexpr int TB_PAGEDOWN = 3;
// This code and TB_THUMBTRACK carry the position in the high word. After the others, ask with
// TBM_GETPOS.
inline constexpr int TB_THUMBPOSITION = 4;
inline constexpr int TB_THUMBTRACK = 5;
inline constexpr int TB_TOP = 6;
inline constexpr int TB_BOTTOM = 7;
inline constexpr int TB_ENDTRACK = 8;

// Parts of NM_CUSTOMDRAW, in dwItemSpec
inline constexpr DWORD_PTR TBCD_TICS = 1;
inline constexpr DWORD_PTR TBCD_THUMB = 2;
inline constexpr DWORD_PTR TBCD_CHANNEL = 3;
