// The class "msctls_statusbar32": panes of text at the lower edge of a frame.
#pragma once

#include "platform/windows/controls/common_control_types.h"

// Declares the class name, styles, messages, pane types and notice of the status bar, as used by
// programs and by the control itself.
inline constexpr const char* STATUSCLASSNAME = "msctls_statusbar32";

inline constexpr DWORD SBARS_SIZEGRIP = 0x100;
inline constexpr DWORD SBARS_TOOLTIPS = 0x800;

// These numbers count only for this class; WM_USER + 1 is RB_INSERTBAND for a rebar.
inline constexpr UINT SB_SETTEXT = WM_USER + 1;
inline constexpr UINT SB_GETTEXT = WM_USER + 2;
inline constexpr UINT SB_GETTEXTLENGTH = WM_USER + 3;
inline constexpr UINT SB_SETPARTS = WM_USER + 4;
inline constexpr UINT SB_GETPARTS = WM_USER + 6;
inline constexpr UINT SB_GETBORDERS = WM_USER + 7;
inline constexpr UINT SB_SETMINHEIGHT = WM_USER + 8;
inline constexpr UINT SB_SIMPLE = WM_USER + 9;
inline constexpr UINT SB_GETRECT = WM_USER + 10;
inline constexpr UINT SB_ISSIMPLE = WM_USER + 14;
inline constexpr UINT SB_SETICON = WM_USER + 15;
inline constexpr UINT SB_SETTIPTEXT = WM_USER + 16;
inline constexpr UINT SB_GETTIPTEXT = WM_USER + 18;
inline constexpr UINT SB_GETICON = WM_USER + 20;
inline constexpr UINT SB_SETBKCOLOR = CCM_SETBKCOLOR;
// The highest index that fits the low byte of SB_SETTEXT's wParam. The SBT_ bits start at 0x100,
// so both can be joined: 0xFF | 0x100 = 0x1FF.
inline constexpr int SB_SIMPLEID = 0xFF;

inline constexpr UINT SBT_NOBORDERS = 0x100;
inline constexpr UINT SBT_POPOUT = 0x200;
inline constexpr UINT SBT_NOTABPARSING = 0x800;
inline constexpr UINT SBT_OWNERDRAW = 0x1000;  // WM_DRAWITEM; the text is the program's own number

inline constexpr UINT SBN_SIMPLEMODECHANGE = SBN_FIRST - 0;
