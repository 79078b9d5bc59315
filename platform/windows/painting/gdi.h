// Device contexts and what they draw with: pens, brushes, fonts, bitmaps, regions, palettes.
// Everything paints exact pixels, without smoothing or colour management, on any thread.
// Handles are numbers: a stale one makes a call fail, and an object that is freed while a
// context still uses it stays alive until the context lets it go.
#pragma once

#include "platform/kernel/rectangles.h"
#include "platform/kernel/types.h"

// ---- Colours ------------------------------------------------------------------------------

constexpr COLORREF RGB(int red, int green, int blue) {
  // Red lands in the lowest byte and blue in the third, the reverse of the usual 0xRRGGBB
  // notation: RGB(255, 128, 0) gives 0x000080FF. Each part is cut to its low eight bits, not
  // clamped, so 256 becomes 0 and -1 becomes 255. The top byte stays zero.
  return static_cast<COLORREF>((red & 0xFF) | ((green & 0xFF) << 8) | ((blue & 0xFF) << 16));
}
// The cast keeps the low eight bits, which undoes RGB. The top byte is dropped without notice, so
// a palette index passes for a colour here: PALETTEINDEX(5) reads as red 5, green 0, blue 0.
constexpr BYTE GetRValue(COLORREF color) { return static_cast<BYTE>(color); }
constexpr BYTE GetGValue(COLORREF color) { return static_cast<BYTE>(color >> 8); }
constexpr BYTE GetBValue(COLORREF color) { return static_cast<BYTE>(color >> 16); }
constexpr COLORREF PALETTEINDEX(int index) {
  // A top byte of 1 tells an index from a colour, whose top byte is zero: 3 becomes 0x01000003.
  // Indexes wrap at 16 bits, so 65536 becomes 0.
  return 0x01000000u | static_cast<COLORREF>(index & 0xFFFF);
}
// RGB leaves the top byte at 0 and PALETTEINDEX sets it to 1, so neither can produce this value.
// White is 0x00FFFFFF and stays distinct.
inline constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;

// The numbers begin at 0, which is why one given in place of a brush has 1 added: COLOR_SCROLLBAR
// would otherwise look like a null handle. COLOR_WINDOW goes in as 6. Some names share a number,
// so a switch that lists both of them does not compile.
enum : int {
  COLOR_SCROLLBAR = 0,
  COLOR_BACKGROUND = 1,
  COLOR_DESKTOP = 1,
  COLOR_ACTIVECAPTION = 2,
  COLOR_INACTIVECAPTION = 3,
  COLOR_MENU = 4,
  COLOR_WINDOW = 5,
  COLOR_WINDOWFRAME = 6,
  COLOR_MENUTEXT = 7,
  COLOR_WINDOWTEXT = 8,
  COLOR_CAPTIONTEXT = 9,
  COLOR_ACTIVEBORDER = 10,
  COLOR_INACTIVEBORDER = 11,
  COLOR_APPWORKSPACE = 12,
  COLOR_HIGHLIGHT = 13,
  COLOR_HIGHLIGHTTEXT = 14,
  COLOR_BTNFACE = 15,
  COLOR_3DFACE = 15,
  COLOR_BTNSHADOW = 16,
  COLOR_3DSHADOW = 16,
  COLOR_GRAYTEXT = 17,
  COLOR_BTNTEXT = 18,
  COLOR_INACTIVECAPTIONTEXT = 19,
  COLOR_BTNHIGHLIGHT = 20,
  COLOR_3DHIGHLIGHT = 20,
  COLOR_3DHILIGHT = 20,
  COLOR_BTNHILIGHT = 20,
  COLOR_3DDKSHADOW = 21,
  COLOR_3DLIGHT = 22,
  COLOR_INFOTEXT = 23,
  COLOR_INFOBK = 24,
  COLOR_HOTLIGHT = 26,
  COLOR_GRADIENTACTIVECAPTION = 27,
  COLOR_GRADIENTINACTIVECAPTION = 28,
};

COLORREF GetSysColor(int index);
HBRUSH GetSysColorBrush(int index);  // never to be deleted
// Changes the colours of this process; who calls it tells the windows.
BOOL SetSysColors(int count, const INT* indexes, const COLORREF* colors);

// ---- Records ------------------------------------------------------------------------------

struct BITMAP {
  LONG bmType;
  LONG bmWidth;
  LONG bmHeight;
  // The distance in bytes from one row to the next, padding included. Walk bmBits by this and not
  // by width times pixel size: five pixels of 24 bits fill 15 bytes, but the row takes 16.
  LONG bmWidthBytes;
  WORD bmPlanes;
  WORD bmBitsPixel;
  LPVOID bmBits;
};

