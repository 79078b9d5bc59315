// The class "SysListView32": items as large icons, small icons, a list or a report with columns.
// The headings of the report are a window of their own, child 0, of the class "SysHeader32".
#pragma once

#include "platform/windows/controls/common_control_types.h"
#include "platform/windows/controls/lists/header.h"

inline constexpr const char* WC_LISTVIEW = "SysListView32";

// The four views are values of a two-bit field, not flags. LVS_LIST contains the bit of
// LVS_REPORT, so a style must be masked with LVS_TYPEMASK and then compared.
inline constexpr DWORD LVS_ICON = 0x0;
inline constexpr DWORD LVS_REPORT = 0x1;
inline constexpr DWORD LVS_SMALLICON = 0x2;
inline constexpr DWORD LVS_LIST = 0x3;
inline constexpr DWORD LVS_TYPEMASK = 0x3;
inline constexpr DWORD LVS_SINGLESEL = 0x4;
inline constexpr DWORD LVS_SHOWSELALWAYS = 0x8;
inline constexpr DWORD LVS_SORTASCENDING = 0x10;
inline constexpr DWORD LVS_SORTDESCENDING = 0x20;
inline constexpr DWORD LVS_SHAREIMAGELISTS = 0x40;
inline constexpr DWORD LVS_NOLABELWRAP = 0x80;
inline constexpr DWORD LVS_AUTOARRANGE = 0x100;
inline constexpr DWORD LVS_EDITLABELS = 0x200;
inline constexpr DWORD LVS_OWNERDRAWFIXED = 0x400;
// Zero can't be tested with `&`; a style is aligned to the top if its bits under LVS_ALIGNMASK are
// all 0.
inline constexpr DWORD LVS_ALIGNTOP = 0x0;
inline constexpr DWORD LVS_ALIGNLEFT = 0x800;
inline constexpr DWORD LVS_ALIGNMASK = 0xC00;
// The parent keeps the items. The list knows their number and states and asks for the rest when it
// needs it.
inline constexpr DWORD LVS_OWNERDATA = 0x1000;
inline constexpr DWORD LVS_NOSCROLL = 0x2000;
inline constexpr DWORD LVS_NOCOLUMNHEADER = 0x4000;
inline constexpr DWORD LVS_NOSORTHEADER = 0x8000;

// These are numbers of their own, apart from the window styles above: 0x1 is LVS_REPORT there and
// grid lines here. They come by LVM_SETEXTENDEDLISTVIEWSTYLE.
inline constexpr DWORD LVS_EX_GRIDLINES = 0x1;
inline constexpr DWORD LVS_EX_SUBITEMIMAGES = 0x2;
inline constexpr DWORD LVS_EX_CHECKBOXES = 0x4;  // state images 1 (off) and 2 (on)
inline constexpr DWORD LVS_EX_TRACKSELECT = 0x8;
inline constexpr DWORD LVS_EX_HEADERDRAGDROP = 0x10;
inline constexpr DWORD LVS_EX_FULLROWSELECT = 0x20;
inline constexpr DWORD LVS_EX_ONECLICKACTIVATE = 0x40;
inline constexpr DWORD LVS_EX_TWOCLICKACTIVATE = 0x80;
inline constexpr DWORD LVS_EX_INFOTIP = 0x400;

// Carries an item in both directions. The mask says which fields count: text and state together
// are 0x9. The other fields may hold anything.
struct LVITEM {
  UINT mask;
  int iItem;
  int iSubItem;
  UINT state;
  // Just the bits set here change. A state of 0x2 with a stateMask of 0x3 selects the item and
  // takes the focus from it; with 0x2 the focus would stay.
  UINT stateMask;
  LPSTR pszText;
  // Size of the buffer at pszText when text is asked for; it has no meaning when text is set.
  int cchTextMax;
  int iImage;
  // The program's own value, which the list stores but doesn't interpret.
  LPARAM lParam;
  int iIndent;
};
inline constexpr UINT LVIF_TEXT = 0x1;
inline constexpr UINT LVIF_IMAGE = 0x2;
inline constexpr UINT LVIF_PARAM = 0x4;
inline constexpr UINT LVIF_STATE = 0x8;
inline constexpr UINT LVIF_INDENT = 0x10;
inline constexpr UINT LVIF_NORECOMPUTE = 0x800;
// Set by the parent in its answer to LVN_GETDISPINFO, to ask the list to keep what it was told.
inline constexpr UINT LVIF_DI_SETITEM = 0x1000;
inline constexpr UINT LVIS_FOCUSED = 0x1;
inline constexpr UINT LVIS_SELECTED = 0x2;
inline constexpr UINT LVIS_CUT = 0x4;
inline constexpr UINT LVIS_DROPHILITED = 0x8;
// This mask and the next cover four bits each that hold a number, not four flags.
inline constexpr UINT LVIS_OVERLAYMASK = 0xF00;
inline constexpr UINT LVIS_STATEIMAGEMASK = 0xF000;
// Index 2 gives 0x2000 and 0 means no state image. The field ends at 15, as 16 would give 0x10000,
// outside LVIS_STATEIMAGEMASK.
constexpr UINT INDEXTOSTATEIMAGEMASK(int index) { return static_cast<UINT>(index) << 12; }

