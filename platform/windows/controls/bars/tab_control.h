// The class "SysTabControl32": tabs, or buttons, above the pages that they choose.
#pragma once

#include "platform/windows/controls/common_control_types.h"

// Names the tab control's window class and gives the numbers and structures that a program and the
// control exchange. Styles are set on the window. Requests go to the control as messages counted
// up from TCM_FIRST, with TCITEM or TCHITTESTINFO passed by pointer. News comes back to the parent
// as WM_NOTIFY codes counted down from TCN_FIRST. The values are part of the Windows interface, so
// programs rely on them as they stand.
inline constexpr const char* WC_TABCONTROL = "SysTabControl32";

// Zero styles can't be tested with &: tabs means that TCS_BUTTONS is absent, a single line that
// TCS_MULTILINE is absent.
inline constexpr DWORD TCS_TABS = 0x0;
inline constexpr DWORD TCS_SINGLELINE = 0x0;
inline constexpr DWORD TCS_SCROLLOPPOSITE = 0x1;
inline constexpr DWORD TCS_BOTTOM = 0x2;
// Shares its bit with TCS_BOTTOM; TCS_VERTICAL decides which is meant, so 0x82 puts the tabs on
// the right.
inline constexpr DWORD TCS_RIGHT = 0x2;
inline constexpr DWORD TCS_MULTISELECT = 0x4;
inline constexpr DWORD TCS_FLATBUTTONS = 0x8;
inline constexpr DWORD TCS_FORCEICONLEFT = 0x10;
inline constexpr DWORD TCS_FORCELABELLEFT = 0x20;
inline constexpr DWORD TCS_HOTTRACK = 0x40;
inline constexpr DWORD TCS_VERTICAL = 0x80;
inline constexpr DWORD TCS_BUTTONS = 0x100;
inline constexpr DWORD TCS_MULTILINE = 0x200;
inline constexpr DWORD TCS_FIXEDWIDTH = 0x400;
inline constexpr DWORD TCS_RAGGEDRIGHT = 0x800;
inline constexpr DWORD TCS_FOCUSONBUTTONDOWN = 0x1000;
inline constexpr DWORD TCS_OWNERDRAWFIXED = 0x2000;
inline constexpr DWORD TCS_TOOLTIPS = 0x4000;
inline constexpr DWORD TCS_FOCUSNEVER = 0x8000;

// The mask tells which other fields count. cchTextMax is the room in pszText and matters only when
// text is read back.
struct TCITEM {
  UINT mask;
  DWORD dwState;
  DWORD dwStateMask;
  LPSTR pszText;
  int cchTextMax;
  int iImage;
  LPARAM lParam;
};
inline constexpr UINT TCIF_TEXT = 0x1;
inline constexpr UINT TCIF_IMAGE = 0x2;
inline constexpr UINT TCIF_PARAM = 0x8;
inline constexpr UINT TCIF_STATE = 0x10;
inline constexpr DWORD TCIS_BUTTONPRESSED = 0x1;
inline constexpr DWORD TCIS_HIGHLIGHTED = 0x2;
// The caller fills in pt; the control answers with the tab's index and sets flags.
struct TCHITTESTINFO {
  POINT pt;
  UINT flags;
};
inline constexpr UINT TCHT_NOWHERE = 0x1;
inline constexpr UINT TCHT_ONITEMICON = 0x2;
inline constexpr UINT TCHT_ONITEMLABEL = 0x4;

// Messages are fixed offsets from here: TCM_SETCURSEL is 0x1300 + 12 = 0x130C.
inline constexpr UINT TCM_FIRST = 0x1300;
inline constexpr UINT TCM_GETIMAGELIST = TCM_FIRST + 2;
inline constexpr UINT TCM_SETIMAGELIST = TCM_FIRST + 3;
inline constexpr UINT TCM_GETITEMCOUNT = TCM_FIRST + 4;
inline constexpr UINT TCM_GETITEM = TCM_FIRST + 5;
inline constexpr UINT TCM_SETITEM = TCM_FIRST + 6;
inline constexpr UINT TCM_INSERTITEM = TCM_FIRST + 7;
inline constexpr UINT TCM_DELETEITEM = TCM_FIRST + 8;
inline constexpr UINT TCM_DELETEALLITEMS = TCM_FIRST + 9;
inline constexpr UINT TCM_GETITEMRECT = TCM_FIRST + 10;
inline constexpr UINT TCM_GETCURSEL = TCM_FIRST + 11;
inline constexpr UINT TCM_SETCURSEL = TCM_FIRST + 12;  // tells nobody
inline constexpr UINT TCM_HITTEST = TCM_FIRST + 13;
inline constexpr UINT TCM_SETITEMEXTRA = TCM_FIRST + 14;
inline constexpr UINT TCM_ADJUSTRECT = TCM_FIRST + 40;  // wParam: from the page to the window
inline constexpr UINT TCM_SETITEMSIZE = TCM_FIRST + 41;
inline constexpr UINT TCM_REMOVEIMAGE = TCM_FIRST + 42;
inline constexpr UINT TCM_SETPADDING = TCM_FIRST + 43;
inline constexpr UINT TCM_GETROWCOUNT = TCM_FIRST + 44;
inline constexpr UINT TCM_GETTOOLTIPS = TCM_FIRST + 45;
inline constexpr UINT TCM_SETTOOLTIPS = TCM_FIRST + 46;
inline constexpr UINT TCM_GETCURFOCUS = TCM_FIRST + 47;
inline constexpr UINT TCM_SETCURFOCUS = TCM_FIRST + 48;
inline constexpr UINT TCM_SETMINTABWIDTH = TCM_FIRST + 49;
inline constexpr UINT TCM_DESELECTALL = TCM_FIRST + 50;
inline constexpr UINT TCM_HIGHLIGHTITEM = TCM_FIRST + 51;
inline constexpr UINT TCM_SETEXTENDEDSTYLE = TCM_FIRST + 52;
inline constexpr UINT TCM_GETEXTENDEDSTYLE = TCM_FIRST + 53;

inline constexpr UINT TCN_KEYDOWN = TCN_FIRST - 0;
inline constexpr UINT TCN_SELCHANGE = TCN_FIRST - 1;
// Sent before the selection changes, while TCN_SELCHANGE follows it.
inline constexpr UINT TCN_SELCHANGING = TCN_FIRST - 2;  // nonzero: refused
inline constexpr UINT TCN_FOCUSCHANGE = TCN_FIRST - 4;
// The header comes first so that the NMHDR pointer of WM_NOTIFY can be cast to this type.
struct NMTCKEYDOWN {
  NMHDR hdr;
  WORD wVKey;
  UINT flags;
};