#pragma pack(push, 1)
// Blue comes first, the reverse of a COLORREF. Copying a COLORREF over this record byte by byte
// would swap red and blue, so convert field by field.
struct RGBQUAD {
  BYTE rgbBlue;
  BYTE rgbGreen;
  BYTE rgbRed;
  BYTE rgbReserved;
};
// Needs the packing to one byte: with natural alignment two bytes of padding would follow bfType,
// the record would grow to 16 bytes and every later field would be read from the wrong place in a
// bitmap file.
struct BITMAPFILEHEADER {
  WORD bfType;
  DWORD bfSize;
  WORD bfReserved1;
  WORD bfReserved2;
  // Counted from the start of this header to the first pixel. With a 40-byte info header and 256
  // colours it is 14 + 40 + 256 * 4 = 1078.
  DWORD bfOffBits;
};
// Starts with its own size as BITMAPINFOHEADER does, so a reader can look at the first four bytes
// and tell them apart: 12 here, 40 there. The dimensions are unsigned words, so a negative height
// cannot be expressed.
struct BITMAPCOREHEADER {
  DWORD bcSize;
  WORD bcWidth;
  WORD bcHeight;
  WORD bcPlanes;
  WORD bcBitCount;
};
struct BITMAPINFOHEADER {
  DWORD biSize;
  LONG biWidth;
  LONG biHeight;  // negative: the first row is the top one
  WORD biPlanes;
  WORD biBitCount;
  DWORD biCompression;
  // May be 0 for BI_RGB, because the size then follows from the other fields. Rows are padded to
  // four bytes: 5 by 3 pixels of 24 bits take ((5 * 24 + 31) / 32) * 4 = 16 bytes a row, 48 in
  // all. Use the absolute height, as biHeight may be negative.
  DWORD biSizeImage;
  LONG biXPelsPerMeter;
  LONG biYPelsPerMeter;
  // At 8 bits or fewer, 0 stands for the full table of that depth, such as 256 entries at 8 bits,
  // and not for an empty one.
  DWORD biClrUsed;
  DWORD biClrImportant;
};
struct BITMAPINFO {
  BITMAPINFOHEADER bmiHeader;
  // Only the start of the table: a variable of this type has room for one colour. Allocate the
  // header plus the real count, so 256 colours need 40 + 256 * 4 = 1064 bytes.
  RGBQUAD bmiColors[1];
};
#pragma pack(pop)
static_assert(sizeof(BITMAPFILEHEADER) == 14);
// Nine fields of four bytes and two of two make 40. This stops the build if LONG or DWORD ever
// becomes eight bytes wide, as a plain long is on 64-bit Linux and macOS.
static_assert(sizeof(BITMAPINFOHEADER) == 40);
using LPBITMAPINFO = BITMAPINFO*;

inline constexpr DWORD BI_RGB = 0;
inline constexpr DWORD BI_RLE8 = 1;
inline constexpr DWORD BI_RLE4 = 2;
// Three colour masks then follow the 40-byte header, so code that looks for a colour table or
// pixels there must step over them.
inline constexpr DWORD BI_BITFIELDS = 3;
inline constexpr UINT DIB_RGB_COLORS = 0;
// The table then holds 16-bit palette indexes instead of RGBQUAD records, so each entry takes two
// bytes and not four.
inline constexpr UINT DIB_PAL_COLORS = 1;

// The BITMAP comes first, so the start of this record can be read as a plain BITMAP.
struct DIBSECTION {
  BITMAP dsBm;
  BITMAPINFOHEADER dsBmih;
  DWORD dsBitfields[3];
  HANDLE dshSection;
  DWORD dsOffset;
};

struct LOGPEN {
  UINT lopnStyle;
  // A point, though a pen has one width: it is in x.
  POINT lopnWidth;
  COLORREF lopnColor;
};
struct LOGBRUSH {
  UINT lbStyle;
  COLORREF lbColor;
  // What this means depends on lbStyle: an HS_ number for BS_HATCHED, a bitmap handle for
  // BS_PATTERN. It is as wide as a pointer so that either fits.
  ULONG_PTR lbHatch;
};

// Counts the closing zero, so a face name has at most 31 bytes.
inline constexpr int LF_FACESIZE = 32;
inline constexpr int LF_FULLFACESIZE = 64;
struct LOGFONT {
  // The sign chooses what is measured: a positive height is that of the whole cell, a negative one
  // that of the em without internal leading. So -13 gives larger letters than 13 in a font that
  // has such leading.
  LONG lfHeight;
  LONG lfWidth;
  LONG lfEscapement;
  LONG lfOrientation;
  LONG lfWeight;
  BYTE lfItalic;
  BYTE lfUnderline;
  BYTE lfStrikeOut;
  BYTE lfCharSet;
  BYTE lfOutPrecision;
  BYTE lfClipPrecision;
  BYTE lfQuality;
  BYTE lfPitchAndFamily;
  CHAR lfFaceName[LF_FACESIZE];
};
// Five LONGs, eight single bytes and the 32 bytes of the name make 60, with no padding between
// them.
static_assert(sizeof(LOGFONT) == 60);
// The LOGFONT must stay the first member: the callback of EnumFontFamilies is handed a LOGFONT
// pointer, and casting it to this type works only because both begin at the same address.
struct ENUMLOGFONT {
  LOGFONT elfLogFont;
  CHAR elfFullName[LF_FULLFACESIZE];
  CHAR elfStyle[LF_FACESIZE];
};

