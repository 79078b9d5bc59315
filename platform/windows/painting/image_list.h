// Lists of equally large pictures with masks, as tool bars, trees and lists show them.
#pragma once

#include "platform/kernel/types.h"
#include "platform/windows/painting/gdi.h"

// ILC_MASK is bit 0, and the colour values are all even, so one of them can be combined with it:
// ILC_COLOR24 | ILC_MASK is 25. ILC_COLORDDB covers the bits of the depths 4 to 32, so compare the
// whole colour field instead of testing single bits.
enum : UINT {
  ILC_MASK = 1,
  ILC_COLOR = 0,
  ILC_COLOR4 = 4,
  ILC_COLOR8 = 8,
  ILC_COLOR16 = 16,
  ILC_COLOR24 = 24,
  ILC_COLOR32 = 32,
  ILC_COLORDDB = 0xFE,
};
// Some names share a value: ILD_FOCUS equals ILD_BLEND25, and ILD_SELECTED and ILD_BLEND equal
// ILD_BLEND50. ILD_NORMAL is zero, so it can't be found with a bit test.
enum : UINT {
  ILD_NORMAL = 0,
  ILD_TRANSPARENT = 1,
  ILD_BLEND25 = 2,
  ILD_FOCUS = 2,
  ILD_BLEND50 = 4,
  ILD_SELECTED = 4,
  ILD_BLEND = 4,
  ILD_MASK = 0x10,
  ILD_IMAGE = 0x20,
  ILD_ROP = 0x40,
  // These four bits hold an overlay's number, not separate flags.
  ILD_OVERLAYMASK = 0xF00,
};
// Shifts the number into the bits of ILD_OVERLAYMASK: 3 gives 0x300. The range is not checked, and
// the field holds 15 at most.
constexpr UINT INDEXTOOVERLAYMASK(int index) { return static_cast<UINT>(index) << 8; }
// An ordinary RGB colour has a zero top byte. Both special values have 0xFF there, so no such
// colour can be mistaken for them.
inline constexpr COLORREF CLR_NONE = 0xFFFFFFFF;
inline constexpr COLORREF CLR_DEFAULT = 0xFF000000;

struct IMAGELISTDRAWPARAMS {
  DWORD cbSize;
  HIMAGELIST himl;
  int i;
  HDC hdcDst;
  int x;
  int y;
  int cx;
  int cy;
  int xBitmap;
  int yBitmap;
  COLORREF rgbBk;
  COLORREF rgbFg;
  UINT fStyle;
  DWORD dwRop;
};

HIMAGELIST ImageList_Create(int width, int height, UINT flags, int initial, int grow);
BOOL ImageList_Destroy(HIMAGELIST list);
int ImageList_GetImageCount(HIMAGELIST list);
int ImageList_Add(HIMAGELIST list, HBITMAP image, HBITMAP mask);
int ImageList_AddMasked(HIMAGELIST list, HBITMAP image, COLORREF mask);
int ImageList_AddIcon(HIMAGELIST list, HICON icon);
int ImageList_ReplaceIcon(HIMAGELIST list, int index, HICON icon);  // -1: append
BOOL ImageList_Remove(HIMAGELIST list, int index);                  // -1: all
BOOL ImageList_RemoveAll(HIMAGELIST list);
HIMAGELIST ImageList_Merge(HIMAGELIST first, int firstIndex, HIMAGELIST second, int secondIndex,
                           int x, int y);
// Loads a strip of pictures. The list gets the bitmap's height; CLR_NONE: without a mask,
// CLR_DEFAULT: the first pixel's colour is the mask.
HIMAGELIST ImageList_LoadImage(HINSTANCE module, LPCSTR name, int width, int grow, COLORREF mask,
                               UINT type, UINT flags);
HIMAGELIST ImageList_LoadBitmap(HINSTANCE module, LPCSTR name, int width, int grow, COLORREF mask);

COLORREF ImageList_SetBkColor(HIMAGELIST list, COLORREF color);
BOOL ImageList_SetOverlayImage(HIMAGELIST list, int index, int overlay);
BOOL ImageList_GetIconSize(HIMAGELIST list, int* width, int* height);
HICON ImageList_GetIcon(HIMAGELIST list, int index, UINT flags);
HICON ImageList_ExtractIcon(HINSTANCE module, HIMAGELIST list, int index);

BOOL ImageList_Draw(HIMAGELIST list, int index, HDC context, int x, int y, UINT style);
BOOL ImageList_DrawEx(HIMAGELIST list, int index, HDC context, int x, int y, int width, int height,
                      COLORREF background, COLORREF foreground, UINT style);
BOOL ImageList_DrawIndirect(IMAGELISTDRAWPARAMS* parameters);

// One picture of the process follows the mouse.
BOOL ImageList_BeginDrag(HIMAGELIST list, int index, int hotspotX, int hotspotY);
// Ending, moving and showing take neither a list nor a window, so they work on what
// ImageList_BeginDrag and ImageList_DragEnter set up before.
void ImageList_EndDrag();
BOOL ImageList_DragEnter(HWND window, int x, int y);
BOOL ImageList_DragLeave(HWND window);
BOOL ImageList_DragMove(int x, int y);
BOOL ImageList_DragShowNolock(BOOL show);
