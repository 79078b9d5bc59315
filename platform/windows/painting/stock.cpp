/*
 * Makes the predefined brushes, pens, fonts, palette and bitmap once, at the first request, and
 * afterwards hands out the same handles. makeStock builds an object by its number, and stockHandle
 * registers them all and keeps the table. initialState picks some of them as the selections of a
 * fresh context state.
 */
#include "platform/windows/painting/stock.h"

#include <cstring>

namespace platform::painting {
namespace {

// One more than the highest number, DEFAULT_GUI_FONT with 17. A new object with a higher number
// needs a larger count, or stockHandle answers with an empty handle.
constexpr int stockCount = 18;

std::shared_ptr<Brush> brush(COLORREF color) {
  return std::make_shared<Brush>(LOGBRUSH{BS_SOLID, color, 0});
}

std::shared_ptr<Pen> pen(UINT style, COLORREF color) {
  return std::make_shared<Pen>(LOGPEN{style, {1, 0}, color});
}

// As usual in a LOGFONT, a positive height is that of the whole cell and a negative one that of
// the characters alone.
std::shared_ptr<Font> font(int height, int weight, BYTE pitch, const char* face) {
  LOGFONT log{};
  log.lfHeight = height;
  log.lfWeight = weight;
  log.lfPitchAndFamily = pitch;
  // Copies at most LF_FACESIZE - 1 characters. The last one stays 0 from the initialization above,
  // so the name is always terminated.
  std::strncpy(log.lfFaceName, face, LF_FACESIZE - 1);
  return std::make_shared<Font>(log);
}

std::shared_ptr<Palette> systemPalette() {
  auto palette = std::make_shared<Palette>();
  const std::vector<Pixel> colors = standardColors(4);
  // A Pixel has red in bits 16 to 23, green in 8 to 15 and blue in 0 to 7, while a palette entry
  // begins with red: 0xFF8000 becomes 255, 128, 0. The casts drop the higher bits.
  for (const Pixel color : colors) {
    palette->entries.push_back({static_cast<BYTE>(color >> 16), static_cast<BYTE>(color >> 8),
                                static_cast<BYTE>(color), 0});
  }
  return palette;
}

std::shared_ptr<GdiObject> makeStock(int index) {
  switch (index) {
    case WHITE_BRUSH:
      return brush(RGB(255, 255, 255));
    case LTGRAY_BRUSH:
      return brush(RGB(192, 192, 192));
    case GRAY_BRUSH:
      return brush(RGB(128, 128, 128));
    case DKGRAY_BRUSH:
      return brush(RGB(64, 64, 64));
    case BLACK_BRUSH:
      return brush(RGB(0, 0, 0));
    case NULL_BRUSH:
      return std::make_shared<Brush>(LOGBRUSH{BS_NULL, 0, 0});
    case WHITE_PEN:
      return pen(PS_SOLID, RGB(255, 255, 255));
    case BLACK_PEN:
      return pen(PS_SOLID, RGB(0, 0, 0));
    case NULL_PEN:
      return pen(PS_NULL, 0);
    case stockBitmap:
      return Bitmap::create(1, 1, 1);
    case OEM_FIXED_FONT:
    case ANSI_FIXED_FONT:
      return font(12, FW_NORMAL, FIXED_PITCH | FF_MODERN, "Courier");
    case ANSI_VAR_FONT:
      return font(-11, FW_NORMAL, VARIABLE_PITCH | FF_SWISS, "MS Sans Serif");
    case SYSTEM_FONT:
    case DEVICE_DEFAULT_FONT:
      return font(16, FW_BOLD, VARIABLE_PITCH | FF_SWISS, "System");
    case DEFAULT_PALETTE:
      return systemPalette();
    case SYSTEM_FIXED_FONT:
      return font(15, FW_NORMAL, FIXED_PITCH | FF_MODERN, "Fixedsys");
    case DEFAULT_GUI_FONT:
      return font(-11, FW_NORMAL, VARIABLE_PITCH | FF_SWISS, "MS Shell Dlg");
    default:
      return nullptr;
  }
}

}  // namespace

HGDIOBJ stockHandle(int index) {
  // A static local is initialized once even if several threads ask at the same time.
  static const std::array<HGDIOBJ, stockCount> handles = [] {
    std::array<HGDIOBJ, stockCount> made;
    for (int i = 0; i < stockCount; ++i) {
      auto object = makeStock(i);
      if (!object) continue;
      // Must come before the next statement, which moves the object away and leaves the pointer
      // empty.
      object->stock = true;
      made[static_cast<std::size_t>(i)] = addGdiObject(std::move(object));
    }
    return made;
  }();
  return index >= 0 && index < stockCount ? handles[static_cast<std::size_t>(index)] : HGDIOBJ();
}

// The state is never freed, so the reference stays valid until the process ends. Its selections
// hold both object and handle.
const ContextState& initialState() {
  static const ContextState& initial = *[] {
    auto* const state = new ContextState;
    state->pen = stockSelection<Pen>(BLACK_PEN);
    state->brush = stockSelection<Brush>(WHITE_BRUSH);
    state->font = stockSelection<Font>(SYSTEM_FONT);
    state->palette = stockSelection<Palette>(DEFAULT_PALETTE);
    return state;
  }();
  return initial;
}

}  // namespace platform::painting

HGDIOBJ GetStockObject(int index) {
  // The bitmap is for use inside this library, so programs get an empty handle for its number.
  if (index == platform::painting::stockBitmap) return {};
  return platform::painting::stockHandle(index);
}
