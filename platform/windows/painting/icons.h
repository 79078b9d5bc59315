// Icons and cursors, and the calls that load pictures from modules and files.
#pragma once

#include "platform/kernel/types.h"
#include "platform/windows/painting/gdi.h"

struct ICONINFO {
  BOOL fIcon;  // FALSE: a cursor
  DWORD xHotspot;
  DWORD yHotspot;
  HBITMAP hbmMask;  // without a colour bitmap: the mask above, the picture below
  HBITMAP hbmColor;
};

// With a null module: the system's own pictures.
LPCSTR const IDI_APPLICATION = MAKEINTRESOURCE(32512);
LPCSTR const IDI_HAND = MAKEINTRESOURCE(32513);
LPCSTR const IDI_QUESTION = MAKEINTRESOURCE(32514);
LPCSTR const IDI_EXCLAMATION = MAKEINTRESOURCE(32515);
LPCSTR const IDI_ASTERISK = MAKEINTRESOURCE(32516);
LPCSTR const IDI_WINLOGO = MAKEINTRESOURCE(32517);
LPCSTR const IDI_WARNING = IDI_EXCLAMATION;
LPCSTR const IDI_ERROR = IDI_HAND;
LPCSTR const IDI_INFORMATION = IDI_ASTERISK;

LPCSTR const IDC_ARROW = MAKEINTRESOURCE(32512);
LPCSTR const IDC_IBEAM = MAKEINTRESOURCE(32513);
LPCSTR const IDC_WAIT = MAKEINTRESOURCE(32514);
LPCSTR const IDC_CROSS = MAKEINTRESOURCE(32515);
LPCSTR const IDC_UPARROW = MAKEINTRESOURCE(32516);
LPCSTR const IDC_SIZENWSE = MAKEINTRESOURCE(32642);
LPCSTR const IDC_SIZENESW = MAKEINTRESOURCE(32643);
LPCSTR const IDC_SIZEWE = MAKEINTRESOURCE(32644);
LPCSTR const IDC_SIZENS = MAKEINTRESOURCE(32645);
LPCSTR const IDC_SIZEALL = MAKEINTRESOURCE(32646);
LPCSTR const IDC_NO = MAKEINTRESOURCE(32648);
LPCSTR const IDC_HAND = MAKEINTRESOURCE(32649);
LPCSTR const IDC_APPSTARTING = MAKEINTRESOURCE(32650);
LPCSTR const IDC_HELP = MAKEINTRESOURCE(32651);

enum : UINT {
  IMAGE_BITMAP = 0,
  IMAGE_ICON = 1,
  IMAGE_CURSOR = 2,
  LR_DEFAULTCOLOR = 0,
  LR_MONOCHROME = 1,
  LR_COPYRETURNORG = 4,
  LR_COPYDELETEORG = 8,
  LR_LOADFROMFILE = 0x10,
  LR_LOADTRANSPARENT = 0x20,
  LR_DEFAULTSIZE = 0x40,
  LR_LOADMAP3DCOLORS = 0x1000,
  LR_CREATEDIBSECTION = 0x2000,
  LR_SHARED = 0x8000,
};
// The name is a resource, or with LR_LOADFROMFILE a path. Cast the result to the asked kind.
HANDLE LoadImage(HINSTANCE module, LPCSTR name, UINT type, int width, int height, UINT flags);
HBITMAP LoadBitmap(HINSTANCE module, LPCSTR name);

HICON LoadIcon(HINSTANCE module, LPCSTR name);  // 32 x 32; one handle for each icon
HCURSOR LoadCursor(HINSTANCE module, LPCSTR name);
HICON CreateIcon(HINSTANCE module, int width, int height, BYTE planes, BYTE bitsPixel,
                 const BYTE* mask, const BYTE* picture);
HICON CreateIconIndirect(const ICONINFO* info);
HICON CopyIcon(HICON icon);
BOOL DestroyIcon(HICON icon);
BOOL GetIconInfo(HICON icon, ICONINFO* info);  // the caller deletes both bitmaps

// The icons of a program, library or icon file: by index, or by number when negative.
HICON ExtractIcon(HINSTANCE module, LPCSTR file, UINT index);  // 1: not such a file
UINT ExtractIconEx(LPCSTR file, int index, HICON* large, HICON* small, UINT count);

enum : UINT { DI_MASK = 1, DI_IMAGE = 2, DI_NORMAL = 3, DI_COMPAT = 4, DI_DEFAULTSIZE = 8 };
BOOL DrawIcon(HDC context, int x, int y, HICON icon);
BOOL DrawIconEx(HDC context, int x, int y, HICON icon, int width, int height, UINT step,
                HBRUSH background, UINT flags);
