// What a device context draws with, as objects. Each owns its handle and deletes it in the end;
// Detach lets it go. What FromHandle gives is lent: it lasts until the thread is idle.
#pragma once

#include <utility>

#include "platform/classlib/object.h"
#include "platform/classlib/string.h"
#include "platform/windows/framework/geometry.h"
#include "platform/windows/windows.h"

// Declares typed owners for pens, brushes, fonts, bitmaps, palettes and regions over one shared
// handle member. Create and Load functions pass the system's new handle to Attach, whose result
// tells whether there is one. Conversion operators hand the handle back in its own type, so an
// object can stand where the system wants a handle. Deletion sits in the base class, and the
// derived classes add no cleanup.
class CDC;

class CGdiObject : public CObject {
  DECLARE_DYNCREATE(CGdiObject)
 public:
  CGdiObject() = default;
  ~CGdiObject() override { DeleteObject(); }
  // A copy would hold the same handle, and both destructors would delete it.
  CGdiObject(const CGdiObject&) = delete;
  CGdiObject& operator=(const CGdiObject&) = delete;

  static CGdiObject* FromHandle(HGDIOBJ object);
  operator HGDIOBJ() const { return m_hObject; }
  HGDIOBJ GetSafeHandle() const { return m_hObject; }
  BOOL Attach(HGDIOBJ object);  // FALSE for null
  // Leaves null behind, so the destructor has nothing to delete; the caller now answers for the
  // handle.
  HGDIOBJ Detach() { return std::exchange(m_hObject, HGDIOBJ()); }
  BOOL DeleteObject();
  // Stock objects belong to the system, and Win32 lets DeleteObject be called on them without
  // harm, so they need no special case here.
  BOOL CreateStockObject(int index) { return Attach(GetStockObject(index)); }
  int GetObject(int size, LPVOID buffer) const { return ::GetObject(m_hObject, size, buffer); }
  UINT GetObjectType() const { return ::GetObjectType(m_hObject); }

  // Null means that nothing is held. lend in gdi_objects.cpp writes it directly, without Attach.
  HGDIOBJ m_hObject;
};

class CPen : public CGdiObject {
  DECLARE_DYNAMIC(CPen)
 public:
  CPen() = default;
  CPen(int style, int width, COLORREF color);  // throws when it can't be made
  static CPen* FromHandle(HPEN pen);
  operator HPEN() const { return HPEN(m_hObject); }
  // The leading :: matters: without it the name would find this member and not the system's
  // function.
  BOOL CreatePen(int style, int width, COLORREF color) {
    return Attach(::CreatePen(style, width, color));
  }
  BOOL CreatePenIndirect(const LOGPEN* pen) { return Attach(::CreatePenIndirect(pen)); }
};

class CBrush : public CGdiObject {
  DECLARE_DYNAMIC(CBrush)
 public:
  CBrush() = default;
  // Explicit because a COLORREF is a plain number, which would otherwise turn into a brush
  // unasked.
  explicit CBrush(COLORREF color);
  CBrush(int hatch, COLORREF color);
  // Naming the class here also declares CBitmap, which is defined further down.
  explicit CBrush(class CBitmap* pattern);
  static CBrush* FromHandle(HBRUSH brush);
  operator HBRUSH() const { return HBRUSH(m_hObject); }
  BOOL CreateSolidBrush(COLORREF color) { return Attach(::CreateSolidBrush(color)); }
  BOOL CreateHatchBrush(int style, COLORREF color) {
    return Attach(::CreateHatchBrush(style, color));
  }
  BOOL CreatePatternBrush(CBitmap* pattern);
};

