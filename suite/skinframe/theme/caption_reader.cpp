#include "suite/skinframe/theme/caption_reader.h"

#include <algorithm>

COLORREF CaptionReader::Pixel(int x, int y) const {
  return m_picture.GetPixel(std::clamp(x, 0, m_size.cx - 1), std::clamp(y, 0, m_size.cy - 1));
}

int CaptionReader::MarkerRight(int x, int y) const {
  while (x < m_size.cx && !IsMarker(x, y)) ++x;
  return x;
}

int CaptionReader::MarkerBelow(int x, int y) const {
  while (y < m_size.cy && !IsMarker(x, y)) ++y;
  return y;
}

int CaptionReader::SkipMarker(int x, int y) const {
  while (x < m_size.cx && IsMarker(x, y)) ++x;
  return x;
}

CPoint CaptionReader::FindPiece(int x) const {
  for (; x < m_size.cx; ++x)
    for (int y = 0; y < m_size.cy; ++y)
      if (!IsMarker(x, y)) return {x, y};
  return {m_size.cx, 0};
}
