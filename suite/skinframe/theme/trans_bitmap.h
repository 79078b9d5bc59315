// A picture with a mask of its own, and the etched look of what is disabled.
#pragma once

#include "platform/windows/framework/framework.h"

// The colour of its top-left pixel is transparent.
class EXPORTED CTransBmp : public CBitmap {
 public:
  ~CTransBmp() override;

  BOOL Load(const char* path);
  int GetWidth() const;
  int GetHeight() const;
  void Draw(HDC dc, int x, int y);
  void Draw(CDC* dc, int x, int y);
  // Stretched, unless a length is 0.
  void DrawTrans(HDC dc, int x, int y, int width = 0, int height = 0);
  void DrawTrans(CDC* dc, int x, int y, int width = 0, int height = 0);

  // New bitmaps belong to the caller. The first is the picture on the context's ground.
  HBITMAP CreateTransparentBitmap(HDC dc, UINT resourceId);
  HBITMAP CreateDisabledBitmap(HBITMAP source);

 private:
  void CreateMask(HDC dc);
  void Compose(CDC& ground, int x, int y, CDC& result);

  HBITMAP m_hbmMask;
};
