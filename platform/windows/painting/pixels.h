// Pixels in memory, whatever their depth. All painting reads and writes rows of plain 32-bit
// colours through a PixelView, so the raster operations exist once.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "platform/kernel/types.h"

namespace platform::painting {

using Pixel = std::uint32_t;  // 0x00RRGGBB
inline constexpr Pixel black = 0;
inline constexpr Pixel white = 0xFFFFFF;

constexpr Pixel pixelOf(COLORREF color) {
  return ((color & 0xFF) << 16) | (color & 0xFF00) | ((color >> 16) & 0xFF);
}
constexpr COLORREF colorOf(Pixel pixel) { return pixelOf(pixel); }

// A rectangle of pixels, first row on top. `monochrome` pixels are black (0) and white (1) until
// they meet a coloured target, which then decides their colours.
struct PixelBlock {
  PixelBlock() = default;
  PixelBlock(int blockWidth, int blockHeight, Pixel color = black)
      : width(blockWidth),
        height(blockHeight),
        pixels(static_cast<std::size_t>(blockWidth) * static_cast<std::size_t>(blockHeight),
               color) {}
  bool empty() const { return pixels.empty(); }
  Pixel* row(int y) {
    return pixels.data() + static_cast<std::size_t>(y) * static_cast<std::size_t>(width);
  }
  const Pixel* row(int y) const {
    return pixels.data() + static_cast<std::size_t>(y) * static_cast<std::size_t>(width);
  }
  Pixel& at(int x, int y) { return row(y)[x]; }
  Pixel at(int x, int y) const { return row(y)[x]; }

  int width = 0;
  int height = 0;
  bool monochrome = false;
  std::vector<Pixel> pixels;
  std::shared_ptr<const PixelBlock> fine;  // the same with more dots, if there is such a picture
};

// Which bits of a 16- or 32-bit pixel hold a colour.
struct ColorMasks {
  DWORD red = 0xFF0000;
  DWORD green = 0xFF00;
  DWORD blue = 0xFF;
  friend bool operator==(const ColorMasks&, const ColorMasks&) = default;
};
inline constexpr ColorMasks masks555{0x7C00, 0x3E0, 0x1F};
inline constexpr ColorMasks masks565{0xF800, 0x7E0, 0x1F};
inline constexpr ColorMasks masks888{};

// Borrows the memory of a bitmap or a window's image. Rows and columns must lie inside.
struct PixelView {
  BYTE* top = nullptr;        // first byte of the upper row
  std::ptrdiff_t stride = 0;  // negative when the rows lie bottom up
  int width = 0;
  int height = 0;
  int depth = 32;
  bool monochrome = false;
  Pixel opaque = 0;  // set in every 32-bit pixel that is written
  ColorMasks masks;
  const Pixel* colors = nullptr;  // 1 << depth entries, for 8 bits and less

  void read(int x, int y, int count, Pixel* target) const;
  void write(int x, int y, int count, const Pixel* source) const;
  // Where the source has the colour `hole`, the pixel stays as it is.
  void writeAround(Pixel hole, int x, int y, int count, const Pixel* source) const;
  // One colour as far as the mask covers each pixel, of 255.
  void stamp(int x, int y, int count, const BYTE* mask, Pixel color) const;
};

// The eight bits of a ternary raster code, from its documented 32-bit form.
constexpr BYTE rasterCode(DWORD operation) { return static_cast<BYTE>(operation >> 16); }
constexpr bool usesPattern(BYTE code) { return ((code >> 4) & 0xF) != (code & 0xF); }
constexpr bool usesSource(BYTE code) { return ((code >> 2) & 0x33) != (code & 0x33); }
constexpr bool usesTarget(BYTE code) { return ((code >> 1) & 0x55) != (code & 0x55); }
// The same for R2_*, the pen taking the pattern's place.
BYTE rasterCodeOfPen(int operation);

// target = operation(pattern, source, target) for each bit of each pixel.
void combine(BYTE code, const Pixel* pattern, const Pixel* source, Pixel* target, int count);

int nearestColor(const Pixel* colors, int count, Pixel wanted);

}  // namespace platform::painting
