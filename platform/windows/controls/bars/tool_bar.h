// The class "ToolbarWindow32": buttons with pictures and texts that send commands.
#pragma once

#include "platform/windows/controls/common_control_types.h"

// Gives the numbers and structures by which a program and a tool bar talk to each other. The
// program describes buttons in TBBUTTON and steers the bar with TB_* messages; the bar reports
// back with TBN_* notifications and with custom draw, where the program's answer and its changes
// to the structure flow into the painting. Styles and states are bits that are combined. Values
// and field order belong to the platform's binary interface, so neither can be renumbered or
// rearranged.
inline constexpr const char* TOOLBARCLASSNAME = "ToolbarWindow32";

// Styles of the whole bar start at 0x100 because they share the window's style with the CCS_*
// bits, which lie below that.
inline constexpr DWORD TBSTYLE_TOOLTIPS = 0x100;
inline constexpr DWORD TBSTYLE_WRAPABLE = 0x200;
inline constexpr DWORD TBSTYLE_ALTDRAG = 0x400;
inline constexpr DWORD TBSTYLE_FLAT = 0x800;
inline constexpr DWORD TBSTYLE_LIST = 0x1000;
inline constexpr DWORD TBSTYLE_CUSTOMERASE = 0x2000;
inline constexpr DWORD TBSTYLE_TRANSPARENT = 0x8000;
// A separate set, given with TB_SETEXTENDEDSTYLE. In the window's style 0x1 would already mean
// CCS_TOP.
inline constexpr DWORD TBSTYLE_EX_DRAWDDARROWS = 0x1;
// Counts only together with TBSTYLE_LIST: then a button shows its text only if it has
// BTNS_SHOWTEXT.
inline constexpr DWORD TBSTYLE_EX_MIXEDBUTTONS = 0x8;
inline constexpr DWORD TBSTYLE_EX_HIDECLIPPEDBUTTONS = 0x10;

// Of one button
inline constexpr BYTE TBSTYLE_BUTTON = 0x0;
inline constexpr BYTE TBSTYLE_SEP = 0x1;  // iBitmap is its width
inline constexpr BYTE TBSTYLE_CHECK = 0x2;
inline constexpr BYTE TBSTYLE_GROUP = 0x4;
// Both bits, 0x6. A click tests them one by one: the check bit lets the button go down, the group
// bit keeps a second click from raising it.
inline constexpr BYTE TBSTYLE_CHECKGROUP = TBSTYLE_GROUP | TBSTYLE_CHECK;
inline constexpr BYTE TBSTYLE_DROPDOWN = 0x8;
// The button takes its width from its own picture and text instead of the width the others share.
inline constexpr BYTE TBSTYLE_AUTOSIZE = 0x10;
inline constexpr BYTE TBSTYLE_NOPREFIX = 0x20;
inline constexpr BYTE BTNS_SHOWTEXT = 0x40;
// Has its arrow even without TBSTYLE_EX_DRAWDDARROWS, and a press anywhere on it drops down.
inline constexpr BYTE BTNS_WHOLEDROPDOWN = 0x80;
inline constexpr BYTE TBSTATE_CHECKED = 0x1;
inline constexpr BYTE TBSTATE_PRESSED = 0x2;
inline constexpr BYTE TBSTATE_ENABLED = 0x4;
inline constexpr BYTE TBSTATE_HIDDEN = 0x8;
// The picture is drawn as if the button were disabled, though clicks still depend on
// TBSTATE_ENABLED.
inline constexpr BYTE TBSTATE_INDETERMINATE = 0x10;
inline constexpr BYTE TBSTATE_WRAP = 0x20;
inline constexpr BYTE TBSTATE_MARKED = 0x80;

// In memory dwData must lie at a multiple of its own size, so where pointers have 8 bytes the two
// reserved bytes at offset 10 are followed by 4 of padding.
struct TBBUTTON {
  int iBitmap;
  int idCommand;
  BYTE fsState;
  BYTE fsStyle;
  BYTE bReserved[2];
  DWORD_PTR dwData;
  INT_PTR iString;  // a string's number in the bar, a text, or -1
};
// Used for reading and for writing; the TBIF_* bits in dwMask say which fields count.
struct TBBUTTONINFO {
  UINT cbSize;
  DWORD dwMask;
  int idCommand;
  int iImage;
  BYTE fsState;
  BYTE fsStyle;
  WORD cx;
  DWORD_PTR lParam;
  LPSTR pszText;
  int cchText;
};
inline constexpr DWORD TBIF_IMAGE = 0x1;
inline constexpr DWORD TBIF_TEXT = 0x2;
inline constexpr DWORD TBIF_STATE = 0x4;
inline constexpr DWORD TBIF_STYLE = 0x8;
inline constexpr DWORD TBIF_LPARAM = 0x10;
inline constexpr DWORD TBIF_COMMAND = 0x20;
inline constexpr DWORD TBIF_SIZE = 0x40;
// Not a field: it makes the number in the message a position instead of a command.
inline constexpr DWORD TBIF_BYINDEX = 0x80000000;
struct TBADDBITMAP {
  HINSTANCE hInst;  // null: nID is a bitmap's handle
  UINT_PTR nID;
};
struct TBREPLACEBITMAP {
  HINSTANCE hInstOld;
  UINT_PTR nIDOld;
  HINSTANCE hInstNew;
  UINT_PTR nIDNew;
  int nButtons;
};