// Works like LVITEM, with the LVCF_ bits in the mask.
struct LVCOLUMN {
  UINT mask;
  int fmt;
  int cx;
  LPSTR pszText;
  int cchTextMax;
  // The cell of each item that this column shows; it needn't equal the column's index.
  int iSubItem;
  int iImage;
  int iOrder;
};
inline constexpr UINT LVCF_FMT = 0x1;
inline constexpr UINT LVCF_WIDTH = 0x2;
inline constexpr UINT LVCF_TEXT = 0x4;
inline constexpr UINT LVCF_SUBITEM = 0x8;
inline constexpr UINT LVCF_IMAGE = 0x10;
inline constexpr UINT LVCF_ORDER = 0x20;
inline constexpr int LVCFMT_LEFT = 0x0;
inline constexpr int LVCFMT_RIGHT = 0x1;
inline constexpr int LVCFMT_CENTER = 0x2;
// Left, right and center are values of these two bits, to be masked before comparing. The image
// bits are separate flags.
inline constexpr int LVCFMT_JUSTIFYMASK = 0x3;
inline constexpr int LVCFMT_IMAGE = 0x800;
inline constexpr int LVCFMT_BITMAP_ON_RIGHT = 0x1000;

// The flags choose the fields that count: lParam for LVFI_PARAM, psz for the strings, pt and
// vkDirection for LVFI_NEARESTXY.
struct LVFINDINFO {
  UINT flags;
  LPCSTR psz;
  LPARAM lParam;
  POINT pt;
  UINT vkDirection;
};
inline constexpr UINT LVFI_PARAM = 0x1;
inline constexpr UINT LVFI_STRING = 0x2;
inline constexpr UINT LVFI_PARTIAL = 0x8;  // the beginning fits; letter case never counts
inline constexpr UINT LVFI_WRAP = 0x20;
inline constexpr UINT LVFI_NEARESTXY = 0x40;
// The caller fills in pt and gets the rest back. iSubItem is written for LVM_SUBITEMHITTEST alone.
struct LVHITTESTINFO {
  POINT pt;
  UINT flags;
  int iItem;
  int iSubItem;
};
inline constexpr UINT LVHT_NOWHERE = 0x1;
inline constexpr UINT LVHT_ONITEMICON = 0x2;
inline constexpr UINT LVHT_ONITEMLABEL = 0x4;
inline constexpr UINT LVHT_ONITEMSTATEICON = 0x8;
// The icon, label and state bits together: 0x2 + 0x4 + 0x8.
inline constexpr UINT LVHT_ONITEM = 0xE;  // also anywhere in an owner-drawn row
// The same bit as LVHT_ONITEMSTATEICON, so the flags alone can't tell the two apart; iItem has to
// be looked at too.
inline constexpr UINT LVHT_ABOVE = 0x8;
inline constexpr UINT LVHT_BELOW = 0x10;
inline constexpr UINT LVHT_TORIGHT = 0x20;
inline constexpr UINT LVHT_TOLEFT = 0x40;

