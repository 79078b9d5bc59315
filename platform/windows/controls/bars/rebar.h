// The class "ReBarWindow32": bands with a gripper, each around a child window such as a tool bar.
#pragma once

#include "platform/windows/controls/common_control_types.h"

// Declares the styles, masks, messages, notices and structures through which a program and a rebar
// window talk; nothing here runs. A caller fills a structure, names the fields that count in its
// mask and sends it with an RB_ message. News comes back as an RBN_ code in a structure that
// begins with NMHDR. A band is addressed by its position, while wID is a number that the program
// chooses for it.
inline constexpr const char* REBARCLASSNAME = "ReBarWindow32";

inline constexpr DWORD RBS_VARHEIGHT = 0x200;
inline constexpr DWORD RBS_BANDBORDERS = 0x400;
inline constexpr DWORD RBS_FIXEDORDER = 0x800;

inline constexpr UINT RBBS_BREAK = 0x1;
inline constexpr UINT RBBS_FIXEDSIZE = 0x2;
inline constexpr UINT RBBS_CHILDEDGE = 0x4;
inline constexpr UINT RBBS_HIDDEN = 0x8;
inline constexpr UINT RBBS_FIXEDBMP = 0x20;
inline constexpr UINT RBBS_VARIABLEHEIGHT = 0x40;
inline constexpr UINT RBBS_GRIPPERALWAYS = 0x80;
inline constexpr UINT RBBS_NOGRIPPER = 0x100;
// Each RBBIM_ bit names the fields of REBARBANDINFO that take part in a call. A style, a child and
// the child's sizes together need 0x1 | 0x10 | 0x20 = 0x31; a field whose bit is missing is not to
// be relied on.
inline constexpr UINT RBBIM_STYLE = 0x1;
inline constexpr UINT RBBIM_COLORS = 0x2;
inline constexpr UINT RBBIM_TEXT = 0x4;
inline constexpr UINT RBBIM_IMAGE = 0x8;
inline constexpr UINT RBBIM_CHILD = 0x10;
inline constexpr UINT RBBIM_CHILDSIZE = 0x20;
inline constexpr UINT RBBIM_SIZE = 0x40;
inline constexpr UINT RBBIM_BACKGROUND = 0x80;
inline constexpr UINT RBBIM_ID = 0x100;
inline constexpr UINT RBBIM_IDEALSIZE = 0x200;
inline constexpr UINT RBBIM_LPARAM = 0x400;
inline constexpr UINT RBBIM_HEADERSIZE = 0x800;
struct REBARBANDINFO {
  // The sender sets this to the size of the structure before the message goes out.
  UINT cbSize;
  UINT fMask;
  UINT fStyle;
  COLORREF clrFore;
  COLORREF clrBack;
  LPSTR lpText;
  // Counts the room at lpText when the text is read back, so it belongs to RB_GETBANDINFO.
  UINT cch;
  int iImage;
  HWND hwndChild;
  UINT cxMinChild;
  UINT cyMinChild;
  UINT cx;
  HBITMAP hbmBack;
  UINT wID;
  UINT cyChild;
  UINT cyMaxChild;
  UINT cyIntegral;
  UINT cxIdeal;
  LPARAM lParam;
  UINT cxHeader;
};
struct REBARINFO {
  UINT cbSize;
  UINT fMask;
  HIMAGELIST himl;
};
inline constexpr UINT RBIM_IMAGELIST = 0x1;
struct RBHITTESTINFO {
  POINT pt;
  // The caller fills in pt alone; flags and iBand carry the answer.
  UINT flags;
  int iBand;
};
// These are plain values and not bits: RBHT_CLIENT is 3, which equals 1 | 2, so compare with ==
// and don't test with &.
inline constexpr UINT RBHT_NOWHERE = 0x1;
inline constexpr UINT RBHT_CAPTION = 0x2;
inline constexpr UINT RBHT_CLIENT = 0x3;
inline constexpr UINT RBHT_GRABBER = 0x4;