class CFont : public CGdiObject {
  DECLARE_DYNAMIC(CFont)
 public:
  CFont() = default;
  static CFont* FromHandle(HFONT font);
  operator HFONT() const { return HFONT(m_hObject); }
  BOOL CreateFontIndirect(const LOGFONT* font) { return Attach(::CreateFontIndirect(font)); }
  BOOL CreateFont(int height, int width, int escapement, int orientation, int weight, BYTE italic,
                  BYTE underline, BYTE strikeOut, BYTE charSet, BYTE outPrecision,
                  BYTE clipPrecision, BYTE quality, BYTE pitchAndFamily, LPCSTR face) {
    return Attach(::CreateFont(height, width, escapement, orientation, weight, italic, underline,
                               strikeOut, charSet, outPrecision, clipPrecision, quality,
                               pitchAndFamily, face));
  }
  // The size in tenths of a point, for a context or the screen.
  BOOL CreatePointFont(int tenths, LPCSTR face, CDC* context = nullptr);
  // Reads lfHeight as tenths of a point and ignores its sign: 90 and -90 both mean 9 points.
  BOOL CreatePointFontIndirect(const LOGFONT* font, CDC* context = nullptr);
  // Gives the number of bytes written, or 0 on failure.
  int GetLogFont(LOGFONT* font) const { return GetObject(sizeof *font, font); }
};

class CBitmap : public CGdiObject {
  DECLARE_DYNAMIC(CBitmap)
 public:
  CBitmap() = default;
  static CBitmap* FromHandle(HBITMAP bitmap);
  operator HBITMAP() const { return HBITMAP(m_hObject); }
  // Found along the chain of modules.
  BOOL LoadBitmap(LPCSTR name);
  BOOL LoadBitmap(UINT id) { return LoadBitmap(MAKEINTRESOURCE(static_cast<int>(id))); }
  // Black, grey and white shades become the system's button colours.
  BOOL CreateBitmap(int width, int height, UINT planes, UINT bitsPixel, const void* bits) {
    return Attach(::CreateBitmap(width, height, planes, bitsPixel, bits));
  }
  BOOL CreateCompatibleBitmap(CDC* context, int width, int height);
  int GetBitmap(BITMAP* bitmap) const { return GetObject(sizeof *bitmap, bitmap); }
  DWORD GetBitmapBits(DWORD size, LPVOID bits) const {
    return static_cast<DWORD>(::GetBitmapBits(*this, static_cast<LONG>(size), bits));
  }
  DWORD SetBitmapBits(DWORD size, const void* bits) {
    return static_cast<DWORD>(::SetBitmapBits(*this, size, bits));
  }
};

class CPalette : public CGdiObject {
  DECLARE_DYNAMIC(CPalette)
 public:
  CPalette() = default;
  static CPalette* FromHandle(HPALETTE palette);
  operator HPALETTE() const { return HPALETTE(m_hObject); }
  BOOL CreatePalette(const LOGPALETTE* palette) { return Attach(::CreatePalette(palette)); }
  BOOL CreateHalftonePalette(CDC* context);
};

class CRgn : public CGdiObject {
  DECLARE_DYNAMIC(CRgn)
 public:
  CRgn() = default;
  static CRgn* FromHandle(HRGN region);
  operator HRGN() const { return HRGN(m_hObject); }
  // The right and bottom edges lie outside: (0, 0, 10, 10) covers 0 to 9 both ways.
  BOOL CreateRectRgn(int l, int t, int r, int b) { return Attach(::CreateRectRgn(l, t, r, b)); }
  BOOL CreateRectRgnIndirect(LPCRECT rect) { return Attach(::CreateRectRgnIndirect(rect)); }
  BOOL CreateEllipticRgn(int l, int t, int r, int b) {
    return Attach(::CreateEllipticRgn(l, t, r, b));
  }
  // The result replaces the shape of this region, which must already exist, since the system
  // writes into a handle it is given and makes none. With RGN_COPY only `a` is used, so `b` may be
  // null. The answer is the kind of region that came out, or ERROR.
  int CombineRgn(const CRgn* a, const CRgn* b, int mode) {
    return ::CombineRgn(*this, a ? HRGN(*a) : HRGN(), b ? HRGN(*b) : HRGN(), mode);
  }
  int OffsetRgn(int x, int y) { return ::OffsetRgn(*this, x, y); }
  int OffsetRgn(POINT by) { return ::OffsetRgn(*this, by.x, by.y); }
  int GetRgnBox(LPRECT rect) const { return ::GetRgnBox(*this, rect); }
  BOOL PtInRegion(int x, int y) const { return ::PtInRegion(*this, x, y); }
  BOOL PtInRegion(POINT point) const { return ::PtInRegion(*this, point.x, point.y); }
  BOOL RectInRegion(LPCRECT rect) const { return ::RectInRegion(*this, rect); }
};