// State and direction flags may be combined. All of them fit into the low word, which is what
// LVM_GETNEXTITEM hands on.
inline constexpr UINT LVNI_ALL = 0x0;
inline constexpr UINT LVNI_FOCUSED = 0x1;
inline constexpr UINT LVNI_SELECTED = 0x2;
inline constexpr UINT LVNI_ABOVE = 0x100;
inline constexpr UINT LVNI_BELOW = 0x200;
inline constexpr UINT LVNI_TOLEFT = 0x400;
inline constexpr UINT LVNI_TORIGHT = 0x800;
inline constexpr int LVIR_BOUNDS = 0;
inline constexpr int LVIR_ICON = 1;
inline constexpr int LVIR_LABEL = 2;
inline constexpr int LVIR_SELECTBOUNDS = 3;
// Both are below zero, so they can't be taken for a real width.
inline constexpr int LVSCW_AUTOSIZE = -1;
inline constexpr int LVSCW_AUTOSIZE_USEHEADER = -2;
inline constexpr int LVSIL_NORMAL = 0;
inline constexpr int LVSIL_SMALL = 1;
inline constexpr int LVSIL_STATE = 2;
// Goes with LVM_SETITEMCOUNT, in lParam.
inline constexpr DWORD LVSICF_NOINVALIDATEALL = 0x1;
// Gets the items' lParam; with LVM_SORTITEMSEX their indexes.
using PFNLVCOMPARE = int (*)(LPARAM first, LPARAM second, LPARAM data);

