// The class "ListBox": strings or owner-drawn items, one or more of them selected.
#pragma once

#include "platform/messages/messages.h"
#include "platform/windows/painting/gdi.h"

inline constexpr DWORD LBS_NOTIFY = 0x1;
inline constexpr DWORD LBS_SORT = 0x2;
inline constexpr DWORD LBS_NOREDRAW = 0x4;
inline constexpr DWORD LBS_MULTIPLESEL = 0x8;
inline constexpr DWORD LBS_OWNERDRAWFIXED = 0x10;
inline constexpr DWORD LBS_OWNERDRAWVARIABLE = 0x20;
inline constexpr DWORD LBS_HASSTRINGS = 0x40;
inline constexpr DWORD LBS_USETABSTOPS = 0x80;
inline constexpr DWORD LBS_NOINTEGRALHEIGHT = 0x100;
inline constexpr DWORD LBS_MULTICOLUMN = 0x200;
inline constexpr DWORD LBS_WANTKEYBOARDINPUT = 0x400;
inline constexpr DWORD LBS_EXTENDEDSEL = 0x800;
inline constexpr DWORD LBS_DISABLENOSCROLL = 0x1000;
inline constexpr DWORD LBS_NODATA = 0x2000;
inline constexpr DWORD LBS_NOSEL = 0x4000;
inline constexpr DWORD LBS_STANDARD = LBS_NOTIFY | LBS_SORT | WS_VSCROLL | WS_BORDER;

inline constexpr UINT LB_ADDSTRING = 0x180;
inline constexpr UINT LB_INSERTSTRING = 0x181;
inline constexpr UINT LB_DELETESTRING = 0x182;
inline constexpr UINT LB_SELITEMRANGEEX = 0x183;
inline constexpr UINT LB_RESETCONTENT = 0x184;
inline constexpr UINT LB_SETSEL = 0x185;
inline constexpr UINT LB_SETCURSEL = 0x186;
inline constexpr UINT LB_GETSEL = 0x187;
inline constexpr UINT LB_GETCURSEL = 0x188;
inline constexpr UINT LB_GETTEXT = 0x189;
inline constexpr UINT LB_GETTEXTLEN = 0x18A;
inline constexpr UINT LB_GETCOUNT = 0x18B;
inline constexpr UINT LB_SELECTSTRING = 0x18C;
inline constexpr UINT LB_GETTOPINDEX = 0x18E;
inline constexpr UINT LB_FINDSTRING = 0x18F;
inline constexpr UINT LB_GETSELCOUNT = 0x190;
inline constexpr UINT LB_GETSELITEMS = 0x191;
inline constexpr UINT LB_SETTABSTOPS = 0x192;
inline constexpr UINT LB_GETHORIZONTALEXTENT = 0x193;
inline constexpr UINT LB_SETHORIZONTALEXTENT = 0x194;
inline constexpr UINT LB_SETCOLUMNWIDTH = 0x195;
inline constexpr UINT LB_SETTOPINDEX = 0x197;
inline constexpr UINT LB_GETITEMRECT = 0x198;
inline constexpr UINT LB_GETITEMDATA = 0x199;
inline constexpr UINT LB_SETITEMDATA = 0x19A;
inline constexpr UINT LB_SELITEMRANGE = 0x19B;
inline constexpr UINT LB_SETANCHORINDEX = 0x19C;
inline constexpr UINT LB_GETANCHORINDEX = 0x19D;
inline constexpr UINT LB_SETCARETINDEX = 0x19E;
inline constexpr UINT LB_GETCARETINDEX = 0x19F;
inline constexpr UINT LB_SETITEMHEIGHT = 0x1A0;
inline constexpr UINT LB_GETITEMHEIGHT = 0x1A1;
inline constexpr UINT LB_FINDSTRINGEXACT = 0x1A2;
inline constexpr UINT LB_SETLOCALE = 0x1A5;
inline constexpr UINT LB_GETLOCALE = 0x1A6;
inline constexpr UINT LB_SETCOUNT = 0x1A7;
inline constexpr UINT LB_INITSTORAGE = 0x1A8;
inline constexpr UINT LB_ITEMFROMPOINT = 0x1A9;

inline constexpr int LB_OKAY = 0;
inline constexpr int LB_ERR = -1;

inline constexpr int LBN_SELCHANGE = 1;
inline constexpr int LBN_DBLCLK = 2;
inline constexpr int LBN_SETFOCUS = 4;
inline constexpr int LBN_KILLFOCUS = 5;