struct TEXTMETRIC {
  LONG tmHeight;
  LONG tmAscent;
  LONG tmDescent;
  // Part of tmHeight, unlike the external leading, which is extra space between lines. A height of
  // 16 with 3 of internal leading means an em of 13, which lfHeight asks for as -13.
  LONG tmInternalLeading;
  LONG tmExternalLeading;
  LONG tmAveCharWidth;
  LONG tmMaxCharWidth;
  LONG tmWeight;
  LONG tmOverhang;
  LONG tmDigitizedAspectX;
  LONG tmDigitizedAspectY;
  BYTE tmFirstChar;
  BYTE tmLastChar;
  BYTE tmDefaultChar;
  BYTE tmBreakChar;
  BYTE tmItalic;
  BYTE tmUnderlined;
  BYTE tmStruckOut;
  // Two values in one byte: the TMPF_ bits below and the FF_ family in the upper four bits. 0x27
  // is FF_SWISS with the three TMPF_ bits set, so a TrueType font of variable pitch.
  BYTE tmPitchAndFamily;
  BYTE tmCharSet;
};
using LPTEXTMETRIC = TEXTMETRIC*;
// The outer two are signed because a letter may reach beyond its own cell. The advance is the sum
// of all three, but int plus UINT is computed unsigned, so cast abcB to int before comparing a sum
// that could fall below zero.
struct ABC {
  int abcA;
  UINT abcB;
  int abcC;
};

// Red comes first here and blue first in RGBQUAD, so a table cannot be copied from one kind to the
// other as a block.
struct PALETTEENTRY {
  BYTE peRed;
  BYTE peGreen;
  BYTE peBlue;
  BYTE peFlags;
};
struct LOGPALETTE {
  WORD palVersion;  // 0x300
  WORD palNumEntries;
  // Has room for one entry; the rest follow it in a larger allocation. With 256 entries that is 8
  // + 255 * 4 = 1028 bytes.
  PALETTEENTRY palPalEntry[1];
};

// ---- Objects ------------------------------------------------------------------------------

enum : int {
  WHITE_BRUSH = 0,
  LTGRAY_BRUSH = 1,
  GRAY_BRUSH = 2,
  DKGRAY_BRUSH = 3,
  BLACK_BRUSH = 4,
  NULL_BRUSH = 5,
  HOLLOW_BRUSH = 5,
  WHITE_PEN = 6,
  BLACK_PEN = 7,
  NULL_PEN = 8,
  OEM_FIXED_FONT = 10,
  ANSI_FIXED_FONT = 11,
  ANSI_VAR_FONT = 12,
  SYSTEM_FONT = 13,
  DEVICE_DEFAULT_FONT = 14,
  DEFAULT_PALETTE = 15,
  SYSTEM_FIXED_FONT = 16,
  DEFAULT_GUI_FONT = 17,
};
enum : DWORD {
  OBJ_PEN = 1,
  OBJ_BRUSH = 2,
  OBJ_DC = 3,
  OBJ_PAL = 5,
  OBJ_FONT = 6,
  OBJ_BITMAP = 7,
  OBJ_REGION = 8,
  OBJ_MEMDC = 10,
  OBJ_EXTPEN = 11,
};

HGDIOBJ GetStockObject(int index);
// The buffer has no type, so the caller must match it to the kind of object, such as a LOGFONT for
// a font or a BITMAP for a bitmap, and pass its true size.
int GetObject(HGDIOBJ object, int size, LPVOID buffer);
DWORD GetObjectType(HGDIOBJ object);
DWORD GetObjectType(HDC context);
// An object that a context still holds goes when the context lets it go. Stock objects stay.
BOOL DeleteObject(HGDIOBJ object);

// Line style, end cap, join and kind share one number. PS_GEOMETRIC | PS_ENDCAP_FLAT | PS_DASH is
// 0x10201, and PS_STYLE_MASK takes the 1 for the dash back out. The styles are numbers and not
// bits, so compare them after masking. Names with the value 0 cannot be tested with a bitwise and.
enum : int {
  PS_SOLID = 0,
  PS_DASH = 1,
  PS_DOT = 2,
  PS_DASHDOT = 3,
  PS_DASHDOTDOT = 4,
  PS_NULL = 5,
  PS_INSIDEFRAME = 6,
  PS_ALTERNATE = 8,
  PS_STYLE_MASK = 0xF,
  PS_ENDCAP_ROUND = 0,
  PS_ENDCAP_SQUARE = 0x100,
  PS_ENDCAP_FLAT = 0x200,
  PS_JOIN_ROUND = 0,
  PS_JOIN_BEVEL = 0x1000,
  PS_JOIN_MITER = 0x2000,
  PS_COSMETIC = 0,
  PS_GEOMETRIC = 0x10000,
};
HPEN CreatePen(int style, int width, COLORREF color);
HPEN CreatePenIndirect(const LOGPEN* pen);

