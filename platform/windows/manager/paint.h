// Contexts of windows, invalid parts and their painting, scrolling of contents, scroll bars
// that belong to a window.
#pragma once

#include "platform/messages/messages.h"
#include "platform/windows/painting/gdi.h"

struct PAINTSTRUCT {
  HDC hdc;
  BOOL fErase;
  RECT rcPaint;
  BOOL fRestore;
  BOOL fIncUpdate;
  BYTE rgbReserved[32];
};

HDC GetDC(HWND window);  // null: the screen, for measuring
HDC GetWindowDC(HWND window);
HDC GetDCEx(HWND window, HRGN clip, DWORD flags);
int ReleaseDC(HWND window, HDC context);
inline constexpr DWORD DCX_WINDOW = 0x1;
inline constexpr DWORD DCX_CACHE = 0x2;
inline constexpr DWORD DCX_CLIPCHILDREN = 0x8;
inline constexpr DWORD DCX_CLIPSIBLINGS = 0x10;
inline constexpr DWORD DCX_EXCLUDERGN = 0x40;
inline constexpr DWORD DCX_INTERSECTRGN = 0x80;
inline constexpr DWORD DCX_LOCKWINDOWUPDATE = 0x400;
inline constexpr DWORD DCX_USESTYLE = 0x10000;

HDC BeginPaint(HWND window, PAINTSTRUCT* paint);
BOOL EndPaint(HWND window, const PAINTSTRUCT* paint);
BOOL InvalidateRect(HWND window, const RECT* area, BOOL erase);
BOOL ValidateRect(HWND window, const RECT* area);
BOOL UpdateWindow(HWND window);  // paints before it returns
BOOL RedrawWindow(HWND window, const RECT* area, HRGN region, UINT flags);
inline constexpr UINT RDW_INVALIDATE = 0x1;
inline constexpr UINT RDW_INTERNALPAINT = 0x2;
inline constexpr UINT RDW_ERASE = 0x4;
inline constexpr UINT RDW_VALIDATE = 0x8;
inline constexpr UINT RDW_NOINTERNALPAINT = 0x10;
inline constexpr UINT RDW_NOERASE = 0x20;
inline constexpr UINT RDW_NOCHILDREN = 0x40;
inline constexpr UINT RDW_ALLCHILDREN = 0x80;
inline constexpr UINT RDW_UPDATENOW = 0x100;
inline constexpr UINT RDW_ERASENOW = 0x200;
inline constexpr UINT RDW_FRAME = 0x400;
inline constexpr UINT RDW_NOFRAME = 0x800;
BOOL GetUpdateRect(HWND window, RECT* area, BOOL erase);
int GetUpdateRgn(HWND window, HRGN region, BOOL erase);
int ExcludeUpdateRgn(HDC context, HWND window);
BOOL LockWindowUpdate(HWND window);
int SetWindowRgn(HWND window, HRGN region, BOOL redraw);  // takes the region over

BOOL ScrollWindow(HWND window, int dx, int dy, const RECT* scroll, const RECT* clip);
int ScrollWindowEx(HWND window, int dx, int dy, const RECT* scroll, const RECT* clip,
                   HRGN uncovered, RECT* uncoveredBox, UINT flags);
BOOL ScrollDC(HDC context, int dx, int dy, const RECT* scroll, const RECT* clip, HRGN uncovered,
              RECT* uncoveredBox);
inline constexpr UINT SW_SCROLLCHILDREN = 1;
inline constexpr UINT SW_INVALIDATE = 2;
inline constexpr UINT SW_ERASE = 4;

