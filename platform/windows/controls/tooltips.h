// The class "tooltips_class32": small texts that explain what the mouse points at.
#pragma once

#include "platform/windows/controls/common_control_types.h"

// Gives programs and controls the numbers and structures for talking to a tooltip window. A tool
// is described in a TOOLINFO and goes to the tip as the lParam of messages such as TTM_ADDTOOL and
// TTM_UPDATETIPTEXT. News comes back as TTN codes, with a request for text carried in an
// NMTTDISPINFO. A tip that the program places itself is added with TTF_TRACK, then moved with
// TTM_TRACKPOSITION and switched with TTM_TRACKACTIVATE.
inline constexpr const char* TOOLTIPS_CLASS = "tooltips_class32";

inline constexpr DWORD TTS_ALWAYSTIP = 0x1;  // also in windows that are not active
inline constexpr DWORD TTS_NOPREFIX = 0x2;

// hwnd and uId together name a tool, so later messages must repeat the pair given with
// TTM_ADDTOOL. cbSize has to be filled in before sending.
struct TOOLINFO {
  UINT cbSize;
  UINT uFlags;
  HWND hwnd;
  UINT_PTR uId;
  RECT rect;
  HINSTANCE hinst;
  LPSTR lpszText;  // LPSTR_TEXTCALLBACK: TTN_NEEDTEXT asks for it
  LPARAM lParam;
};
inline constexpr UINT TTF_IDISHWND = 0x1;
inline constexpr UINT TTF_CENTERTIP = 0x2;
inline constexpr UINT TTF_SUBCLASS = 0x10;
inline constexpr UINT TTF_TRACK = 0x20;
inline constexpr UINT TTF_ABSOLUTE = 0x80;
inline constexpr UINT TTF_DI_SETITEM = 0x8000;
struct TTHITTESTINFO {
  HWND hwnd;
  POINT pt;
  TOOLINFO ti;
};

inline constexpr UINT TTDT_AUTOMATIC = 0;
inline constexpr UINT TTDT_RESHOW = 1;
inline constexpr UINT TTDT_AUTOPOP = 2;
inline constexpr UINT TTDT_INITIAL = 3;

// Numbers from WM_USER on belong to the window's class: the same value means something else to a
// trackbar or an up-down control.
inline constexpr UINT TTM_ACTIVATE = WM_USER + 1;
inline constexpr UINT TTM_SETDELAYTIME = WM_USER + 3;
inline constexpr UINT TTM_ADDTOOL = WM_USER + 4;
inline constexpr UINT TTM_DELTOOL = WM_USER + 5;
inline constexpr UINT TTM_NEWTOOLRECT = WM_USER + 6;
inline constexpr UINT TTM_RELAYEVENT = WM_USER + 7;  // lParam: a MSG
inline constexpr UINT TTM_GETTOOLINFO = WM_USER + 8;
inline constexpr UINT TTM_SETTOOLINFO = WM_USER + 9;
inline constexpr UINT TTM_HITTEST = WM_USER + 10;
inline constexpr UINT TTM_GETTEXT = WM_USER + 11;
inline constexpr UINT TTM_UPDATETIPTEXT = WM_USER + 12;
inline constexpr UINT TTM_GETTOOLCOUNT = WM_USER + 13;
inline constexpr UINT TTM_ENUMTOOLS = WM_USER + 14;
inline constexpr UINT TTM_GETCURRENTTOOL = WM_USER + 15;
inline constexpr UINT TTM_WINDOWFROMPOINT = WM_USER + 16;
inline constexpr UINT TTM_TRACKACTIVATE = WM_USER + 17;
inline constexpr UINT TTM_TRACKPOSITION = WM_USER + 18;
inline constexpr UINT TTM_SETTIPBKCOLOR = WM_USER + 19;
inline constexpr UINT TTM_SETTIPTEXTCOLOR = WM_USER + 20;
inline constexpr UINT TTM_GETDELAYTIME = WM_USER + 21;
inline constexpr UINT TTM_GETTIPBKCOLOR = WM_USER + 22;
inline constexpr UINT TTM_GETTIPTEXTCOLOR = WM_USER + 23;
inline constexpr UINT TTM_SETMAXTIPWIDTH = WM_USER + 24;
inline constexpr UINT TTM_GETMAXTIPWIDTH = WM_USER + 25;
inline constexpr UINT TTM_SETMARGIN = WM_USER + 26;
inline constexpr UINT TTM_GETMARGIN = WM_USER + 27;
inline constexpr UINT TTM_POP = WM_USER + 28;
inline constexpr UINT TTM_UPDATE = WM_USER + 29;

// The tips ask with the first form.
inline constexpr UINT TTN_GETDISPINFOA = TTN_FIRST - 0;
// Three names for one code, so a switch can list only one of them.
inline constexpr UINT TTN_GETDISPINFO = TTN_GETDISPINFOA;
inline constexpr UINT TTN_NEEDTEXT = TTN_GETDISPINFO;
inline constexpr UINT TTN_SHOW = TTN_FIRST - 1;  // nonzero: the place is the program's choice
inline constexpr UINT TTN_POP = TTN_FIRST - 2;
struct NMTTDISPINFO {
  NMHDR hdr;
  LPSTR lpszText;
  // Room for 79 characters and the closing zero.
  char szText[80];
  HINSTANCE hinst;  // set: lpszText is a string's number
  UINT uFlags;
  LPARAM lParam;
};
using TOOLTIPTEXT = NMTTDISPINFO;
