// Pictures with their own colours, drawn plainly, through a mask or dissolving.
#pragma once

#include "platform/windows/framework/framework.h"

class EXPORTED CDib : public CBitmap {
  DECLARE_DYNCREATE(CDib)
 public:
  CDib() = default;
  ~CDib() override;

  BOOL Load(const char* path);
  BOOL Load(UINT id);
  BOOL Load(HINSTANCE module, const char* resource);
  BOOL Load(HINSTANCE module, UINT id);
  BOOL Attach(HANDLE bitmap);
  BOOL DeleteObject();

  // No source: the whole picture. No destination: the source's place.
  BOOL Draw(CDC& dc, const CRect* dest = nullptr, const CRect* source = nullptr,
            BOOL useDrawDib = TRUE, CPalette* palette = nullptr, BOOL foreground = FALSE);
  // The ground stays where the mask is white. Only for pictures from a module.
  BOOL DrawMasked(CDC& dc, CBitmap* mask, const CRect* dest = nullptr,
                  const CRect* source = nullptr, CPalette* palette = nullptr,
                  BOOL foreground = FALSE);
  // Shows the picture where the brush's pattern is black; the ground stays where it is white.
  BOOL DissolveBitmap(CDC& dc, const CRect& dest, CBrush* brush);

  BOOL CreatePalette(CPalette& palette);
  UINT GetColorTable(RGBQUAD* table, UINT max);
  static UINT GetNumColors(void* header);
  static UINT GetPaletteSize(void* header);
  CPalette* GetPalette() { return &m_palette; }
  CSize GetSize() const { return {m_bm.bmWidth, m_bm.bmHeight}; }
  int GetWidth() const { return m_bm.bmWidth; }
  int GetHeight() const { return m_bm.bmHeight; }

 protected:
  BITMAP m_bm{};
  CPalette m_palette;
  HDRAWDIB m_hDrawDib;      // made at first use
  void* m_lpDIB = nullptr;  // in the module's resources
};

EXPORTED BOOL DrawBitmap(CDC& dc, CBitmap* bitmap, const CRect* dest, const CRect* source);
EXPORTED CSize GetBitmapSize(CBitmap* bitmap);  // 0, 0 without a picture
// A "JPG" resource. Null when there is none that can be read; else the caller deletes it.
EXPORTED CBitmap* CreateJpegFromResource(HINSTANCE module, UINT id);
