/*
 * Scales, cuts, masks and draws pictures that carry a mask, and converts them from and to QImage.
 * Black in the mask means opaque; white over a black picture pixel means a hole, and the drawing
 * depends on that pairing. Picture and mask can each have a finer version for dense screens.
 * Cutting and making holes repeat their work on it, while scaling to another size drops it.
 */
#include "platform/windows/painting/masked_picture.h"

#include <QPainter>
#include <algorithm>

#include "platform/windows/painting/surface.h"

namespace platform::painting {

PixelBlock scaled(const PixelBlock& block, int width, int height) {
  // An equal size returns a full copy, fine version included; the result below has none.
  if (width == block.width && height == block.height) return block;
  PixelBlock result(width, height);
  result.monochrome = block.monochrome;
  for (int y = 0; y < height; ++y) {
    // Takes the source pixel under the middle of each target pixel, without blending, so a mask
    // stays purely black and white. From 4 columns to 2, x = 0 and 1 read columns 1 and 3. The
    // index stays below the source size, and 64 bits keep the product from overflowing.
    const Pixel* from =
        block.row(static_cast<int>((2 * std::int64_t{y} + 1) * block.height / (2 * height)));
    for (int x = 0; x < width; ++x) {
      result.at(x, y) = from[(2 * std::int64_t{x} + 1) * block.width / (2 * width)];
    }
  }
  return result;
}

void MaskedPicture::setOpaque() {
  mask = PixelBlock(width(), height());
  if (picture.fine)
    mask.fine = std::make_shared<PixelBlock>(picture.fine->width, picture.fine->height);
}

std::optional<MaskedPicture> MaskedPicture::fine() const {
  // Half a pair is useless, so both the picture and the mask must have a fine version.
  if (!picture.fine || !mask.fine) return {};
  return MaskedPicture{*picture.fine, *mask.fine};
}

void MaskedPicture::setFine(MaskedPicture dots) {
  picture.fine = std::make_shared<PixelBlock>(std::move(dots.picture));
  mask.fine = std::make_shared<PixelBlock>(std::move(dots.mask));
}

MaskedPicture MaskedPicture::scaled(int toWidth, int toHeight) const {
  if (empty() || toWidth <= 0 || toHeight <= 0) return *this;
  return {painting::scaled(picture, toWidth, toHeight), painting::scaled(mask, toWidth, toHeight)};
}

// The area may reach beyond the picture. What lies outside keeps a white mask and so becomes a
// hole. If nothing overlaps, the loops don't run.
MaskedPicture MaskedPicture::part(const QRect& area) const {
  MaskedPicture result{PixelBlock(area.width(), area.height()),
                       PixelBlock(area.width(), area.height(), white)};
  const QRect existing = area & QRect(0, 0, width(), height());
  for (int y = existing.top(); y <= existing.bottom(); ++y) {
    for (int x = existing.left(); x <= existing.right(); ++x) {
      result.picture.at(x - area.x(), y - area.y()) = picture.at(x, y);
      result.mask.at(x - area.x(), y - area.y()) = mask.at(x, y);
    }
  }
  // The fine version is cut at the same place in its own dots: with two per pixel, a 16 by 16 area
  // at (3, 2) becomes 32 by 32 at (6, 4).
  if (const auto dots = fine()) {
    const int each = dotsPerPixel();
    result.setFine(dots->part(QRect(area.topLeft() * each, area.size() * each)));
  }
  return result;
}

MaskedPicture withHoles(const PixelBlock& block, Pixel color) {
  MaskedPicture result{block, PixelBlock(block.width, block.height)};
  result.picture.monochrome = false;
  for (std::size_t i = 0; i < block.pixels.size(); ++i) {
    if (block.pixels[i] != color) continue;
    result.mask.pixels[i] = white;
    // Holes must be black in the picture, because drawMasked combines it by XOR and only black
    // leaves the target unchanged.
    result.picture.pixels[i] = black;
  }
  if (block.fine) result.setFine(withHoles(*block.fine, color));
  return result;
}

void drawMasked(const DeviceContext& context, const QRect& to, const MaskedPicture& picture,
                Show show) {
  if (picture.empty() || to.isEmpty()) return;
  Canvas::Transfer job;
  job.to = to;
  job.from = QRect(0, 0, picture.width(), picture.height());
  const Ink ink(black);
  Canvas canvas(context);
  // To show both, the mask must go first: AND clears the target where the mask is black and keeps
  // it where it is white. XOR then puts the picture into the cleared places. An opaque 0x0000FF
  // over 0x123456 gives 0, then 0x0000FF. Picture or mask alone is plainly copied.
  if (show != Show::picture) {
    job.code = rasterCode(show == Show::both ? SRCAND : SRCCOPY);
    canvas.put(picture.mask, job, ink);
  }
  if (show != Show::mask) {
    job.code = rasterCode(show == Show::both ? SRCINVERT : SRCCOPY);
    canvas.put(picture.picture, job, ink);
  }
}

QImage toImage(const MaskedPicture& picture) {
  if (picture.empty()) return {};
  QImage image(picture.width(), picture.height(), QImage::Format_ARGB32);
  for (int y = 0; y < picture.height(); ++y) {
    auto* row = reinterpret_cast<QRgb*>(image.scanLine(y));
    for (int x = 0; x < picture.width(); ++x) {
      // A white mask over a coloured pixel would invert parts of the target when drawn. Alpha
      // can't express that, so such a pixel becomes opaque.
      const bool hole = picture.mask.at(x, y) && !picture.picture.at(x, y);
      row[x] = hole ? 0 : 0xFF000000 | picture.picture.at(x, y);
    }
  }
  return image;
}

MaskedPicture fromImage(const QImage& image) {
  if (image.isNull()) return {};
  const QImage source = image.convertToFormat(QImage::Format_ARGB32);
  MaskedPicture result{PixelBlock(source.width(), source.height()),
                       PixelBlock(source.width(), source.height())};
  for (int y = 0; y < source.height(); ++y) {
    const auto* row = reinterpret_cast<const QRgb*>(source.constScanLine(y));
    for (int x = 0; x < source.width(); ++x) {
      // The mask knows no half tones: alpha 127 becomes a hole, 128 is fully opaque.
      const bool hole = qAlpha(row[x]) < 128;
      result.mask.at(x, y) = hole ? white : black;
      result.picture.at(x, y) = hole ? black : row[x] & 0xFFFFFF;
    }
  }
  return result;
}

// Blends the image over COLOR_3DFACE and takes the opaque pixels from there, so half transparent
// edges get a mixed colour instead of their full one. Pixels that fromImage made holes stay black,
// as drawing needs.
MaskedPicture withoutSoftEdges(const QImage& image) {
  MaskedPicture result = fromImage(image);
  QImage flat(image.size(), QImage::Format_RGB32);
  flat.fill(pixelOf(GetSysColor(COLOR_3DFACE)));
  QPainter(&flat).drawImage(0, 0, image);
  for (int y = 0; y < result.height(); ++y)
    for (int x = 0; x < result.width(); ++x)
      if (!result.mask.at(x, y)) result.picture.at(x, y) = flat.pixel(x, y) & 0xFFFFFF;
  return result;
}

}  // namespace platform::painting
