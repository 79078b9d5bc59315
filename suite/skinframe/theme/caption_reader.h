// Finds its way through the picture of the theme's caption.
#pragma once

#include "platform/windows/framework/framework.h"

// The picture holds pieces with runs of one marker colour between them. All searches end at the
// picture's edges, so a picture that lacks a piece gives an empty one.
class CaptionReader {
 public:
  CaptionReader(CDC& picture, CSize size)
      : m_picture(picture), m_size(size), m_marker(Pixel(0, size.cy - 1)) {}

  CSize GetSize() const { return m_size; }
  COLORREF Pixel(int x, int y) const;  // beyond the edges the nearest one
  bool IsMarker(int x, int y) const { return Pixel(x, y) == m_marker; }

  // The first column from x on, or the first row from y on, that has the marker there.
  int MarkerRight(int x, int y) const;
  int MarkerBelow(int x, int y) const;
  int SkipMarker(int x, int y) const;  // the first column from x on that hasn't
  // The first pixel of a piece that lies right of x, column by column from the top.
  CPoint FindPiece(int x) const;

 private:
  CDC& m_picture;
  const CSize m_size;
  const COLORREF m_marker;
};