enum : UINT {
  BS_SOLID = 0,
  BS_NULL = 1,
  BS_HOLLOW = 1,
  BS_HATCHED = 2,
  BS_PATTERN = 3,
  BS_DIBPATTERN = 5,
  BS_DIBPATTERNPT = 6,
};
enum : int {
  HS_HORIZONTAL = 0,
  HS_VERTICAL = 1,
  HS_FDIAGONAL = 2,
  HS_BDIAGONAL = 3,
  HS_CROSS = 4,
  HS_DIAGCROSS = 5,
};
HBRUSH CreateSolidBrush(COLORREF color);
HBRUSH CreateHatchBrush(int style, COLORREF color);
HBRUSH CreatePatternBrush(HBITMAP bitmap);  // keeps a copy of the bitmap

HPALETTE CreatePalette(const LOGPALETTE* palette);
HPALETTE CreateHalftonePalette(HDC context);
// The screen has no palette: selecting and realising succeed and change nothing.
HPALETTE SelectPalette(HDC context, HPALETTE palette, BOOL background);
UINT RealizePalette(HDC context);

// ---- Device contexts ----------------------------------------------------------------------

enum : int {
  DRIVERVERSION = 0,
  TECHNOLOGY = 2,
  HORZSIZE = 4,
  VERTSIZE = 6,
  HORZRES = 8,
  VERTRES = 10,
  BITSPIXEL = 12,
  PLANES = 14,
  NUMBRUSHES = 16,
  NUMPENS = 18,
  NUMFONTS = 22,
  NUMCOLORS = 24,
  CURVECAPS = 28,
  LINECAPS = 30,
  POLYGONALCAPS = 32,
  TEXTCAPS = 34,
  CLIPCAPS = 36,
  RASTERCAPS = 38,
  ASPECTX = 40,
  ASPECTY = 42,
  ASPECTXY = 44,
  LOGPIXELSX = 88,
  // Turns point sizes into font heights, as a point is 1/72 inch: 9 points at 96 dots per inch are
  // 9 * 96 / 72 = 12, given to lfHeight as -12.
  LOGPIXELSY = 90,
  SIZEPALETTE = 104,
  NUMRESERVED = 106,
  COLORRES = 108,
  PHYSICALWIDTH = 110,
  PHYSICALHEIGHT = 111,
  PHYSICALOFFSETX = 112,
  PHYSICALOFFSETY = 113,
};
inline constexpr int DT_RASDISPLAY = 1;
inline constexpr int DT_RASPRINTER = 2;
inline constexpr int RC_PALETTE = 0x100;

HDC CreateCompatibleDC(HDC context);
HDC CreateDC(LPCSTR driver, LPCSTR device, LPCSTR output, const void* settings);
BOOL DeleteDC(HDC context);
// Gives the number of the saved state, to be passed to RestoreDC. Going back to an earlier state
// also discards the later ones: after three saves, restoring 1 drops 2 and 3 as well.
int SaveDC(HDC context);
BOOL RestoreDC(HDC context, int saved);  // -1: the latest
HWND WindowFromDC(HDC context);
int GetDeviceCaps(HDC context, int index);
// Gives the object that was selected, or null on failure. For a region the kind of the region.
HGDIOBJ SelectObject(HDC context, HGDIOBJ object);
HGDIOBJ GetCurrentObject(HDC context, UINT type);

enum : int { TRANSPARENT = 1, OPAQUE = 2 };
// The number less 1 is a truth table of four bits; the bit to look up is 2 * pen + target.
// R2_COPYPEN gives 12, binary 1100: set wherever the pen is set. R2_XORPEN gives 6, binary 0110:
// set where the two differ.
enum : int {
  R2_BLACK = 1,
  R2_NOTMERGEPEN = 2,
  R2_MASKNOTPEN = 3,
  R2_NOTCOPYPEN = 4,
  R2_MASKPENNOT = 5,
  R2_NOT = 6,
  R2_XORPEN = 7,
  R2_NOTMASKPEN = 8,
  R2_MASKPEN = 9,
  R2_NOTXORPEN = 10,
  R2_NOP = 11,
  R2_MERGENOTPEN = 12,
  R2_COPYPEN = 13,
  R2_MERGEPENNOT = 14,
  R2_MERGEPEN = 15,
  R2_WHITE = 16,
};
enum : int { ALTERNATE = 1, WINDING = 2 };
enum : int { BLACKONWHITE = 1, WHITEONBLACK = 2, COLORONCOLOR = 3, HALFTONE = 4 };

// Gives the earlier colour, so that a caller can put it back when done. CLR_INVALID means failure.
COLORREF SetTextColor(HDC context, COLORREF color);
COLORREF GetTextColor(HDC context);
COLORREF SetBkColor(HDC context, COLORREF color);
COLORREF GetBkColor(HDC context);
int SetBkMode(HDC context, int mode);
int GetBkMode(HDC context);
int SetROP2(HDC context, int operation);
int GetROP2(HDC context);
int SetStretchBltMode(HDC context, int mode);  // all modes take the nearest pixel
BOOL SetBrushOrgEx(HDC context, int x, int y, LPPOINT old);

