/*
 * Repeats painting on a denser picture: raster operations, plain areas, masks and reading back.
 * Places arrive in pixels, except in `stamp`, and are multiplied by one number of dots set for the
 * whole program. `paint` widens pattern and source, then for each row of dots reads what is there,
 * combines and writes. Its row buffers are members and are used again, so two threads mustn't
 * paint through one layer at once.
 */
#include "platform/windows/painting/fine_layer.h"

#include <algorithm>
#include <atomic>

#include "platform/windows/painting/surface.h"

namespace platform {

namespace {
std::atomic<int> dots = 1;
}

void setDotsPerPixel(int count) { dots = std::max(count, 1); }
int dotsPerPixel() { return dots; }

namespace painting {

FineLayer::FineLayer(const PixelView& dotsView) : dots_(dotsView) {}

const std::vector<Pixel>& FineLayer::expand(const Pixel* pixels, int count,
                                            std::vector<Pixel>& row) const {
  const int each = dotsPerPixel();
  row.resize(static_cast<std::size_t>(count) * static_cast<std::size_t>(each));
  // With 3 dots for each pixel, entries 0 to 2 come from pixel 0 and 3 to 5 from pixel 1.
  for (std::size_t i = 0; i < row.size(); ++i) row[i] = pixels[i / static_cast<std::size_t>(each)];
  return row;
}

void FineLayer::paint(const Row& row) {
  const int each = dotsPerPixel(), count = row.count * each;
  const Pixel* const pattern =
      row.pattern ? expand(row.pattern, row.count, pattern_).data() : nullptr;
  const Pixel* source = row.source ? expand(row.source, row.count, source_).data() : nullptr;
  target_.resize(static_cast<std::size_t>(count));
  for (int line = 0; line < each; ++line) {
    // Real dots take the place of the widened pixels, one row of them for each pass.
    if (row.fineSource) source = row.fineSource + line * row.fineStride;
    const int y = row.y * each + line;
    dots_.read(row.x * each, y, count, target_.data());
    // Copied before `combine` writes into target_, as both operations start from the old dots.
    if (row.keep) kept_ = target_;
    combine(row.code, pattern, source, target_.data(), count);
    if (row.keep) {
      combine(row.keepCode, pattern, source, kept_.data(), count);
      const Pixel* const fineKeep = row.fineKeep ? row.fineKeep + line * row.fineStride : nullptr;
      for (int i = 0; i < count; ++i)
        if (fineKeep ? fineKeep[i] != 0 : row.keep[i / each] != 0)
          target_[static_cast<std::size_t>(i)] = kept_[static_cast<std::size_t>(i)];
    }
    dots_.write(row.x * each, y, count, target_.data());
  }
}

void FineLayer::cover(const QRect& part, Pixel color) {
  const int each = dotsPerPixel(), count = part.width() * each;
  target_.assign(static_cast<std::size_t>(count), color);
  for (int line = 0; line < part.height() * each; ++line)
    dots_.write(part.x() * each, part.y() * each + line, count, target_.data());
}

void FineLayer::stamp(const Mask& mask, int x, int y, Pixel color, const QRect& bounds) {
  const QRect part =
      QRect(x, y, mask.width, mask.height) & bounds & QRect(0, 0, dots_.width, dots_.height);
  // The bottom of a QRect is its last row, hence `<=`; an empty overlap has it above the top, and
  // nothing is drawn.
  for (int line = part.top(); line <= part.bottom(); ++line) {
    mask.stamp(dots_, part.left(), line, part.left() - x, line - y, part.width(), color);
  }
}

PixelBlock FineLayer::get(const QRect& area) const {
  const int each = dotsPerPixel();
  PixelBlock block(area.width() * each, area.height() * each);
  for (int y = 0; y < block.height; ++y)
    dots_.read(area.x() * each, area.y() * each + y, block.width, block.row(y));
  return block;
}

}  // namespace painting
}  // namespace platform
