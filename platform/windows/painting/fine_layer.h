// A second picture with more dots for each pixel of the first. On hosts that scale their screens it
// is the one that people see: all painting is repeated on it, and letters are drawn anew in its
// dots instead of being enlarged.
#pragma once

#include <QRect>

#include "platform/windows/painting/pixels.h"

namespace platform::painting {

// Covered parts of a mask: 0 not at all, 255 completely.
struct Mask {
  int width = 0;
  int height = 0;
  std::vector<BYTE> bits;
  std::vector<Pixel> colors;  // of a coloured picture, else empty

  // `count` dots from a place in the mask on, to one in the view.
  void stamp(const PixelView& view, int x, int y, int column, int line, int count,
             Pixel color) const {
    const std::ptrdiff_t start = std::ptrdiff_t{line} * width + column;
    if (colors.empty()) {
      view.stamp(x, y, count, bits.data() + start, color);
      return;
    }
    for (int i = 0; i < count; ++i)
      view.stamp(x + i, y, 1, &bits[static_cast<std::size_t>(start + i)],
                 colors[static_cast<std::size_t>(start + i)]);
  }
};

// What a Canvas paints through. Places are those of the first picture unless a comment says so.
class FineLayer {
 public:
  FineLayer() = default;  // there is none
  explicit FineLayer(const PixelView& dots);
  explicit operator bool() const { return dots_.top != nullptr; }

  // One row of a raster operation. `source` holds pixels, `fineSource` dots with the distance from
  // one of their rows to the next; where `keep` isn't 0, `keepCode` counts.
  struct Row {
    int x = 0;
    int y = 0;
    int count = 0;
    BYTE code = 0xCC;
    const Pixel* pattern = nullptr;
    const Pixel* source = nullptr;
    const Pixel* fineSource = nullptr;
    std::ptrdiff_t fineStride = 0;
    const BYTE* keep = nullptr;
    const Pixel* fineKeep = nullptr;  // the same in dots, as far apart as the rows of `fineSource`
    BYTE keepCode = 0xAA;
  };
  void paint(const Row& row);
  void cover(const QRect& part, Pixel color);
  // In dots.
  void stamp(const Mask& mask, int x, int y, Pixel color, const QRect& bounds);
  PixelBlock get(const QRect& area) const;

 private:
  const std::vector<Pixel>& expand(const Pixel* pixels, int count, std::vector<Pixel>& dots) const;

  PixelView dots_;
  std::vector<Pixel> pattern_, source_, target_, kept_;
};

}  // namespace platform::painting