enum : int {
  MM_TEXT = 1,
  MM_LOMETRIC = 2,
  MM_HIMETRIC = 3,
  MM_LOENGLISH = 4,
  MM_HIENGLISH = 5,
  MM_TWIPS = 6,
  MM_ISOTROPIC = 7,
  MM_ANISOTROPIC = 8,
};
int SetMapMode(HDC context, int mode);
// Origins and extents work together: device = (logical - window origin) * viewport extent / window
// extent + viewport origin. With window origin 10 and extent 100, viewport origin 5 and extent
// 200, a logical 60 becomes 50 * 200 / 100 + 5 = 105.
BOOL SetWindowOrgEx(HDC context, int x, int y, LPPOINT old);
BOOL OffsetWindowOrgEx(HDC context, int x, int y, LPPOINT old);
BOOL SetWindowExtEx(HDC context, int x, int y, LPSIZE old);
BOOL SetViewportOrgEx(HDC context, int x, int y, LPPOINT old);
BOOL OffsetViewportOrgEx(HDC context, int x, int y, LPPOINT old);
BOOL SetViewportExtEx(HDC context, int x, int y, LPSIZE old);
// Converts in place: the caller's points are overwritten, so keep a copy if the logical ones are
// still needed.
BOOL LPtoDP(HDC context, LPPOINT points, int count);
BOOL DPtoLP(HDC context, LPPOINT points, int count);

// ---- Regions and clipping -----------------------------------------------------------------

enum : int { ERROR = 0, NULLREGION = 1, SIMPLEREGION = 2, COMPLEXREGION = 3 };
enum : int { RGN_AND = 1, RGN_OR = 2, RGN_XOR = 3, RGN_DIFF = 4, RGN_COPY = 5 };

// Right and bottom lie outside: (0, 0, 10, 5) covers x from 0 to 9 and y from 0 to 4.
HRGN CreateRectRgn(int left, int top, int right, int bottom);
HRGN CreateRectRgnIndirect(LPCRECT rect);
HRGN CreateEllipticRgn(int left, int top, int right, int bottom);
// The target must be an existing region, whose content is replaced. The result is a kind and not a
// BOOL: an empty outcome is NULLREGION, which is 1, so testing for nonzero detects failure only
// and not emptiness.
int CombineRgn(HRGN target, HRGN a, HRGN b, int mode);
int OffsetRgn(HRGN region, int x, int y);
int GetRgnBox(HRGN region, LPRECT rect);
BOOL PtInRegion(HRGN region, int x, int y);
BOOL RectInRegion(HRGN region, LPCRECT rect);

// The region is in device pixels, whereas IntersectClipRect and ExcludeClipRect take logical
// coordinates; the two differ once an origin or a scale is set.
int SelectClipRgn(HDC context, HRGN region);  // null: no clipping
int ExtSelectClipRgn(HDC context, HRGN region, int mode);
int GetClipBox(HDC context, LPRECT rect);
int IntersectClipRect(HDC context, int left, int top, int right, int bottom);
int ExcludeClipRect(HDC context, int left, int top, int right, int bottom);
BOOL PtVisible(HDC context, int x, int y);
BOOL RectVisible(HDC context, LPCRECT rect);

// ---- Bitmaps ------------------------------------------------------------------------------

HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPixel, const void* bits);
HBITMAP CreateCompatibleBitmap(HDC context, int width, int height);
LONG GetBitmapBits(HBITMAP bitmap, LONG size, LPVOID bits);
LONG SetBitmapBits(HBITMAP bitmap, DWORD size, const void* bits);
UINT GetDIBColorTable(HDC context, UINT start, UINT count, RGBQUAD* colors);

// The third byte is a truth table of eight bits; the bit to look up is 4 * pattern + 2 * source +
// target. SRCCOPY has 0xCC, set wherever the source is set, and SRCAND has 0x88, set only where
// source and target both are.
enum : DWORD {
  SRCCOPY = 0x00CC0020,
  SRCPAINT = 0x00EE0086,
  SRCAND = 0x008800C6,
  SRCINVERT = 0x00660046,
  SRCERASE = 0x00440328,
  NOTSRCCOPY = 0x00330008,
  NOTSRCERASE = 0x001100A6,
  MERGECOPY = 0x00C000CA,
  MERGEPAINT = 0x00BB0226,
  PATCOPY = 0x00F00021,
  PATPAINT = 0x00FB0A09,
  PATINVERT = 0x005A0049,
  DSTINVERT = 0x00550009,
  BLACKNESS = 0x00000042,
  WHITENESS = 0x00FF0062,
};

BOOL BitBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
            DWORD operation);
BOOL StretchBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX,
                int sourceY, int sourceWidth, int sourceHeight, DWORD operation);
// Has no source, so it suits operations whose table does not depend on one: PATCOPY, PATINVERT,
// DSTINVERT, BLACKNESS and WHITENESS.
BOOL PatBlt(HDC context, int x, int y, int width, int height, DWORD operation);
BOOL MaskBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
             HBITMAP mask, int maskX, int maskY, DWORD operation);
// The last parameter is a COLORREF, not a flag: source pixels of that colour leave the target as
// it was.
BOOL TransparentBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX,
                    int sourceY, int sourceWidth, int sourceHeight, UINT transparent);
