// Bitmaps and the host's pictures, made of each other.
#include <QImage>

#include "platform/windows/painting/objects.h"
#include "platform/windows/painting/surface.h"

using namespace platform::painting;

namespace platform {

QImage imageOf(HBITMAP handle) {
  const auto bitmap = findGdiObject<Bitmap>(handle);
  if (!bitmap) return {};
  // copy() takes the bitmap's lock itself, so the loops below work on a private block without
  // holding it.
  const PixelBlock block = bitmap->copy();
  QImage image(block.width, block.height, QImage::Format_RGB32);
  for (int y = 0; y < block.height; ++y) {
    auto* row = reinterpret_cast<QRgb*>(image.scanLine(y));
    // Format_RGB32 expects 0xFF in the top byte, which a Pixel leaves at zero.
    for (int x = 0; x < block.width; ++x) row[x] = 0xFF000000 | block.at(x, y);
  }
  return image;
}

// Takes an image of whatever format; a null one gives an empty block.
static PixelBlock blockOf(const QImage& source) {
  const QImage image = source.convertToFormat(QImage::Format_RGB32);
  PixelBlock block(image.width(), image.height());
  for (int y = 0; y < block.height; ++y) {
    const auto* row = reinterpret_cast<const QRgb*>(image.constScanLine(y));
    for (int x = 0; x < block.width; ++x) block.at(x, y) = row[x] & 0xFFFFFF;
  }
  return block;
}

HBITMAP createBitmap(const QImage& image, const QImage& fine) {
  const auto bitmap = image.isNull() ? nullptr : Bitmap::create(blockOf(image));
  if (!bitmap) return {};
  // Set before the bitmap gets its handle, so nobody else can reach it yet and no lock is needed.
  bitmap->fine = blockOf(fine);
  return HBITMAP(addGdiObject(bitmap));
}

}  // namespace platform