// Control messages start at WM_USER (0x400), so this one is 0x401. Other window classes use the
// same numbers for other things, so they may go only to a tool bar.
inline constexpr UINT TB_ENABLEBUTTON = WM_USER + 1;
inline constexpr UINT TB_CHECKBUTTON = WM_USER + 2;
inline constexpr UINT TB_PRESSBUTTON = WM_USER + 3;
inline constexpr UINT TB_HIDEBUTTON = WM_USER + 4;
inline constexpr UINT TB_INDETERMINATE = WM_USER + 5;
inline constexpr UINT TB_MARKBUTTON = WM_USER + 6;
inline constexpr UINT TB_ISBUTTONENABLED = WM_USER + 9;
inline constexpr UINT TB_ISBUTTONCHECKED = WM_USER + 10;
inline constexpr UINT TB_ISBUTTONPRESSED = WM_USER + 11;
inline constexpr UINT TB_ISBUTTONHIDDEN = WM_USER + 12;
inline constexpr UINT TB_ISBUTTONINDETERMINATE = WM_USER + 13;
inline constexpr UINT TB_ISBUTTONHIGHLIGHTED = WM_USER + 14;
inline constexpr UINT TB_SETSTATE = WM_USER + 17;
inline constexpr UINT TB_GETSTATE = WM_USER + 18;
inline constexpr UINT TB_ADDBITMAP = WM_USER + 19;
inline constexpr UINT TB_ADDBUTTONS = WM_USER + 20;
inline constexpr UINT TB_INSERTBUTTON = WM_USER + 21;
inline constexpr UINT TB_DELETEBUTTON = WM_USER + 22;
inline constexpr UINT TB_GETBUTTON = WM_USER + 23;
inline constexpr UINT TB_BUTTONCOUNT = WM_USER + 24;
inline constexpr UINT TB_COMMANDTOINDEX = WM_USER + 25;
inline constexpr UINT TB_ADDSTRING = WM_USER + 28;
inline constexpr UINT TB_GETITEMRECT = WM_USER + 29;
inline constexpr UINT TB_BUTTONSTRUCTSIZE = WM_USER + 30;
inline constexpr UINT TB_SETBUTTONSIZE = WM_USER + 31;
inline constexpr UINT TB_SETBITMAPSIZE = WM_USER + 32;
inline constexpr UINT TB_AUTOSIZE = WM_USER + 33;
inline constexpr UINT TB_GETTOOLTIPS = WM_USER + 35;
inline constexpr UINT TB_SETTOOLTIPS = WM_USER + 36;
inline constexpr UINT TB_SETPARENT = WM_USER + 37;
inline constexpr UINT TB_SETROWS = WM_USER + 39;
inline constexpr UINT TB_GETROWS = WM_USER + 40;
inline constexpr UINT TB_GETBITMAPFLAGS = WM_USER + 41;
inline constexpr UINT TB_SETCMDID = WM_USER + 42;
inline constexpr UINT TB_CHANGEBITMAP = WM_USER + 43;
inline constexpr UINT TB_GETBITMAP = WM_USER + 44;
inline constexpr UINT TB_GETBUTTONTEXT = WM_USER + 45;
inline constexpr UINT TB_REPLACEBITMAP = WM_USER + 46;
inline constexpr UINT TB_SETINDENT = WM_USER + 47;
inline constexpr UINT TB_SETIMAGELIST = WM_USER + 48;
inline constexpr UINT TB_GETIMAGELIST = WM_USER + 49;
inline constexpr UINT TB_GETRECT = WM_USER + 51;  // by command
inline constexpr UINT TB_SETHOTIMAGELIST = WM_USER + 52;
inline constexpr UINT TB_GETHOTIMAGELIST = WM_USER + 53;
inline constexpr UINT TB_SETDISABLEDIMAGELIST = WM_USER + 54;
inline constexpr UINT TB_GETDISABLEDIMAGELIST = WM_USER + 55;
inline constexpr UINT TB_SETSTYLE = WM_USER + 56;
inline constexpr UINT TB_GETSTYLE = WM_USER + 57;
inline constexpr UINT TB_GETBUTTONSIZE = WM_USER + 58;
inline constexpr UINT TB_SETBUTTONWIDTH = WM_USER + 59;
inline constexpr UINT TB_SETMAXTEXTROWS = WM_USER + 60;
inline constexpr UINT TB_GETTEXTROWS = WM_USER + 61;
inline constexpr UINT TB_GETBUTTONINFO = WM_USER + 65;
inline constexpr UINT TB_SETBUTTONINFO = WM_USER + 66;
inline constexpr UINT TB_HITTEST = WM_USER + 69;  // below 0: -1 - the nearest button
inline constexpr UINT TB_SETDRAWTEXTFLAGS = WM_USER + 70;
inline constexpr UINT TB_GETHOTITEM = WM_USER + 71;
inline constexpr UINT TB_SETHOTITEM = WM_USER + 72;
inline constexpr UINT TB_SETANCHORHIGHLIGHT = WM_USER + 73;
inline constexpr UINT TB_GETANCHORHIGHLIGHT = WM_USER + 74;
inline constexpr UINT TB_MAPACCELERATOR = WM_USER + 78;
inline constexpr UINT TB_MOVEBUTTON = WM_USER + 82;
inline constexpr UINT TB_GETMAXSIZE = WM_USER + 83;
inline constexpr UINT TB_SETEXTENDEDSTYLE = WM_USER + 84;
inline constexpr UINT TB_GETEXTENDEDSTYLE = WM_USER + 85;
inline constexpr UINT TB_GETPADDING = WM_USER + 86;
inline constexpr UINT TB_SETPADDING = WM_USER + 87;

