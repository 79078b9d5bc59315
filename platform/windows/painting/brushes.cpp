// Making pens, brushes and palettes.
#include <array>

#include "platform/windows/painting/context.h"

using namespace platform::painting;

namespace {

// Eight rows of eight pixels for each hatch style; a set bit is a line.
constexpr std::array<std::array<BYTE, 8>, 6> hatches = {{
    {0, 0, 0, 0xFF, 0, 0, 0, 0},
    {0x10, 0x10, 0x10, 0x10, 0x10, 0x10, 0x10, 0x10},
    {0x80, 0x40, 0x20, 0x10, 0x08, 0x04, 0x02, 0x01},
    {0x01, 0x02, 0x04, 0x08, 0x10, 0x20, 0x40, 0x80},
    {0x10, 0x10, 0x10, 0xFF, 0x10, 0x10, 0x10, 0x10},
    {0x81, 0x42, 0x24, 0x18, 0x18, 0x24, 0x42, 0x81},
}};

}  // namespace

HPEN CreatePen(int style, int width, COLORREF color) {
  // A negative width counts as its absolute value, so -3 makes a pen of width 3.
  const LOGPEN log{static_cast<UINT>(style), {std::abs(width), 0}, color};
  return CreatePenIndirect(&log);
}

HPEN CreatePenIndirect(const LOGPEN* pen) {
  return pen ? HPEN(addGdiObject(std::make_shared<Pen>(*pen))) : HPEN();
}

HBRUSH CreateSolidBrush(COLORREF color) {
  return HBRUSH(addGdiObject(std::make_shared<Brush>(LOGBRUSH{BS_SOLID, color, 0})));
}

HBRUSH CreateHatchBrush(int style, COLORREF color) {
  // The styles run from 0 to 5 and index the six patterns above, so this check also guards the
  // table access.
  if (style < HS_HORIZONTAL || style > HS_DIAGCROSS) return {};
  auto brush = std::make_shared<Brush>(LOGBRUSH{BS_HATCHED, color, static_cast<ULONG_PTR>(style)});
  // The pattern holds just black lines on white; the colour stays in the LOGBRUSH.
  brush->pattern = PixelBlock(8, 8, white);
  brush->pattern.monochrome = true;
  for (int y = 0; y < 8; ++y) {
    const BYTE row = hatches[static_cast<std::size_t>(style)][static_cast<std::size_t>(y)];
    for (int x = 0; x < 8; ++x) {
      // The highest bit is the leftmost pixel, so a row of 0x10 blackens x = 3.
      if (row & (0x80 >> x)) brush->pattern.at(x, y) = black;
    }
  }
  return HBRUSH(addGdiObject(std::move(brush)));
}

HBRUSH CreatePatternBrush(HBITMAP handle) {
  const auto bitmap = findGdiObject<Bitmap>(handle);
  if (!bitmap) return invalidHandle(HBRUSH());
  auto brush = std::make_shared<Brush>(LOGBRUSH{BS_PATTERN, 0, handle.number()});
  // The brush gets its own copy of the pixels, so it does not change when the program later draws
  // on the bitmap or deletes it.
  brush->pattern = bitmap->copy();
  return HBRUSH(addGdiObject(std::move(brush)));
}

HPALETTE CreatePalette(const LOGPALETTE* log) {
  if (!log) return {};
  auto palette = std::make_shared<Palette>();
  // The entries follow the header in memory, and the caller must supply as many as palNumEntries
  // says.
  palette->entries.assign(log->palPalEntry, log->palPalEntry + log->palNumEntries);
  return HPALETTE(addGdiObject(std::move(palette)));
}

// The context plays no part: each call makes a new palette of the same 256 standard colours, in
// the order of standardColors.
HPALETTE CreateHalftonePalette(HDC) {
  auto palette = std::make_shared<Palette>();
  for (const Pixel color : standardColors(8)) {
    const COLORREF value = colorOf(color);
    palette->entries.push_back({GetRValue(value), GetGValue(value), GetBValue(value), 0});
  }
  return HPALETTE(addGdiObject(std::move(palette)));
}

// The result counts remapped entries, and with no device palette there are none.
UINT RealizePalette(HDC) { return 0; }