int StretchDIBits(HDC context, int x, int y, int width, int height, int sourceX, int sourceY,
                  int sourceWidth, int sourceHeight, const void* bits, const BITMAPINFO* info,
                  UINT usage, DWORD operation);
// The bits may hold only a band of the image: start is the number of their first row and lines how
// many rows they have, so a large image can be sent in pieces.
int SetDIBitsToDevice(HDC context, int x, int y, DWORD width, DWORD height, int sourceX,
                      int sourceY, UINT start, UINT lines, const void* bits, const BITMAPINFO* info,
                      UINT usage);
COLORREF GetPixel(HDC context, int x, int y);
COLORREF SetPixel(HDC context, int x, int y, COLORREF color);
BOOL SetPixelV(HDC context, int x, int y, COLORREF color);

// The system's service for drawing device-independent bitmaps, stretched.
using HDRAWDIB = HANDLE;
inline constexpr UINT DDF_BACKGROUNDPAL = 0x20;
HDRAWDIB DrawDibOpen();
BOOL DrawDibClose(HDRAWDIB service);
// A width or height of -1 means the whole source, or the source's size for the target.
BOOL DrawDibDraw(HDRAWDIB service, HDC context, int x, int y, int width, int height,
                 const BITMAPINFOHEADER* header, const void* bits, int sourceX, int sourceY,
                 int sourceWidth, int sourceHeight, UINT flags);

// ---- Lines and shapes ---------------------------------------------------------------------

BOOL MoveToEx(HDC context, int x, int y, LPPOINT old);
// Moves the current position to the end point, where the next line starts. A chain of lines thus
// paints each joint once; with R2_XORPEN a joint painted twice would vanish.
BOOL LineTo(HDC context, int x, int y);  // the end point itself is not drawn
BOOL Polyline(HDC context, const POINT* points, int count);
// Starts at the current position and leaves it at the last point; Polyline neither uses nor moves
// it.
BOOL PolylineTo(HDC context, const POINT* points, DWORD count);
BOOL Rectangle(HDC context, int left, int top, int right, int bottom);
BOOL Ellipse(HDC context, int left, int top, int right, int bottom);
inline constexpr UINT FLOODFILLBORDER = 0;
inline constexpr UINT FLOODFILLSURFACE = 1;
// The kind gives the colour opposite roles: with FLOODFILLBORDER the fill spreads until it meets
// that colour, with FLOODFILLSURFACE it spreads only as long as it finds it.
BOOL ExtFloodFill(HDC context, int x, int y, COLORREF color, UINT kind);
BOOL FloodFill(HDC context, int x, int y, COLORREF border);

// A brush may also be given as a system colour's number plus 1.
int FillRect(HDC context, LPCRECT rect, HBRUSH brush);
int FrameRect(HDC context, LPCRECT rect, HBRUSH brush);
BOOL InvertRect(HDC context, LPCRECT rect);
// Inverts pixels, so a second call with the same rectangle removes the frame. Calls must therefore
// come in pairs, with nothing painted over the frame in between.
BOOL DrawFocusRect(HDC context, LPCRECT rect);

// An edge is an outer ring plus an inner one: EDGE_RAISED is 1 | 4, EDGE_ETCHED 2 | 4, EDGE_BUMP 1
// | 8 and EDGE_SUNKEN 2 | 8.
enum : UINT {
  BDR_RAISEDOUTER = 1,
  BDR_SUNKENOUTER = 2,
  BDR_RAISEDINNER = 4,
  BDR_SUNKENINNER = 8,
  BDR_OUTER = 3,
  BDR_INNER = 12,
  BDR_RAISED = 5,
  BDR_SUNKEN = 10,
  EDGE_RAISED = 5,
  EDGE_ETCHED = 6,
  EDGE_BUMP = 9,
  EDGE_SUNKEN = 10,
};
enum : UINT {
  BF_LEFT = 1,
  BF_TOP = 2,
  BF_RIGHT = 4,
  BF_BOTTOM = 8,
  BF_TOPLEFT = 3,
  BF_TOPRIGHT = 6,
  BF_BOTTOMLEFT = 9,
  BF_BOTTOMRIGHT = 12,
  BF_RECT = 15,
  BF_MIDDLE = 0x800,
  BF_SOFT = 0x1000,
  BF_ADJUST = 0x2000,
  BF_FLAT = 0x4000,
  BF_MONO = 0x8000,
};
// The rectangle is not const because BF_ADJUST shrinks it to the room inside the edge.
BOOL DrawEdge(HDC context, LPRECT rect, UINT edge, UINT flags);

