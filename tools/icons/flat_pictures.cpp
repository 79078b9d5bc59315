/*
 * Turns drawings with soft edges into what their readers can use. flatten() makes an opaque
 * picture in which holes have the mask colour and other pixels are blended with the ground, then
 * tinted for their state. writeIcon() instead keeps the transparency and packs several sizes into
 * one icon file: a directory first, then the pictures from iconPicture().
 */
#include "tools/icons/flat_pictures.h"

#include <fstream>

#include "tools/icons/bytes.h"

namespace makeicons {
namespace {

// An alpha of 127 is a hole, 128 is not.
bool isHole(QRgb pixel) { return qAlpha(pixel) < 128; }

// A share of 255 gives the colour alone, 0 the ground: 200 over 100 with share 128 gives 150.
int mixed(int color, int ground, int share) {
  return (color * share + ground * (255 - share)) / 255;
}

QRgb mixed(QRgb color, QRgb ground, int share) {
  return qRgb(mixed(qRed(color), qRed(ground), share), mixed(qGreen(color), qGreen(ground), share),
              mixed(qBlue(color), qBlue(ground), share));
}

QRgb inState(QRgb color, QRgb ground, State state) {
  // Black becomes 45 of 255 in each channel.
  if (state == State::hot) return mixed(color, qRgb(255, 255, 255), 210);
  if (state == State::disabled) {
    const int gray = qGray(color);
    return mixed(qRgb(gray, gray, gray), ground, 150);
  }
  return color;
}

std::string iconPicture(const QImage& drawing) {
  Bytes out;
  out.add(40, 4);
  out.add(static_cast<std::uint32_t>(drawing.width()), 4);
  out.add(static_cast<std::uint32_t>(drawing.height() * 2), 4);  // the mask counts as well
  out.add(1, 2);
  out.add(32, 2);
  for (int i = 0; i < 6; ++i) out.add(0, 4);
  for (int y = drawing.height() - 1; y >= 0; --y)
    for (int x = 0; x < drawing.width(); ++x) out.add(drawing.pixel(x, y), 4);
  for (int y = drawing.height() - 1; y >= 0; --y) {
    for (int x = 0; x < drawing.width(); x += 8) {
      std::uint32_t holes = 0;
      // The leftmost pixel has the highest bit, and bits beyond the edge count as holes: at width
      // 20 the third byte ends in four set bits.
      for (int bit = 0; bit < 8; ++bit)
        if (x + bit >= drawing.width() || isHole(drawing.pixel(x + bit, y))) holes |= 0x80u >> bit;
      out.add(holes, 1);
    }
    // Header and pixels fill whole groups of four bytes, so padding the total length pads this
    // row.
    out.pad();
  }
  return out.data();
}

}  // namespace

QImage flatten(const QImage& drawing, const Entry& entry, State state) {
  QImage result(drawing.size(), QImage::Format_RGB32);
  const QRgb mask = entry.mask.rgb();
  for (int y = 0; y < drawing.height(); ++y) {
    for (int x = 0; x < drawing.width(); ++x) {
      const QRgb pixel = drawing.pixel(x, y);
      // Tested before blending, which would lose the alpha.
      if (isHole(pixel)) {
        result.setPixel(x, y, mask);
        continue;
      }
      QRgb color =
          inState(mixed(pixel, entry.ground.rgb(), qAlpha(pixel)), entry.ground.rgb(), state);
      if (color == mask) color ^= 0x010101;  // else it would be a hole
      result.setPixel(x, y, color);
    }
  }
  return result;
}

void writeIcon(const std::filesystem::path& file, const std::vector<QImage>& drawings) {
  Bytes head;
  head.add(0, 2);
  head.add(1, 2);
  head.add(static_cast<std::uint32_t>(drawings.size()), 2);
  std::string pictures;
  for (const QImage& drawing : drawings) {
    const std::string picture = iconPicture(drawing);
    // One byte: a width of 256 becomes 0, which icon files read as 256.
    head.add(static_cast<std::uint32_t>(drawing.width()), 1);
    head.add(static_cast<std::uint32_t>(drawing.height()), 1);
    head.add(0, 2);
    head.add(1, 2);
    head.add(32, 2);
    head.add(static_cast<std::uint32_t>(picture.size()), 4);
    // Where this picture begins, so it must be worked out before the picture is appended. With two
    // drawings the first begins at 6 + 32 = 38.
    head.add(static_cast<std::uint32_t>(6 + 16 * drawings.size() + pictures.size()), 4);
    pictures += picture;
  }
  const std::string content = head.data() + pictures;
  std::ofstream out(file, std::ios::binary);
  if (!out.write(content.data(), static_cast<std::streamsize>(content.size())).flush())
    throw std::runtime_error("cannot write " + file.string());
}

}  // namespace makeicons