// Programs send these messages by number, so each value is fixed and the gaps, such as 32 and 65,
// have to stay. The window takes the numbers below LVM_FIRST + 0x100 as its own; the highest here
// is LVM_FIRST + 81.
inline constexpr UINT LVM_FIRST = 0x1000;
inline constexpr UINT LVM_GETBKCOLOR = LVM_FIRST + 0;
inline constexpr UINT LVM_SETBKCOLOR = LVM_FIRST + 1;
inline constexpr UINT LVM_GETIMAGELIST = LVM_FIRST + 2;
inline constexpr UINT LVM_SETIMAGELIST = LVM_FIRST + 3;
inline constexpr UINT LVM_GETITEMCOUNT = LVM_FIRST + 4;
inline constexpr UINT LVM_GETITEM = LVM_FIRST + 5;
inline constexpr UINT LVM_SETITEM = LVM_FIRST + 6;
inline constexpr UINT LVM_INSERTITEM = LVM_FIRST + 7;
inline constexpr UINT LVM_DELETEITEM = LVM_FIRST + 8;
inline constexpr UINT LVM_DELETEALLITEMS = LVM_FIRST + 9;
inline constexpr UINT LVM_GETCALLBACKMASK = LVM_FIRST + 10;
inline constexpr UINT LVM_SETCALLBACKMASK = LVM_FIRST + 11;
inline constexpr UINT LVM_GETNEXTITEM = LVM_FIRST + 12;
inline constexpr UINT LVM_FINDITEM = LVM_FIRST + 13;
inline constexpr UINT LVM_GETITEMRECT = LVM_FIRST + 14;
inline constexpr UINT LVM_SETITEMPOSITION = LVM_FIRST + 15;
inline constexpr UINT LVM_GETITEMPOSITION = LVM_FIRST + 16;
inline constexpr UINT LVM_GETSTRINGWIDTH = LVM_FIRST + 17;
inline constexpr UINT LVM_HITTEST = LVM_FIRST + 18;
inline constexpr UINT LVM_ENSUREVISIBLE = LVM_FIRST + 19;
inline constexpr UINT LVM_SCROLL = LVM_FIRST + 20;
inline constexpr UINT LVM_REDRAWITEMS = LVM_FIRST + 21;
inline constexpr UINT LVM_ARRANGE = LVM_FIRST + 22;
inline constexpr UINT LVM_EDITLABEL = LVM_FIRST + 23;
inline constexpr UINT LVM_GETEDITCONTROL = LVM_FIRST + 24;
inline constexpr UINT LVM_GETCOLUMN = LVM_FIRST + 25;
inline constexpr UINT LVM_SETCOLUMN = LVM_FIRST + 26;
inline constexpr UINT LVM_INSERTCOLUMN = LVM_FIRST + 27;
inline constexpr UINT LVM_DELETECOLUMN = LVM_FIRST + 28;
inline constexpr UINT LVM_GETCOLUMNWIDTH = LVM_FIRST + 29;
inline constexpr UINT LVM_SETCOLUMNWIDTH = LVM_FIRST + 30;
inline constexpr UINT LVM_GETHEADER = LVM_FIRST + 31;
inline constexpr UINT LVM_CREATEDRAGIMAGE = LVM_FIRST + 33;
inline constexpr UINT LVM_GETVIEWRECT = LVM_FIRST + 34;
inline constexpr UINT LVM_GETTEXTCOLOR = LVM_FIRST + 35;
inline constexpr UINT LVM_SETTEXTCOLOR = LVM_FIRST + 36;
inline constexpr UINT LVM_GETTEXTBKCOLOR = LVM_FIRST + 37;
inline constexpr UINT LVM_SETTEXTBKCOLOR = LVM_FIRST + 38;
inline constexpr UINT LVM_GETTOPINDEX = LVM_FIRST + 39;
inline constexpr UINT LVM_GETCOUNTPERPAGE = LVM_FIRST + 40;
inline constexpr UINT LVM_GETORIGIN = LVM_FIRST + 41;
inline constexpr UINT LVM_UPDATE = LVM_FIRST + 42;
inline constexpr UINT LVM_SETITEMSTATE = LVM_FIRST + 43;
inline constexpr UINT LVM_GETITEMSTATE = LVM_FIRST + 44;
inline constexpr UINT LVM_GETITEMTEXT = LVM_FIRST + 45;
inline constexpr UINT LVM_SETITEMTEXT = LVM_FIRST + 46;
inline constexpr UINT LVM_SETITEMCOUNT = LVM_FIRST + 47;
inline constexpr UINT LVM_SORTITEMS = LVM_FIRST + 48;
inline constexpr UINT LVM_SETITEMPOSITION32 = LVM_FIRST + 49;
inline constexpr UINT LVM_GETSELECTEDCOUNT = LVM_FIRST + 50;
inline constexpr UINT LVM_GETITEMSPACING = LVM_FIRST + 51;
inline constexpr UINT LVM_GETISEARCHSTRING = LVM_FIRST + 52;
inline constexpr UINT LVM_SETICONSPACING = LVM_FIRST + 53;
inline constexpr UINT LVM_SETEXTENDEDLISTVIEWSTYLE = LVM_FIRST + 54;
inline constexpr UINT LVM_GETEXTENDEDLISTVIEWSTYLE = LVM_FIRST + 55;
inline constexpr UINT LVM_GETSUBITEMRECT = LVM_FIRST + 56;
inline constexpr UINT LVM_SUBITEMHITTEST = LVM_FIRST + 57;
inline constexpr UINT LVM_SETCOLUMNORDERARRAY = LVM_FIRST + 58;
inline constexpr UINT LVM_GETCOLUMNORDERARRAY = LVM_FIRST + 59;
inline constexpr UINT LVM_SETHOTITEM = LVM_FIRST + 60;
inline constexpr UINT LVM_GETHOTITEM = LVM_FIRST + 61;
inline constexpr UINT LVM_SETHOTCURSOR = LVM_FIRST + 62;
inline constexpr UINT LVM_GETHOTCURSOR = LVM_FIRST + 63;
inline constexpr UINT LVM_APPROXIMATEVIEWRECT = LVM_FIRST + 64;
inline constexpr UINT LVM_GETSELECTIONMARK = LVM_FIRST + 66;
inline constexpr UINT LVM_SETSELECTIONMARK = LVM_FIRST + 67;
inline constexpr UINT LVM_SETHOVERTIME = LVM_FIRST + 71;
inline constexpr UINT LVM_GETHOVERTIME = LVM_FIRST + 72;
inline constexpr UINT LVM_SETTOOLTIPS = LVM_FIRST + 74;
inline constexpr UINT LVM_GETTOOLTIPS = LVM_FIRST + 78;
inline constexpr UINT LVM_SORTITEMSEX = LVM_FIRST + 81;

