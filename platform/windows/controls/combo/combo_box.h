// The class "ComboBox", a field with a list below it, and "ComboBoxEx32", whose items have
// pictures. The field of writing and the list are windows of their own: "Edit" and "ComboLBox".
#pragma once

#include "platform/messages/messages.h"
#include "platform/windows/painting/gdi.h"

// The lowest two bits are a number, not flags: CBS_DROPDOWNLIST (3) contains the bits of both
// others, so mask with 3 and compare.
inline constexpr DWORD CBS_SIMPLE = 0x1;
inline constexpr DWORD CBS_DROPDOWN = 0x2;
inline constexpr DWORD CBS_DROPDOWNLIST = 0x3;
inline constexpr DWORD CBS_OWNERDRAWFIXED = 0x10;
inline constexpr DWORD CBS_OWNERDRAWVARIABLE = 0x20;
inline constexpr DWORD CBS_AUTOHSCROLL = 0x40;
inline constexpr DWORD CBS_OEMCONVERT = 0x80;
inline constexpr DWORD CBS_SORT = 0x100;
inline constexpr DWORD CBS_HASSTRINGS = 0x200;
inline constexpr DWORD CBS_NOINTEGRALHEIGHT = 0x400;
inline constexpr DWORD CBS_DISABLENOSCROLL = 0x800;
inline constexpr DWORD CBS_UPPERCASE = 0x2000;
inline constexpr DWORD CBS_LOWERCASE = 0x4000;

// PictureCombo::handle() passes messages from CB_GETEDITSEL to CB_INITSTORAGE to the combo box
// inside unless it has a case of its own. A new message that changes the number or order of items
// needs such a case.
inline constexpr UINT CB_GETEDITSEL = 0x140;
inline constexpr UINT CB_LIMITTEXT = 0x141;
inline constexpr UINT CB_SETEDITSEL = 0x142;
inline constexpr UINT CB_ADDSTRING = 0x143;
inline constexpr UINT CB_DELETESTRING = 0x144;
inline constexpr UINT CB_GETCOUNT = 0x146;
inline constexpr UINT CB_GETCURSEL = 0x147;
inline constexpr UINT CB_GETLBTEXT = 0x148;
inline constexpr UINT CB_GETLBTEXTLEN = 0x149;
inline constexpr UINT CB_INSERTSTRING = 0x14A;
inline constexpr UINT CB_RESETCONTENT = 0x14B;
inline constexpr UINT CB_FINDSTRING = 0x14C;
inline constexpr UINT CB_SELECTSTRING = 0x14D;
inline constexpr UINT CB_SETCURSEL = 0x14E;
inline constexpr UINT CB_SHOWDROPDOWN = 0x14F;
inline constexpr UINT CB_GETITEMDATA = 0x150;
inline constexpr UINT CB_SETITEMDATA = 0x151;
inline constexpr UINT CB_GETDROPPEDCONTROLRECT = 0x152;
inline constexpr UINT CB_SETITEMHEIGHT = 0x153;
inline constexpr UINT CB_GETITEMHEIGHT = 0x154;
inline constexpr UINT CB_SETEXTENDEDUI = 0x155;
inline constexpr UINT CB_GETEXTENDEDUI = 0x156;
inline constexpr UINT CB_GETDROPPEDSTATE = 0x157;
inline constexpr UINT CB_FINDSTRINGEXACT = 0x158;
inline constexpr UINT CB_SETLOCALE = 0x159;
inline constexpr UINT CB_GETLOCALE = 0x15A;
inline constexpr UINT CB_GETTOPINDEX = 0x15B;
inline constexpr UINT CB_SETTOPINDEX = 0x15C;
inline constexpr UINT CB_GETHORIZONTALEXTENT = 0x15D;
inline constexpr UINT CB_SETHORIZONTALEXTENT = 0x15E;
inline constexpr UINT CB_GETDROPPEDWIDTH = 0x15F;
inline constexpr UINT CB_SETDROPPEDWIDTH = 0x160;
inline constexpr UINT CB_INITSTORAGE = 0x161;

inline constexpr int CB_OKAY = 0;
inline constexpr int CB_ERR = -1;

// Codes travel in the upper 16 bits of WM_COMMAND's wParam, so -1 arrives there as 0xFFFF.
inline constexpr int CBN_ERRSPACE = -1;
inline constexpr int CBN_SELCHANGE = 1;
inline constexpr int CBN_DBLCLK = 2;
inline constexpr int CBN_SETFOCUS = 3;
inline constexpr int CBN_KILLFOCUS = 4;
inline constexpr int CBN_EDITCHANGE = 5;
inline constexpr int CBN_EDITUPDATE = 6;
inline constexpr int CBN_DROPDOWN = 7;
inline constexpr int CBN_CLOSEUP = 8;
// When an open list closes, this or CBN_SELENDCANCEL comes first, then CBN_CLOSEUP, and
// CBN_SELCHANGE last if another item was chosen.
inline constexpr int CBN_SELENDOK = 9;
inline constexpr int CBN_SELENDCANCEL = 10;

