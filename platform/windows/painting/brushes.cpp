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

std::uint32_t entryPixel(const PALETTEENTRY& entry) {
  return pixelOf(RGB(entry.peRed, entry.peGreen, entry.peBlue));
}

}  // namespace

HPEN CreatePen(int style, int width, COLORREF color) {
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
  if (style < HS_HORIZONTAL || style > HS_DIAGCROSS) return {};
  auto brush = std::make_shared<Brush>(LOGBRUSH{BS_HATCHED, color, static_cast<ULONG_PTR>(style)});
  brush->pattern = PixelBlock(8, 8, white);
  brush->pattern.monochrome = true;
  for (int y = 0; y < 8; ++y) {
    const BYTE row = hatches[static_cast<std::size_t>(style)][static_cast<std::size_t>(y)];
    for (int x = 0; x < 8; ++x) {
      if (row & (0x80 >> x)) brush->pattern.at(x, y) = black;
    }
  }
  return HBRUSH(addGdiObject(std::move(brush)));
}

HBRUSH CreatePatternBrush(HBITMAP handle) {
  const auto bitmap = findGdiObject<Bitmap>(handle);
  if (!bitmap) return invalidHandle(HBRUSH());
  auto brush = std::make_shared<Brush>(LOGBRUSH{BS_PATTERN, 0, handle.number()});
  brush->pattern = bitmap->copy();
  return HBRUSH(addGdiObject(std::move(brush)));
}

HBRUSH CreateBrushIndirect(const LOGBRUSH* log) {
  if (!log) return {};
  switch (log->lbStyle) {
    case BS_SOLID:
    case BS_NULL:
      return HBRUSH(addGdiObject(std::make_shared<Brush>(*log)));
    case BS_HATCHED:
      return CreateHatchBrush(static_cast<int>(log->lbHatch), log->lbColor);
    case BS_PATTERN:
      return CreatePatternBrush(HBITMAP(log->lbHatch));
    case BS_DIBPATTERNPT:
      return CreateDIBPatternBrushPt(reinterpret_cast<const void*>(log->lbHatch), log->lbColor);
    default:
      return {};
  }
}

HPALETTE CreatePalette(const LOGPALETTE* log) {
  if (!log) return {};
  auto palette = std::make_shared<Palette>();
  palette->entries.assign(log->palPalEntry, log->palPalEntry + log->palNumEntries);
  return HPALETTE(addGdiObject(std::move(palette)));
}

HPALETTE CreateHalftonePalette(HDC) {
  auto palette = std::make_shared<Palette>();
  for (const Pixel color : standardColors(8)) {
    const COLORREF value = colorOf(color);
    palette->entries.push_back({GetRValue(value), GetGValue(value), GetBValue(value), 0});
  }
  return HPALETTE(addGdiObject(std::move(palette)));
}

UINT GetPaletteEntries(HPALETTE handle, UINT start, UINT count, PALETTEENTRY* entries) {
  const auto palette = findGdiObject<Palette>(handle);
  if (!palette) return invalidHandle(0u);
  const std::lock_guard guard(palette->lock);
  const auto size = static_cast<UINT>(palette->entries.size());
  if (!entries) return size;
  if (start >= size) return 0;
  count = std::min(count, size - start);
  std::copy_n(palette->entries.begin() + start, count, entries);
  return count;
}

UINT SetPaletteEntries(HPALETTE handle, UINT start, UINT count, const PALETTEENTRY* entries) {
  const auto palette = findGdiObject<Palette>(handle);
  if (!palette || palette->stock || !entries) return invalidHandle(0u);
  const std::lock_guard guard(palette->lock);
  const auto size = static_cast<UINT>(palette->entries.size());
  if (start >= size) return 0;
  count = std::min(count, size - start);
  std::copy_n(entries, count, palette->entries.begin() + start);
  return count;
}

BOOL ResizePalette(HPALETTE handle, UINT count) {
  const auto palette = findGdiObject<Palette>(handle);
  if (!palette || palette->stock || count == 0 || count > 0xFFFF) return invalidHandle(FALSE);
  const std::lock_guard guard(palette->lock);
  palette->entries.resize(count);
  return TRUE;
}

UINT GetNearestPaletteIndex(HPALETTE handle, COLORREF color) {
  const auto palette = findGdiObject<Palette>(handle);
  if (!palette) return invalidHandle(CLR_INVALID);
  const std::lock_guard guard(palette->lock);
  std::vector<Pixel> colors;
  for (const PALETTEENTRY& entry : palette->entries) colors.push_back(entryPixel(entry));
  return static_cast<UINT>(
      nearestColor(colors.data(), static_cast<int>(colors.size()), pixelOf(color)));
}

UINT RealizePalette(HDC) { return 0; }

COLORREF GetNearestColor(HDC handle, COLORREF color) {
  const auto context = findContext(handle);
  return context ? colorOf(context->pixelOf(color)) : CLR_INVALID;
}
