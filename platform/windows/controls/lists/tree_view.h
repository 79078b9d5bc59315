// The class "SysTreeView32": items that open into more items. Item handles are numbers; that of a
// deleted item leads nowhere.
#pragma once

#include "platform/windows/controls/common_control_types.h"

inline constexpr const char* WC_TREEVIEW = "SysTreeView32";

inline constexpr DWORD TVS_HASBUTTONS = 0x1;
inline constexpr DWORD TVS_HASLINES = 0x2;
// Lets lines and buttons reach the top-level items as well, which otherwise show neither.
inline constexpr DWORD TVS_LINESATROOT = 0x4;
inline constexpr DWORD TVS_EDITLABELS = 0x8;
inline constexpr DWORD TVS_DISABLEDRAGDROP = 0x10;
inline constexpr DWORD TVS_SHOWSELALWAYS = 0x20;
inline constexpr DWORD TVS_RTLREADING = 0x40;
inline constexpr DWORD TVS_NOTOOLTIPS = 0x80;
// With this style insert() gives state image 1, the empty box, to an item that brings no state
// image of its own.
inline constexpr DWORD TVS_CHECKBOXES = 0x100;
inline constexpr DWORD TVS_TRACKSELECT = 0x200;
// select() opens the newly selected item only when the mouse chose it, and sends TVN_SINGLEEXPAND
// just before.
inline constexpr DWORD TVS_SINGLEEXPAND = 0x400;
inline constexpr DWORD TVS_INFOTIP = 0x800;
inline constexpr DWORD TVS_FULLROWSELECT = 0x1000;
inline constexpr DWORD TVS_NOSCROLL = 0x2000;
inline constexpr DWORD TVS_NONEVENHEIGHT = 0x4000;
inline constexpr DWORD TVS_NOHSCROLL = 0x8000;

// These four lie at the far end of the numbers, away from real items, which count up from 0x10001.
// find() turns TVI_ROOT into the hidden root; the other three make sense only as hInsertAfter.
inline constexpr HTREEITEM TVI_ROOT{0xFFFF0000u};
inline constexpr HTREEITEM TVI_FIRST{0xFFFF0001u};
inline constexpr HTREEITEM TVI_LAST{0xFFFF0002u};
inline constexpr HTREEITEM TVI_SORT{0xFFFF0003u};

// The mask names the fields that count. On reading, fields it leaves out stay as the caller set
// them, except state, which is filled in anyway.
struct TVITEM {
  UINT mask;
  HTREEITEM hItem;
  UINT state;
  // Where a bit is 0 here, the item keeps its own bit, whatever state says.
  UINT stateMask;
  // LPSTR_TEXTCALLBACK in place of a real pointer makes the tree ask for the text through
  // TVN_GETDISPINFO.
  LPSTR pszText;
  int cchTextMax;
  int iImage;
  int iSelectedImage;
  int cChildren;  // 1: shows a button though there are no children yet
  LPARAM lParam;
};
// The fields up to lParam must keep the order and types of TVITEM, because insert() reads the
// union as a TVITEM whichever member the caller filled.
struct TVITEMEX {
  UINT mask;
  HTREEITEM hItem;
  UINT state;
  UINT stateMask;
  LPSTR pszText;
  int cchTextMax;
  int iImage;
  int iSelectedImage;
  int cChildren;
  LPARAM lParam;
  int iIntegral;
};
inline constexpr UINT TVIF_TEXT = 0x1;
inline constexpr UINT TVIF_IMAGE = 0x2;
inline constexpr UINT TVIF_PARAM = 0x4;
inline constexpr UINT TVIF_STATE = 0x8;
inline constexpr UINT TVIF_HANDLE = 0x10;
inline constexpr UINT TVIF_SELECTEDIMAGE = 0x20;
inline constexpr UINT TVIF_CHILDREN = 0x40;
// Set by the parent in its answer to TVN_GETDISPINFO: the tree then stores the answer in the item
// and stops asking for that field.
inline constexpr UINT TVIF_DI_SETITEM = 0x1000;
// Derived from the one selected handle rather than kept in the item, so two items can't both carry
// it.
inline constexpr UINT TVIS_SELECTED = 0x2;
inline constexpr UINT TVIS_CUT = 0x4;
inline constexpr UINT TVIS_DROPHILITED = 0x8;
inline constexpr UINT TVIS_BOLD = 0x10;
inline constexpr UINT TVIS_EXPANDED = 0x20;
// Set at the first opening. While it is set, opening and closing by the program goes untold;
// TVE_COLLAPSERESET or the loss of the last child clears it.
inline constexpr UINT TVIS_EXPANDEDONCE = 0x40;
inline constexpr UINT TVIS_OVERLAYMASK = 0xF00;
// Four bits that hold a number, not flags: image 2 is 2 << 12 = 0x2000, and 0 means no state
// image.
inline constexpr UINT TVIS_STATEIMAGEMASK = 0xF000;
inline constexpr int I_CHILDRENCALLBACK = -1;

