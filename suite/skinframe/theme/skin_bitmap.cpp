#include "suite/skinframe/theme/skin_bitmap.h"

#include "suite/skinframe/library.h"
#include "suite/skinframe/theme/picture_dc.h"

namespace {

// The theme's palette, for displays that have one.
void RealizeThemePalette(CDC& dc) {
  CPalette* const palette = GetPalette();
  if (!palette || !palette->GetSafeHandle()) return;
  dc.SelectPalette(palette, FALSE);
  dc.RealizePalette();
}

UINT SectionFlagForPalettes() {
  CClientDC screen(nullptr);
  return screen.GetDeviceCaps(RASTERCAPS) & RC_PALETTE ? UINT{LR_CREATEDIBSECTION} : 0;
}

}  // namespace

BOOL CEBitmap::Load(const char* path) {
  return Attach(::LoadImage(nullptr, path, IMAGE_BITMAP, 0, 0,
                            LR_LOADFROMFILE | LR_DEFAULTSIZE | SectionFlagForPalettes()));
}

BOOL CEBitmap::Load(HINSTANCE module, const char* resource) {
  return Attach(
      ::LoadImage(module, resource, IMAGE_BITMAP, 0, 0, LR_DEFAULTSIZE | SectionFlagForPalettes()));
}

BOOL CEBitmap::Attach(HANDLE bitmap) {
  DeleteObject();
  m_bm = {};
  return CBitmap::Attach(HBITMAP(bitmap)) && GetBitmap(&m_bm);
}

void CEBitmap::Draw(CDC& dc, int x, int y) {
  CPictureDC picture(dc, *this);
  RealizeThemePalette(dc);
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
  RealizeThemePalette(dc);
  CPictureDC picture(dc, {width, height}), result(dc, {width, height});
  picture.BitBlt(0, 0, width, height, &source, sourceX, sourceY, SRCCOPY);
  result.BitBlt(0, 0, width, height, &dc, x, y, SRCCOPY);

  CBitmap mask;  // white where the picture is transparent
  mask.CreateBitmap(width, height, 1, 1, nullptr);
  CPictureDC maskDC(dc, mask);
  picture.SetBkColor(transparent == cornerColor ? source.GetPixel(0, 0) : transparent);
  maskDC.BitBlt(0, 0, width, height, &picture, 0, 0, SRCCOPY);

  // The picture turns black where it is transparent, the ground where it isn't.
  picture.SetBkColor(RGB(0, 0, 0));
  picture.SetTextColor(RGB(255, 255, 255));
  picture.BitBlt(0, 0, width, height, &maskDC, 0, 0, SRCAND);
  result.SetBkColor(RGB(255, 255, 255));
  result.SetTextColor(RGB(0, 0, 0));
  result.BitBlt(0, 0, width, height, &maskDC, 0, 0, SRCAND);
  result.BitBlt(0, 0, width, height, &picture, 0, 0, SRCPAINT);
  dc.BitBlt(x, y, width, height, &result, 0, 0, SRCCOPY);  // at once
}