// Scroll bars: those of a window (WS_HSCROLL, WS_VSCROLL) and, with SB_CTL, scroll bar controls.
struct SCROLLINFO {
  UINT cbSize;
  UINT fMask;
  int nMin;
  int nMax;
  UINT nPage;
  int nPos;
  int nTrackPos;
};
inline constexpr int SB_HORZ = 0;
inline constexpr int SB_VERT = 1;
inline constexpr int SB_CTL = 2;
inline constexpr int SB_BOTH = 3;
inline constexpr UINT SIF_RANGE = 1;
inline constexpr UINT SIF_PAGE = 2;
inline constexpr UINT SIF_POS = 4;
inline constexpr UINT SIF_DISABLENOSCROLL = 8;
inline constexpr UINT SIF_TRACKPOS = 0x10;
inline constexpr UINT SIF_ALL = 0x17;
inline constexpr int SB_LINEUP = 0;
inline constexpr int SB_LINELEFT = 0;
inline constexpr int SB_LINEDOWN = 1;
inline constexpr int SB_LINERIGHT = 1;
inline constexpr int SB_PAGEUP = 2;
inline constexpr int SB_PAGEDOWN = 3;
inline constexpr int SB_THUMBPOSITION = 4;
inline constexpr int SB_THUMBTRACK = 5;
inline constexpr int SB_TOP = 6;
inline constexpr int SB_BOTTOM = 7;
inline constexpr int SB_ENDSCROLL = 8;
inline constexpr UINT ESB_ENABLE_BOTH = 0;
inline constexpr UINT ESB_DISABLE_LTUP = 1;
inline constexpr UINT ESB_DISABLE_RTDN = 2;
inline constexpr UINT ESB_DISABLE_BOTH = 3;
inline constexpr DWORD SBS_HORZ = 0x0;
inline constexpr DWORD SBS_VERT = 0x1;
inline constexpr DWORD SBS_TOPALIGN = 0x2;
inline constexpr DWORD SBS_LEFTALIGN = 0x2;
inline constexpr DWORD SBS_BOTTOMALIGN = 0x4;
inline constexpr DWORD SBS_RIGHTALIGN = 0x4;
inline constexpr DWORD SBS_SIZEBOX = 0x8;
inline constexpr DWORD SBS_SIZEGRIP = 0x10;
inline constexpr UINT SBM_SETPOS = 0xE0;
inline constexpr UINT SBM_GETPOS = 0xE1;
inline constexpr UINT SBM_SETRANGE = 0xE2;
inline constexpr UINT SBM_GETRANGE = 0xE3;
inline constexpr UINT SBM_ENABLE_ARROWS = 0xE4;
inline constexpr UINT SBM_SETRANGEREDRAW = 0xE6;
inline constexpr UINT SBM_SETSCROLLINFO = 0xE9;
inline constexpr UINT SBM_GETSCROLLINFO = 0xEA;
int SetScrollInfo(HWND window, int bar, const SCROLLINFO* info, BOOL redraw);
BOOL GetScrollInfo(HWND window, int bar, SCROLLINFO* info);
int SetScrollPos(HWND window, int bar, int position, BOOL redraw);
int GetScrollPos(HWND window, int bar);
BOOL SetScrollRange(HWND window, int bar, int minimum, int maximum, BOOL redraw);
BOOL GetScrollRange(HWND window, int bar, int* minimum, int* maximum);
BOOL ShowScrollBar(HWND window, int bar, BOOL show);
BOOL EnableScrollBar(HWND window, UINT bar, UINT arrows);

// What a control asks its parent to draw.
struct DRAWITEMSTRUCT {
  UINT CtlType;
  UINT CtlID;
  UINT itemID;
  UINT itemAction;
  UINT itemState;
  HWND hwndItem;  // for a menu item: HWND(menu.number())
  HDC hDC;
  RECT rcItem;
  ULONG_PTR itemData;
};
using LPDRAWITEMSTRUCT = DRAWITEMSTRUCT*;
struct MEASUREITEMSTRUCT {
  UINT CtlType;
  UINT CtlID;
  UINT itemID;
  UINT itemWidth;
  UINT itemHeight;
  ULONG_PTR itemData;
};
using LPMEASUREITEMSTRUCT = MEASUREITEMSTRUCT*;
struct DELETEITEMSTRUCT {
  UINT CtlType;
  UINT CtlID;
  UINT itemID;
  HWND hwndItem;
  ULONG_PTR itemData;
};
struct COMPAREITEMSTRUCT {
  UINT CtlType;
  UINT CtlID;
  HWND hwndItem;
  UINT itemID1;
  ULONG_PTR itemData1;
  UINT itemID2;
  ULONG_PTR itemData2;
  DWORD dwLocaleId;
};
inline constexpr UINT ODT_MENU = 1;
inline constexpr UINT ODT_LISTBOX = 2;
inline constexpr UINT ODT_COMBOBOX = 3;
inline constexpr UINT ODT_BUTTON = 4;
inline constexpr UINT ODT_STATIC = 5;
inline constexpr UINT ODT_HEADER = 100;
inline constexpr UINT ODT_TAB = 101;
inline constexpr UINT ODT_LISTVIEW = 102;
inline constexpr UINT ODA_DRAWENTIRE = 1;
inline constexpr UINT ODA_SELECT = 2;
inline constexpr UINT ODA_FOCUS = 4;
inline constexpr UINT ODS_SELECTED = 0x1;
inline constexpr UINT ODS_GRAYED = 0x2;
inline constexpr UINT ODS_DISABLED = 0x4;
inline constexpr UINT ODS_CHECKED = 0x8;
inline constexpr UINT ODS_FOCUS = 0x10;
inline constexpr UINT ODS_DEFAULT = 0x20;
inline constexpr UINT ODS_COMBOBOXEDIT = 0x1000;