// The low DFCS_ values mean something only together with their DFC_ type: 1 is minimise for a
// caption, a check mark for a menu and down for a scroll bar. Those from 0x100 up are flags to be
// added to them.
enum : UINT {
  DFC_CAPTION = 1,
  DFC_MENU = 2,
  DFC_SCROLL = 3,
  DFC_BUTTON = 4,
  DFCS_CAPTIONCLOSE = 0,
  DFCS_CAPTIONMIN = 1,
  DFCS_CAPTIONMAX = 2,
  DFCS_CAPTIONRESTORE = 3,
  DFCS_CAPTIONHELP = 4,
  DFCS_MENUARROW = 0,
  DFCS_MENUCHECK = 1,
  DFCS_MENUBULLET = 2,
  DFCS_MENUARROWRIGHT = 4,
  DFCS_MENUARROWUP = 8,
  DFCS_MENUARROWDOWN = 16,
  DFCS_SCROLLUP = 0,
  DFCS_SCROLLDOWN = 1,
  DFCS_SCROLLLEFT = 2,
  DFCS_SCROLLRIGHT = 3,
  DFCS_SCROLLCOMBOBOX = 5,
  DFCS_SCROLLSIZEGRIP = 8,
  DFCS_SCROLLSIZEGRIPRIGHT = 16,
  DFCS_BUTTONCHECK = 0,
  DFCS_BUTTONRADIOIMAGE = 1,
  DFCS_BUTTONRADIOMASK = 2,
  DFCS_BUTTONRADIO = 4,
  DFCS_BUTTON3STATE = 8,
  DFCS_BUTTONPUSH = 16,
  DFCS_INACTIVE = 0x100,
  DFCS_PUSHED = 0x200,
  DFCS_CHECKED = 0x400,
  DFCS_TRANSPARENT = 0x800,
  DFCS_HOT = 0x1000,
  DFCS_ADJUSTRECT = 0x2000,
  DFCS_FLAT = 0x4000,
  DFCS_MONO = 0x8000,
};
BOOL DrawFrameControl(HDC context, LPRECT rect, UINT type, UINT state);

// The DST_ kinds are numbers in the low four bits and the DSS_ values are flags above them: a
// disabled icon is 3 | 0x20 = 0x23. Mask the kind before comparing, as DST_ICON also has the bits
// of DST_TEXT and DST_PREFIXTEXT.
enum : UINT {
  DST_COMPLEX = 0,
  DST_TEXT = 1,
  DST_PREFIXTEXT = 2,
  DST_ICON = 3,
  DST_BITMAP = 4,
  DSS_NORMAL = 0,
  DSS_UNION = 0x10,
  DSS_DISABLED = 0x20,
  DSS_MONO = 0x80,
  DSS_RIGHT = 0x8000,
};
using DRAWSTATEPROC = BOOL (*)(HDC context, LPARAM data, WPARAM length, int width, int height);
BOOL DrawState(HDC context, HBRUSH brush, DRAWSTATEPROC draw, LPARAM data, WPARAM length, int x,
               int y, int width, int height, UINT flags);
using GRAYSTRINGPROC = BOOL (*)(HDC context, LPARAM data, int length);
BOOL GrayString(HDC context, HBRUSH brush, GRAYSTRINGPROC draw, LPARAM data, int length, int x,
                int y, int width, int height);

// ---- Fonts and text -----------------------------------------------------------------------

enum : int {
  FW_DONTCARE = 0,
  FW_THIN = 100,
  FW_EXTRALIGHT = 200,
  FW_LIGHT = 300,
  FW_NORMAL = 400,
  FW_REGULAR = 400,
  FW_MEDIUM = 500,
  FW_SEMIBOLD = 600,
  FW_DEMIBOLD = 600,
  FW_BOLD = 700,
  FW_EXTRABOLD = 800,
  FW_HEAVY = 900,
  FW_BLACK = 900,
};
enum : int {
  ANSI_CHARSET = 0,
  DEFAULT_CHARSET = 1,
  SYMBOL_CHARSET = 2,
  OEM_CHARSET = 255,
  OUT_DEFAULT_PRECIS = 0,
  OUT_STRING_PRECIS = 1,
  OUT_STROKE_PRECIS = 3,
  OUT_TT_PRECIS = 4,
  CLIP_DEFAULT_PRECIS = 0,
  CLIP_STROKE_PRECIS = 2,
  DEFAULT_QUALITY = 0,
  DRAFT_QUALITY = 1,
  PROOF_QUALITY = 2,
  NONANTIALIASED_QUALITY = 3,
  ANTIALIASED_QUALITY = 4,
  DEFAULT_PITCH = 0,
  // In a LOGFONT this 1 asks for fixed pitch, while the same bit in tmPitchAndFamily means
  // variable pitch. Copying that byte from a TEXTMETRIC into a LOGFONT would turn the request
  // round.
  FIXED_PITCH = 1,
  VARIABLE_PITCH = 2,
  FF_DONTCARE = 0,
  FF_ROMAN = 0x10,
  FF_SWISS = 0x20,
  FF_MODERN = 0x30,
  FF_SCRIPT = 0x40,
  FF_DECORATIVE = 0x50,
  TMPF_FIXED_PITCH = 1,  // set when the pitch is variable
  TMPF_VECTOR = 2,
  TMPF_TRUETYPE = 4,
};
inline constexpr DWORD TRUETYPE_FONTTYPE = 4;

