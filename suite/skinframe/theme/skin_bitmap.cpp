#include "suite/skinframe/theme/skin_bitmap.h"

#include "suite/skinframe/library.h"
#include "suite/skinframe/theme/picture_dc.h"

namespace {

// The theme's palette, for displays that have one.
void realizeThemePalette(CDC& dc) {
  CPalette* const palette = GetPalette();
  if (!palette || !palette->GetSafeHandle()) return;
  dc.SelectPalette(palette, FALSE);
  dc.RealizePalette();
}

UINT sectionFlagForPalettes() {
  CClientDC screen(nullptr);
  return screen.GetDeviceCaps(RASTERCAPS) & RC_PALETTE ? UINT{LR_CREATEDIBSECTION} : 0;
}

}  // namespace

BOOL CEBitmap::Load(const char* path) {
  return Attach(::LoadImage(nullptr, path, IMAGE_BITMAP, 0, 0,
                            LR_LOADFROMFILE | LR_DEFAULTSIZE | sectionFlagForPalettes()));
}

BOOL CEBitmap::Load(HINSTANCE module, const char* resource) {
  return Attach(
      ::LoadImage(module, resource, IMAGE_BITMAP, 0, 0, LR_DEFAULTSIZE | sectionFlagForPalettes()));
}

BOOL CEBitmap::Attach(HANDLE bitmap) {
  DeleteObject();
  m_bm = {};
  return CBitmap::Attach(HBITMAP(bitmap)) && GetBitmap(&m_bm);
}

void CEBitmap::Draw(CDC& dc, int x, int y) {
  CPictureDC picture(dc, *this);
  realizeThemePalette(dc);
  dc.BitBlt(x, y, GetWidth(), GetHeight(), &picture, 0, 0, SRCCOPY);
}

void CEBitmap::DrawTransparent(CDC& dc, int x, int y, COLORREF transparent) {
  DrawTransparent(dc, x, y, GetWidth(), GetHeight(), 0, 0, transparent);
}

void CEBitmap::DrawTransparent(CDC& dc, CPoint& dest, CRect& source, COLORREF transparent) {
  DrawTransparent(dc, dest.x, dest.y, source.Width(), source.Height(), source.left, source.top,
                  transparent);
}

void CEBitmap::DrawTransparent(CDC& dc, int x, int y, int width, int height, int sourceX,
                               int sourceY, COLORREF transparent) {
  if (!GetSafeHandle()) return;
  CPictureDC picture(dc, *this);
  DrawTransparent(dc, x, y, width, height, picture, sourceX, sourceY, transparent);
}

void CEBitmap::DrawTransparent(CDC& dc, int x, int y, int width, int height, CDC& source,
                               int sourceX, int sourceY, COLORREF transparent) {
  if (width <= 0 || height <= 0) return;
  realizeThemePalette(dc);
  if (transparent == cornerColor) transparent = source.GetPixel(0, 0);
  TransparentBlt(dc, x, y, width, height, source, sourceX, sourceY, width, height, transparent);
}