// Numbers from WM_USER up have a meaning only within one window class. WM_USER + 1 is also
// SB_SETTEXT of the status bar, so an RB_ message must go to a rebar.
inline constexpr UINT RB_INSERTBAND = WM_USER + 1;
inline constexpr UINT RB_DELETEBAND = WM_USER + 2;
inline constexpr UINT RB_GETBARINFO = WM_USER + 3;
inline constexpr UINT RB_SETBARINFO = WM_USER + 4;
inline constexpr UINT RB_SETBANDINFO = WM_USER + 6;
inline constexpr UINT RB_SETPARENT = WM_USER + 7;
inline constexpr UINT RB_HITTEST = WM_USER + 8;
inline constexpr UINT RB_GETRECT = WM_USER + 9;
inline constexpr UINT RB_GETBANDCOUNT = WM_USER + 12;
inline constexpr UINT RB_GETROWCOUNT = WM_USER + 13;
inline constexpr UINT RB_GETROWHEIGHT = WM_USER + 14;
inline constexpr UINT RB_IDTOINDEX = WM_USER + 16;
inline constexpr UINT RB_GETTOOLTIPS = WM_USER + 17;
inline constexpr UINT RB_SETTOOLTIPS = WM_USER + 18;
inline constexpr UINT RB_SETBKCOLOR = WM_USER + 19;
inline constexpr UINT RB_GETBKCOLOR = WM_USER + 20;
inline constexpr UINT RB_SETTEXTCOLOR = WM_USER + 21;
inline constexpr UINT RB_GETTEXTCOLOR = WM_USER + 22;
inline constexpr UINT RB_SIZETORECT = WM_USER + 23;
inline constexpr UINT RB_BEGINDRAG = WM_USER + 24;
inline constexpr UINT RB_ENDDRAG = WM_USER + 25;
inline constexpr UINT RB_DRAGMOVE = WM_USER + 26;
inline constexpr UINT RB_GETBARHEIGHT = WM_USER + 27;
inline constexpr UINT RB_GETBANDINFO = WM_USER + 29;
inline constexpr UINT RB_MINIMIZEBAND = WM_USER + 30;
inline constexpr UINT RB_MAXIMIZEBAND = WM_USER + 31;
inline constexpr UINT RB_GETBANDBORDERS = WM_USER + 34;
inline constexpr UINT RB_SHOWBAND = WM_USER + 35;
inline constexpr UINT RB_SETPALETTE = WM_USER + 37;
inline constexpr UINT RB_GETPALETTE = WM_USER + 38;
inline constexpr UINT RB_MOVEBAND = WM_USER + 39;

inline constexpr UINT RBN_HEIGHTCHANGE = RBN_FIRST - 0;
inline constexpr UINT RBN_LAYOUTCHANGED = RBN_FIRST - 2;
inline constexpr UINT RBN_BEGINDRAG = RBN_FIRST - 4;  // nonzero: the band stays
inline constexpr UINT RBN_ENDDRAG = RBN_FIRST - 5;
inline constexpr UINT RBN_DELETINGBAND = RBN_FIRST - 6;
inline constexpr UINT RBN_DELETEDBAND = RBN_FIRST - 7;
inline constexpr UINT RBN_CHILDSIZE = RBN_FIRST - 8;  // rcChild may be changed
struct NMREBAR {
  // Must stay first, because WM_NOTIFY hands over a pointer to NMHDR that the receiver casts to
  // the whole structure.
  NMHDR hdr;
  // Tells which of wID, fStyle and lParam are filled in; uBand has no bit.
  DWORD dwMask;  // RBNM_*
  UINT uBand;
  UINT fStyle;
  UINT wID;
  LPARAM lParam;
};
inline constexpr DWORD RBNM_ID = 0x1;
inline constexpr DWORD RBNM_STYLE = 0x2;
inline constexpr DWORD RBNM_LPARAM = 0x4;
struct NMREBARCHILDSIZE {
  NMHDR hdr;
  UINT uBand;
  UINT wID;
  RECT rcChild;
  RECT rcBand;
};
