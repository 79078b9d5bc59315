// The class "SysHeader32": headings of columns that a person clicks, drags and makes wider.
#pragma once

#include "platform/windows/controls/common_control_types.h"

inline constexpr const char* WC_HEADER = "SysHeader32";

inline constexpr DWORD HDS_HORZ = 0x0;
inline constexpr DWORD HDS_BUTTONS = 0x2;
inline constexpr DWORD HDS_HOTTRACK = 0x4;
inline constexpr DWORD HDS_HIDDEN = 0x8;
inline constexpr DWORD HDS_DRAGDROP = 0x40;
inline constexpr DWORD HDS_FULLDRAG = 0x80;

struct HDITEM {
  UINT mask;
  int cxy;
  LPSTR pszText;
  HBITMAP hbm;
  int cchTextMax;
  int fmt;
  LPARAM lParam;
  int iImage;
  int iOrder;
};
inline constexpr UINT HDI_WIDTH = 0x1;
inline constexpr UINT HDI_TEXT = 0x2;
inline constexpr UINT HDI_FORMAT = 0x4;
inline constexpr UINT HDI_LPARAM = 0x8;
inline constexpr UINT HDI_BITMAP = 0x10;
inline constexpr UINT HDI_IMAGE = 0x20;
inline constexpr UINT HDI_ORDER = 0x80;
inline constexpr int HDF_LEFT = 0x0;
inline constexpr int HDF_RIGHT = 0x1;
inline constexpr int HDF_CENTER = 0x2;
inline constexpr int HDF_JUSTIFYMASK = 0x3;
inline constexpr int HDF_IMAGE = 0x800;
inline constexpr int HDF_BITMAP_ON_RIGHT = 0x1000;
inline constexpr int HDF_BITMAP = 0x2000;
inline constexpr int HDF_STRING = 0x4000;
inline constexpr int HDF_OWNERDRAW = 0x8000;  // WM_DRAWITEM with ODT_HEADER

struct HDLAYOUT {
  RECT* prc;
  WINDOWPOS* pwpos;
};
struct HDHITTESTINFO {
  POINT pt;
  UINT flags;
  int iItem;
};
inline constexpr UINT HHT_NOWHERE = 0x1;
inline constexpr UINT HHT_ONHEADER = 0x2;
inline constexpr UINT HHT_ONDIVIDER = 0x4;
inline constexpr UINT HHT_ONDIVOPEN = 0x8;  // beside a column without width
inline constexpr UINT HHT_ABOVE = 0x100;
inline constexpr UINT HHT_BELOW = 0x200;
inline constexpr UINT HHT_TORIGHT = 0x400;
inline constexpr UINT HHT_TOLEFT = 0x800;

inline constexpr UINT HDM_FIRST = 0x1200;
inline constexpr UINT HDM_GETITEMCOUNT = HDM_FIRST + 0;
inline constexpr UINT HDM_INSERTITEM = HDM_FIRST + 1;
inline constexpr UINT HDM_DELETEITEM = HDM_FIRST + 2;
inline constexpr UINT HDM_GETITEM = HDM_FIRST + 3;
inline constexpr UINT HDM_SETITEM = HDM_FIRST + 4;
inline constexpr UINT HDM_LAYOUT = HDM_FIRST + 5;
inline constexpr UINT HDM_HITTEST = HDM_FIRST + 6;
inline constexpr UINT HDM_GETITEMRECT = HDM_FIRST + 7;
inline constexpr UINT HDM_SETIMAGELIST = HDM_FIRST + 8;
inline constexpr UINT HDM_GETIMAGELIST = HDM_FIRST + 9;
inline constexpr UINT HDM_ORDERTOINDEX = HDM_FIRST + 15;
inline constexpr UINT HDM_CREATEDRAGIMAGE = HDM_FIRST + 16;
inline constexpr UINT HDM_GETORDERARRAY = HDM_FIRST + 17;
inline constexpr UINT HDM_SETORDERARRAY = HDM_FIRST + 18;
inline constexpr UINT HDM_SETHOTDIVIDER = HDM_FIRST + 19;

// The controls send the first form; the second is what programs of wide texts would get.
inline constexpr UINT HDN_ITEMCHANGINGA = HDN_FIRST - 0;
inline constexpr UINT HDN_ITEMCHANGEDA = HDN_FIRST - 1;
inline constexpr UINT HDN_ITEMCLICKA = HDN_FIRST - 2;
inline constexpr UINT HDN_ITEMCLICKW = HDN_FIRST - 22;
inline constexpr UINT HDN_ITEMDBLCLICKA = HDN_FIRST - 3;
inline constexpr UINT HDN_DIVIDERDBLCLICKA = HDN_FIRST - 5;
inline constexpr UINT HDN_BEGINTRACKA = HDN_FIRST - 6;
inline constexpr UINT HDN_ENDTRACKA = HDN_FIRST - 7;
inline constexpr UINT HDN_TRACKA = HDN_FIRST - 8;
inline constexpr UINT HDN_GETDISPINFOA = HDN_FIRST - 9;
inline constexpr UINT HDN_BEGINDRAG = HDN_FIRST - 10;        // nonzero: the column stays
inline constexpr UINT HDN_ENDDRAG = HDN_FIRST - 11;          // nonzero: the order stays
inline constexpr UINT HDN_ITEMCHANGING = HDN_ITEMCHANGINGA;  // nonzero: refused
inline constexpr UINT HDN_ITEMCHANGED = HDN_ITEMCHANGEDA;
inline constexpr UINT HDN_ITEMCLICK = HDN_ITEMCLICKA;
inline constexpr UINT HDN_ITEMDBLCLICK = HDN_ITEMDBLCLICKA;
inline constexpr UINT HDN_DIVIDERDBLCLICK = HDN_DIVIDERDBLCLICKA;
inline constexpr UINT HDN_BEGINTRACK = HDN_BEGINTRACKA;  // nonzero: the width stays
inline constexpr UINT HDN_ENDTRACK = HDN_ENDTRACKA;
inline constexpr UINT HDN_TRACK = HDN_TRACKA;
inline constexpr UINT HDN_GETDISPINFO = HDN_GETDISPINFOA;

struct NMHEADER {
  NMHDR hdr;
  int iItem;
  int iButton;  // 0 left, 1 right, 2 middle
  HDITEM* pitem;
};
struct NMHDDISPINFO {
  NMHDR hdr;
  int iItem;
  UINT mask;
  LPSTR pszText;
  int cchTextMax;
  int iImage;
  LPARAM lParam;
};