// The parameters follow the order of LOGFONT's fields. Many are plain numbers of the same type, so
// the compiler does not notice when two are swapped.
HFONT CreateFont(int height, int width, int escapement, int orientation, int weight, DWORD italic,
                 DWORD underline, DWORD strikeOut, DWORD charSet, DWORD outPrecision,
                 DWORD clipPrecision, DWORD quality, DWORD pitchAndFamily, LPCSTR face);
HFONT CreateFontIndirect(const LOGFONT* font);
using FONTENUMPROC = int (*)(const LOGFONT* font, const TEXTMETRIC* metrics, DWORD type,
                             LPARAM data);
// Null as family: one call for each family. The callback's record is an ENUMLOGFONT.
int EnumFontFamilies(HDC context, LPCSTR family, FONTENUMPROC callback, LPARAM data);

BOOL GetTextMetrics(HDC context, LPTEXTMETRIC metrics);
int GetTextFace(HDC context, int size, LPSTR face);
BOOL GetTextExtentPoint32(HDC context, LPCSTR text, int length, LPSIZE size);
// The extents are running totals and not single widths: letters of 5, 6 and 7 give 5, 11 and 18,
// and a maxExtent of 12 gives a fit of 2. The array needs room for length entries.
BOOL GetTextExtentExPoint(HDC context, LPCSTR text, int length, int maxExtent, int* fit,
                          int* extents, LPSIZE size);
// Of the letters of Windows-1252, which a single byte can name.
BOOL GetCharWidth32(HDC context, UINT first, UINT last, int* widths);

// TA_CENTER contains the bit of TA_RIGHT, and TA_BASELINE that of TA_BOTTOM, so mask the whole
// group before comparing: (align & TA_CENTER) == TA_RIGHT. The ETO_ values belong to ExtTextOut
// and overlap these.
enum : UINT {
  TA_LEFT = 0,
  TA_NOUPDATECP = 0,
  TA_TOP = 0,
  TA_UPDATECP = 1,
  TA_RIGHT = 2,
  TA_CENTER = 6,
  TA_BOTTOM = 8,
  TA_BASELINE = 24,
  ETO_OPAQUE = 2,
  ETO_CLIPPED = 4,
  ETO_RTLREADING = 0x80,  // the text runs from right to left as a whole
};
UINT SetTextAlign(HDC context, UINT align);
BOOL TextOut(HDC context, int x, int y, LPCSTR text, int length);
BOOL ExtTextOut(HDC context, int x, int y, UINT options, LPCRECT rect, LPCSTR text, UINT length,
                const INT* widths);
LONG TabbedTextOut(HDC context, int x, int y, LPCSTR text, int length, int tabCount,
                   const INT* tabs, int tabOrigin);
// Width and height come packed in one number, the height in the upper 16 bits: 100 wide and 16
// high is 0x00100064.
DWORD GetTabbedTextExtent(HDC context, LPCSTR text, int length, int tabCount, const INT* tabs);

enum : UINT {
  DT_TOP = 0,
  DT_LEFT = 0,
  DT_CENTER = 1,
  DT_RIGHT = 2,
  DT_VCENTER = 4,
  DT_BOTTOM = 8,
  DT_WORDBREAK = 0x10,
  DT_SINGLELINE = 0x20,
  DT_EXPANDTABS = 0x40,
  // With this flag DrawText reads bits 8 to 15 of the format as the tab length, the same bits as
  // the flags from DT_NOCLIP to DT_END_ELLIPSIS. A tab length of 4 is 0x400, which otherwise means
  // DT_CALCRECT.
  DT_TABSTOP = 0x80,
  DT_NOCLIP = 0x100,
  DT_EXTERNALLEADING = 0x200,
  // Only measures: the rectangle is changed to fit the text and nothing is drawn. Callers who
  // still need the original rectangle must pass a copy.
  DT_CALCRECT = 0x400,
  DT_NOPREFIX = 0x800,
  DT_INTERNAL = 0x1000,
  DT_EDITCONTROL = 0x2000,
  DT_PATH_ELLIPSIS = 0x4000,
  DT_END_ELLIPSIS = 0x8000,
  DT_MODIFYSTRING = 0x10000,
  DT_RTLREADING = 0x20000,
  DT_WORD_ELLIPSIS = 0x40000,
  DT_HIDEPREFIX = 0x100000,
};
struct DRAWTEXTPARAMS {
  // To be set to sizeof(DRAWTEXTPARAMS) before the call.
  UINT cbSize;
  int iTabLength;
  int iLeftMargin;
  int iRightMargin;
  // Filled in by the call, unlike the fields above, which the caller sets.
  UINT uiLengthDrawn;
};
using LPDRAWTEXTPARAMS = DRAWTEXTPARAMS*;
// Both give the height of the text. With DT_MODIFYSTRING the text gets the ellipsis that was
// drawn; its buffer must have room for four more bytes.
int DrawText(HDC context, LPCSTR text, int length, LPRECT rect, UINT format);
// The text is not const because DT_MODIFYSTRING writes into it, so a string literal must not be
// passed with that flag. A length of -1 means that the text ends at its zero.
int DrawTextEx(HDC context, LPSTR text, int length, LPRECT rect, UINT format,
               LPDRAWTEXTPARAMS parameters);