struct TVINSERTSTRUCT {
  HTREEITEM hParent;
  HTREEITEM hInsertAfter;
  union {
    TVITEMEX itemex;
    TVITEM item;
  };
  // itemex is the longer member of the union, so clearing it clears item too.
  TVINSERTSTRUCT() : hParent(), hInsertAfter(), itemex() {}
};
using LPTVINSERTSTRUCT = TVINSERTSTRUCT*;
struct TVHITTESTINFO {
  POINT pt;
  UINT flags;
  HTREEITEM hItem;
};
inline constexpr UINT TVHT_NOWHERE = 0x1;
inline constexpr UINT TVHT_ONITEMICON = 0x2;
inline constexpr UINT TVHT_ONITEMLABEL = 0x4;
inline constexpr UINT TVHT_ONITEMINDENT = 0x8;
inline constexpr UINT TVHT_ONITEMBUTTON = 0x10;
inline constexpr UINT TVHT_ONITEMRIGHT = 0x20;
inline constexpr UINT TVHT_ONITEMSTATEICON = 0x40;
// 0x2 | 0x4 | 0x40 = 0x46. Test it with &, since == would want all three parts hit at once.
inline constexpr UINT TVHT_ONITEM = TVHT_ONITEMICON | TVHT_ONITEMLABEL | TVHT_ONITEMSTATEICON;
inline constexpr UINT TVHT_ABOVE = 0x100;
inline constexpr UINT TVHT_BELOW = 0x200;
inline constexpr UINT TVHT_TORIGHT = 0x400;
inline constexpr UINT TVHT_TOLEFT = 0x800;

// Gets the items' lParam.
using PFNTVCOMPARE = int (*)(LPARAM first, LPARAM second, LPARAM data);
// sort() puts the first item ahead only on a negative result; zero and positive both mean not
// ahead, and equal items keep their order.
struct TVSORTCB {
  HTREEITEM hParent;
  PFNTVCOMPARE lpfnCompare;
  LPARAM lParam;
};
using LPTVSORTCB = TVSORTCB*;

inline constexpr UINT TVE_COLLAPSE = 0x1;
inline constexpr UINT TVE_EXPAND = 0x2;
// Both bits at once; expand() replaces it by the one that the item's present state calls for.
inline constexpr UINT TVE_TOGGLE = 0x3;
// An addition to TVE_COLLAPSE, not an action of its own: 0x8001 closes the item and deletes what
// is below it.
inline constexpr UINT TVE_COLLAPSERESET = 0x8000;
inline constexpr int TVSIL_NORMAL = 0;
inline constexpr int TVSIL_STATE = 2;
inline constexpr UINT TVGN_ROOT = 0x0;
inline constexpr UINT TVGN_NEXT = 0x1;
inline constexpr UINT TVGN_PREVIOUS = 0x2;
inline constexpr UINT TVGN_PARENT = 0x3;
inline constexpr UINT TVGN_CHILD = 0x4;
inline constexpr UINT TVGN_FIRSTVISIBLE = 0x5;
// Next and previous are neighbours in the list of rows, even when scrolled out of the window.
inline constexpr UINT TVGN_NEXTVISIBLE = 0x6;
inline constexpr UINT TVGN_PREVIOUSVISIBLE = 0x7;
inline constexpr UINT TVGN_DROPHILITE = 0x8;
inline constexpr UINT TVGN_CARET = 0x9;
// The last row of the whole tree, even if the window ends above it.
inline constexpr UINT TVGN_LASTVISIBLE = 0xA;

