// A picture that draws itself with one colour left out.
#pragma once

#include "platform/windows/framework/framework.h"

// A bitmap from a file or a module. What is drawn "transparent" leaves out the pixels of one
// colour.
class EXPORTED CEBitmap : public CBitmap {
 public:
  // Stands for the colour of the top-left pixel.
  static constexpr COLORREF cornerColor = 0xFF000000;

  BOOL Load(const char* path);
  BOOL Load(HINSTANCE module, const char* resource);
  BOOL Attach(HANDLE bitmap);
  int GetWidth() const { return m_bm.bmWidth; }
  int GetHeight() const { return m_bm.bmHeight; }

  virtual void Draw(CDC& dc, int x, int y);
  void DrawTransparent(CDC& dc, int x, int y, COLORREF transparent);
  void DrawTransparent(CDC& dc, CPoint& dest, CRect& source, COLORREF transparent);
  // Takes the picture from another context, which is as large as this bitmap or larger.
  void DrawTransparent(CDC& dc, int x, int y, int width, int height, CDC& source, int sourceX,
                       int sourceY, COLORREF transparent);

 protected:
  void DrawTransparent(CDC& dc, int x, int y, int width, int height, int sourceX, int sourceY,
                       COLORREF transparent);

  BITMAP m_bm{};
};