// TBN_FIRST is -700 held in an unsigned number, so this code is -701 and later ones go further
// down.
inline constexpr UINT TBN_BEGINDRAG = TBN_FIRST - 1;
inline constexpr UINT TBN_ENDDRAG = TBN_FIRST - 2;
inline constexpr UINT TBN_DROPDOWN = TBN_FIRST - 10;       // answered with TBDDRET_*
inline constexpr UINT TBN_HOTITEMCHANGE = TBN_FIRST - 13;  // nonzero: refused
inline constexpr UINT TBN_DELETINGBUTTON = TBN_FIRST - 15;
inline constexpr UINT TBN_GETINFOTIP = TBN_FIRST - 18;
// Zero is also what a program returns for a notification it ignores, so an ignored TBN_DROPDOWN
// counts as dealt with.
inline constexpr LRESULT TBDDRET_DEFAULT = 0;

// TBN_DROPDOWN comes with the button's data and rectangle filled in; for the two drag
// notifications the bar fills only iItem, and the rest is zero.
struct NMTOOLBAR {
  NMHDR hdr;
  int iItem;  // a command
  TBBUTTON tbButton;
  int cchText;
  LPSTR pszText;
  RECT rcButton;
};
// A side without a button has the command 0. As 0 could be a real command, HICF_ENTERING and
// HICF_LEAVING in dwFlags tell the difference.
struct NMTBHOTITEM {
  NMHDR hdr;
  int idOld;
  int idNew;
  DWORD dwFlags;
};
inline constexpr DWORD HICF_OTHER = 0x0;
inline constexpr DWORD HICF_MOUSE = 0x1;
inline constexpr DWORD HICF_ARROWKEYS = 0x2;
inline constexpr DWORD HICF_ENTERING = 0x10;
inline constexpr DWORD HICF_LEAVING = 0x20;
struct NMTBGETINFOTIP {
  NMHDR hdr;
  LPSTR pszText;
  int cchTextMax;
  int iItem;
  LPARAM lParam;
};
// The bar fills this with its defaults before it asks about a button. The painting then takes
// clrText, clrHighlightHotTrack and hbrMonoDither from it as the program left them.
struct NMTBCUSTOMDRAW {
  NMCUSTOMDRAW nmcd;     // dwItemSpec: the command
  HBRUSH hbrMonoDither;  // behind checked buttons
  HBRUSH hbrLines;
  HPEN hpenLines;
  COLORREF clrText;
  COLORREF clrMark;
  COLORREF clrTextHighlight;
  COLORREF clrBtnFace;
  COLORREF clrBtnHighlight;
  COLORREF clrHighlightHotTrack;
  RECT rcText;
  int nStringBkMode;
  int nHLStringBkMode;
};
// These lie above the low 16 bits that hold CDRF_*, so one answer can carry both kinds.
inline constexpr LRESULT TBCDRF_NOEDGES = 0x10000;
inline constexpr LRESULT TBCDRF_HILITEHOTTRACK = 0x20000;
inline constexpr LRESULT TBCDRF_NOOFFSET = 0x40000;
inline constexpr LRESULT TBCDRF_NOETCHEDEFFECT = 0x100000;