// Notices count downward from LVN_FIRST and travel in NMHDR's `code`. Programs know them by
// number, so here too the gaps belong to the order.
inline constexpr UINT LVN_ITEMCHANGING = LVN_FIRST - 0;  // nonzero: refused
inline constexpr UINT LVN_ITEMCHANGED = LVN_FIRST - 1;
inline constexpr UINT LVN_INSERTITEM = LVN_FIRST - 2;
inline constexpr UINT LVN_DELETEITEM = LVN_FIRST - 3;
inline constexpr UINT LVN_DELETEALLITEMS = LVN_FIRST - 4;  // nonzero: no LVN_DELETEITEM follows
inline constexpr UINT LVN_BEGINLABELEDIT = LVN_FIRST - 5;  // nonzero: refused
inline constexpr UINT LVN_ENDLABELEDIT = LVN_FIRST - 6;    // nonzero: the text is taken
inline constexpr UINT LVN_COLUMNCLICK = LVN_FIRST - 8;
inline constexpr UINT LVN_BEGINDRAG = LVN_FIRST - 9;
inline constexpr UINT LVN_BEGINRDRAG = LVN_FIRST - 11;
inline constexpr UINT LVN_ODCACHEHINT = LVN_FIRST - 13;
inline constexpr UINT LVN_ITEMACTIVATE = LVN_FIRST - 14;
inline constexpr UINT LVN_ODSTATECHANGED = LVN_FIRST - 15;
inline constexpr UINT LVN_HOTTRACK = LVN_FIRST - 21;  // nonzero: the item doesn't get hot
inline constexpr UINT LVN_GETDISPINFO = LVN_FIRST - 50;
inline constexpr UINT LVN_ODFINDITEM = LVN_FIRST - 52;
inline constexpr UINT LVN_KEYDOWN = LVN_FIRST - 55;
inline constexpr UINT LVN_MARQUEEBEGIN = LVN_FIRST - 56;  // nonzero: no rubber band
inline constexpr UINT LVN_GETINFOTIP = LVN_FIRST - 57;

// hdr has to stay first: the parent gets a pointer to NMHDR in lParam, reads the code and then
// casts it to the whole struct.
struct NMLISTVIEW {
  NMHDR hdr;
  int iItem;  // -1: all items
  int iSubItem;
  // Both states are given in full, so the parent compares them to see what changed: LVIS_SELECTED
  // here but not in uOldState means newly selected.
  UINT uNewState;
  UINT uOldState;
  UINT uChanged;  // LVIF_*
  POINT ptAction;
  LPARAM lParam;
};
// Has the same fields in the same order as NMLISTVIEW down to lParam, so code that expects the
// shorter struct can read this one. A field added to one of them must keep that.
struct NMITEMACTIVATE {
  NMHDR hdr;
  int iItem;
  int iSubItem;
  UINT uNewState;
  UINT uOldState;
  UINT uChanged;
  POINT ptAction;
  LPARAM lParam;
  UINT uKeyFlags;  // LVKF_*
};
// The keys add up: Ctrl and Shift together are 0x6.
inline constexpr UINT LVKF_ALT = 0x1;
inline constexpr UINT LVKF_CONTROL = 0x2;
inline constexpr UINT LVKF_SHIFT = 0x4;
// The parent may write other colours into clrText and clrTextBk, so they have to be read again
// after it has answered.
struct NMLVCUSTOMDRAW {
  NMCUSTOMDRAW nmcd;  // dwItemSpec: the item
  COLORREF clrText;
  COLORREF clrTextBk;
  int iSubItem;
};
// Goes both ways: item.mask names what is wanted, and the parent writes it into the same struct
// before it returns.
struct NMLVDISPINFO {
  NMHDR hdr;
  LVITEM item;
};
struct NMLVKEYDOWN {
  NMHDR hdr;
  WORD wVKey;
  UINT flags;
};
// Tells which rows, iFrom and iTo included, are about to be needed, so that the parent can fetch
// them in one go.
struct NMLVCACHEHINT {
  NMHDR hdr;
  int iFrom;
  int iTo;
};
// With owner data the list has no texts to search, so the parent does it and answers with the
// index, or -1.
struct NMLVFINDITEM {
  NMHDR hdr;
  int iStart;
  LVFINDINFO lvfi;
};
// One notice for a whole range of items that changed alike, in place of one for each.
struct NMLVODSTATECHANGE {
  NMHDR hdr;
  int iFrom;
  int iTo;
  UINT uNewState;
  UINT uOldState;
};
inline constexpr DWORD LVGIT_UNFOLDED = 1;  // the label shows whole
// The parent writes its text into the buffer at pszText, at most cchTextMax characters with the
// closing zero.
struct NMLVGETINFOTIP {
  NMHDR hdr;
  DWORD dwFlags;  // 0: pszText has the label, which is cut off
  LPSTR pszText;
  int cchTextMax;
  int iItem;
  int iSubItem;
  LPARAM lParam;
};