// The controls inside a combo box.
struct COMBOBOXINFO {
  // The caller must set this to the size of the structure, or GetComboBoxInfo() refuses.
  DWORD cbSize;
  // Both areas are measured from the corner of the combo box's client area.
  RECT rcItem;
  RECT rcButton;
  DWORD stateButton;
  HWND hwndCombo;
  // The edit, or the combo box itself when it has none.
  HWND hwndItem;
  HWND hwndList;
};
BOOL GetComboBoxInfo(HWND combo, COMBOBOXINFO* info);

// ---- ComboBoxEx32 -------------------------------------------------------------------------

inline constexpr const char* WC_COMBOBOXEX = "ComboBoxEx32";
struct COMBOBOXEXITEM {
  // CBEIF_ bits: which members are to be read or filled. The others are left alone.
  UINT mask;
  INT_PTR iItem;  // -1: at the end; with CBEM_GETITEM the text of the field
  LPSTR pszText;
  // Size of the caller's buffer when text is fetched; with 0 no text is written.
  int cchTextMax;
  int iImage;
  int iSelectedImage;
  int iOverlay;
  int iIndent;  // steps of 10 pixels
  LPARAM lParam;
};
inline constexpr UINT CBEIF_TEXT = 0x1;
inline constexpr UINT CBEIF_IMAGE = 0x2;
inline constexpr UINT CBEIF_SELECTEDIMAGE = 0x4;
inline constexpr UINT CBEIF_OVERLAY = 0x8;
inline constexpr UINT CBEIF_INDENT = 0x10;
inline constexpr UINT CBEIF_LPARAM = 0x20;

inline constexpr UINT CBEM_INSERTITEM = WM_USER + 1;
inline constexpr UINT CBEM_SETIMAGELIST = WM_USER + 2;
inline constexpr UINT CBEM_GETIMAGELIST = WM_USER + 3;
inline constexpr UINT CBEM_GETITEM = WM_USER + 4;
inline constexpr UINT CBEM_SETITEM = WM_USER + 5;
// The same number as CB_DELETESTRING, so one case in handle() serves both.
inline constexpr UINT CBEM_DELETEITEM = CB_DELETESTRING;
inline constexpr UINT CBEM_GETCOMBOCONTROL = WM_USER + 6;
inline constexpr UINT CBEM_GETEDITCONTROL = WM_USER + 7;
// Replaces the whole style with wParam, while CBEM_SETEXTENDEDSTYLE takes a mask in wParam and the
// bits in lParam.
inline constexpr UINT CBEM_SETEXSTYLE = WM_USER + 8;
inline constexpr UINT CBEM_GETEXSTYLE = WM_USER + 9;
inline constexpr UINT CBEM_GETEXTENDEDSTYLE = CBEM_GETEXSTYLE;
inline constexpr UINT CBEM_HASEDITCHANGED = WM_USER + 10;
inline constexpr UINT CBEM_SETEXTENDEDSTYLE = WM_USER + 14;
inline constexpr DWORD CBES_EX_NOEDITIMAGE = 0x1;
// Either of these bits lets the edit begin at the left border; only CBES_EX_NOEDITIMAGE also
// leaves the picture out of a field without an edit.
inline constexpr DWORD CBES_EX_NOEDITIMAGEINDENT = 0x2;

// Unsigned wrap-around is intended: read as a signed number this is -800, and CBEN_ENDEDIT is
// -805.
inline constexpr UINT CBEN_FIRST = 0u - 800u;
inline constexpr UINT CBEN_GETDISPINFO = CBEN_FIRST - 0;
inline constexpr UINT CBEN_INSERTITEM = CBEN_FIRST - 1;
inline constexpr UINT CBEN_DELETEITEM = CBEN_FIRST - 2;
inline constexpr UINT CBEN_BEGINEDIT = CBEN_FIRST - 4;
inline constexpr UINT CBEN_ENDEDIT = CBEN_FIRST - 5;
struct NMCOMBOBOXEX {
  // Must stay the first member: the parent gets the header's address and reads the whole structure
  // from it.
  NMHDR hdr;
  COMBOBOXEXITEM ceItem;
};
inline constexpr int CBEMAXSTRLEN = 260;
struct NMCBEENDEDIT {
  // First for the same reason as in NMCOMBOBOXEX.
  NMHDR hdr;
  BOOL fChanged;
  // Index of the item whose text equals the field's, or -1.
  int iNewSelection;
  CHAR szText[CBEMAXSTRLEN];
  // One of the CBENF_ values below.
  int iWhy;
};
inline constexpr int CBENF_KILLFOCUS = 1;
inline constexpr int CBENF_RETURN = 2;
inline constexpr int CBENF_ESCAPE = 3;
inline constexpr int CBENF_DROPDOWN = 4;