inline constexpr UINT TV_FIRST = 0x1100;
inline constexpr UINT TVM_INSERTITEM = TV_FIRST + 0;
inline constexpr UINT TVM_DELETEITEM = TV_FIRST + 1;
inline constexpr UINT TVM_EXPAND = TV_FIRST + 2;
inline constexpr UINT TVM_GETITEMRECT = TV_FIRST + 4;  // the rectangle begins with the item
inline constexpr UINT TVM_GETCOUNT = TV_FIRST + 5;
inline constexpr UINT TVM_GETINDENT = TV_FIRST + 6;
inline constexpr UINT TVM_SETINDENT = TV_FIRST + 7;
inline constexpr UINT TVM_GETIMAGELIST = TV_FIRST + 8;
inline constexpr UINT TVM_SETIMAGELIST = TV_FIRST + 9;
inline constexpr UINT TVM_GETNEXTITEM = TV_FIRST + 10;
inline constexpr UINT TVM_SELECTITEM = TV_FIRST + 11;
inline constexpr UINT TVM_GETITEM = TV_FIRST + 12;
inline constexpr UINT TVM_SETITEM = TV_FIRST + 13;
inline constexpr UINT TVM_EDITLABEL = TV_FIRST + 14;
inline constexpr UINT TVM_GETEDITCONTROL = TV_FIRST + 15;
inline constexpr UINT TVM_GETVISIBLECOUNT = TV_FIRST + 16;
inline constexpr UINT TVM_HITTEST = TV_FIRST + 17;
inline constexpr UINT TVM_CREATEDRAGIMAGE = TV_FIRST + 18;
inline constexpr UINT TVM_SORTCHILDREN = TV_FIRST + 19;
inline constexpr UINT TVM_ENSUREVISIBLE = TV_FIRST + 20;
inline constexpr UINT TVM_SORTCHILDRENCB = TV_FIRST + 21;
inline constexpr UINT TVM_ENDEDITLABELNOW = TV_FIRST + 22;
inline constexpr UINT TVM_GETISEARCHSTRING = TV_FIRST + 23;
inline constexpr UINT TVM_SETTOOLTIPS = TV_FIRST + 24;
inline constexpr UINT TVM_GETTOOLTIPS = TV_FIRST + 25;
inline constexpr UINT TVM_SETINSERTMARK = TV_FIRST + 26;
inline constexpr UINT TVM_SETITEMHEIGHT = TV_FIRST + 27;
inline constexpr UINT TVM_GETITEMHEIGHT = TV_FIRST + 28;
inline constexpr UINT TVM_SETBKCOLOR = TV_FIRST + 29;
inline constexpr UINT TVM_SETTEXTCOLOR = TV_FIRST + 30;
inline constexpr UINT TVM_GETBKCOLOR = TV_FIRST + 31;
inline constexpr UINT TVM_GETTEXTCOLOR = TV_FIRST + 32;
inline constexpr UINT TVM_SETINSERTMARKCOLOR = TV_FIRST + 37;
inline constexpr UINT TVM_GETINSERTMARKCOLOR = TV_FIRST + 38;
inline constexpr UINT TVM_GETITEMSTATE = TV_FIRST + 39;
inline constexpr UINT TVM_SETLINECOLOR = TV_FIRST + 40;
inline constexpr UINT TVM_GETLINECOLOR = TV_FIRST + 41;

inline constexpr UINT TVN_SELCHANGING = TVN_FIRST - 1;  // nonzero: refused
inline constexpr UINT TVN_SELCHANGED = TVN_FIRST - 2;
inline constexpr UINT TVN_GETDISPINFO = TVN_FIRST - 3;
inline constexpr UINT TVN_ITEMEXPANDING = TVN_FIRST - 5;  // nonzero: refused
inline constexpr UINT TVN_ITEMEXPANDED = TVN_FIRST - 6;
inline constexpr UINT TVN_BEGINDRAG = TVN_FIRST - 7;
inline constexpr UINT TVN_BEGINRDRAG = TVN_FIRST - 8;
// Sent when the item has already left the tree. itemOld describes it, and getItem() still answers
// for its handle during this call.
inline constexpr UINT TVN_DELETEITEM = TVN_FIRST - 9;
inline constexpr UINT TVN_BEGINLABELEDIT = TVN_FIRST - 10;  // nonzero: refused
inline constexpr UINT TVN_ENDLABELEDIT = TVN_FIRST - 11;    // nonzero: the text is taken
inline constexpr UINT TVN_KEYDOWN = TVN_FIRST - 12;  // nonzero: the search by typing skips it
inline constexpr UINT TVN_GETINFOTIP = TVN_FIRST - 13;
inline constexpr UINT TVN_SINGLEEXPAND = TVN_FIRST - 15;
// Also the reason given when the tree itself moves the selection, as before an item is deleted or
// closed over it.
inline constexpr UINT TVC_UNKNOWN = 0;
inline constexpr UINT TVC_BYMOUSE = 1;
inline constexpr UINT TVC_BYKEYBOARD = 2;

// Opening and closing fill itemNew, deletion fills itemOld, and a change of selection uses both;
// an unused one has a mask of 0.
struct NMTREEVIEW {
  NMHDR hdr;
  // A TVC_ value for the selection, a TVE_ value for opening and closing, 0 for deletion.
  UINT action;
  TVITEM itemOld;
  TVITEM itemNew;
  POINT ptDrag;
};
// Goes out with the question and comes back with the answer in the same fields. The parent may
// write into the buffer at pszText or put a pointer of its own there.
struct NMTVDISPINFO {
  NMHDR hdr;
  TVITEM item;
};
struct NMTVKEYDOWN {
  NMHDR hdr;
  WORD wVKey;
  UINT flags;
};
struct NMTVCUSTOMDRAW {
  NMCUSTOMDRAW nmcd;  // dwItemSpec: the item's handle
  COLORREF clrText;
  COLORREF clrTextBk;
  int iLevel;
};
struct NMTVGETINFOTIP {
  NMHDR hdr;
  LPSTR pszText;
  int cchTextMax;
  HTREEITEM hItem;
  LPARAM lParam;
};
