#include <array>
#include <atomic>

#include "platform/windows/painting/objects.h"

namespace platform::painting {
namespace {

constexpr int colorCount = 29;

std::array<std::atomic<COLORREF>, colorCount>& systemColors() {
  static std::array<std::atomic<COLORREF>, colorCount> colors = {
      RGB(212, 208, 200), RGB(58, 110, 165),  RGB(10, 36, 106),   RGB(128, 128, 128),
      RGB(212, 208, 200), RGB(255, 255, 255), RGB(0, 0, 0),       RGB(0, 0, 0),
      RGB(0, 0, 0),       RGB(255, 255, 255), RGB(212, 208, 200), RGB(212, 208, 200),
      RGB(128, 128, 128), RGB(10, 36, 106),   RGB(255, 255, 255), RGB(212, 208, 200),
      RGB(128, 128, 128), RGB(128, 128, 128), RGB(0, 0, 0),       RGB(212, 208, 200),
      RGB(255, 255, 255), RGB(64, 64, 64),    RGB(212, 208, 200), RGB(0, 0, 0),
      RGB(255, 255, 225), RGB(181, 181, 181), RGB(0, 0, 128),     RGB(166, 202, 240),
      RGB(192, 192, 192)};
  return colors;
}

bool isColor(int index) { return index >= 0 && index < colorCount; }

}  // namespace

std::shared_ptr<Brush> findBrush(HBRUSH handle) {
  const auto number = static_cast<int>(handle.number());
  return findGdiObject<Brush>(isColor(number - 1) ? GetSysColorBrush(number - 1) : handle);
}

Pixel pixelOf(const Brush& brush) {
  return pixelOf(brush.systemColor < 0 ? brush.log.lbColor : GetSysColor(brush.systemColor));
}

}  // namespace platform::painting

using namespace platform::painting;

COLORREF GetSysColor(int index) {
  return isColor(index) ? systemColors()[static_cast<std::size_t>(index)].load() : 0;
}

HBRUSH GetSysColorBrush(int index) {
  static const std::array<HGDIOBJ, colorCount> brushes = [] {
    std::array<HGDIOBJ, colorCount> made;
    for (int i = 0; i < colorCount; ++i) {
      auto brush = std::make_shared<Brush>(LOGBRUSH{BS_SOLID, GetSysColor(i), 0});
      brush->systemColor = i;
      brush->stock = true;
      made[static_cast<std::size_t>(i)] = addGdiObject(std::move(brush));
    }
    return made;
  }();
  return isColor(index) ? HBRUSH(brushes[static_cast<std::size_t>(index)]) : HBRUSH();
}

BOOL SetSysColors(int count, const INT* indexes, const COLORREF* colors) {
  if (!indexes || !colors) return FALSE;
  for (int i = 0; i < count; ++i) {
    if (isColor(indexes[i])) {
      systemColors()[static_cast<std::size_t>(indexes[i])] = colors[i] & 0xFFFFFF;
    }
  }
  return TRUE;
}
