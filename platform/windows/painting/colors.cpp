/*
 * Holds the system colours and one shared brush for each. The colours are atomics, so they can be
 * read and set from several threads without a lock. System brushes carry their colour's index, and
 * pixelOf() looks it up at each use, so a change by SetSysColors shows in brushes handed out
 * before.
 */
#include <array>
#include <atomic>

#include "platform/windows/painting/objects.h"

namespace platform::painting {
namespace {

constexpr int colorCount = 29;

// Those of the suite's icons, so that plain windows match the skinned ones.
constexpr COLORREF black = 0, white = RGB(255, 255, 255), face = RGB(0xEE, 0xEE, 0xEC);
// An index missing from this list stays 0, which is black, because the table starts zeroed.
constexpr std::pair<int, COLORREF> standardColors[] = {
    {COLOR_SCROLLBAR, face},
    {COLOR_BACKGROUND, RGB(0x20, 0x4A, 0x87)},
    {COLOR_ACTIVECAPTION, RGB(0x34, 0x65, 0xA4)},
    {COLOR_GRADIENTACTIVECAPTION, RGB(0x72, 0x9F, 0xCF)},
    {COLOR_CAPTIONTEXT, white},
    {COLOR_INACTIVECAPTION, RGB(0xBA, 0xBD, 0xB6)},
    {COLOR_GRADIENTINACTIVECAPTION, RGB(0xD3, 0xD7, 0xCF)},
    {COLOR_INACTIVECAPTIONTEXT, RGB(0x2E, 0x34, 0x36)},
    {COLOR_ACTIVEBORDER, face},
    {COLOR_INACTIVEBORDER, face},
    {COLOR_MENU, face},
    {COLOR_MENUTEXT, black},
    {COLOR_WINDOW, white},
    {COLOR_WINDOWFRAME, RGB(0x88, 0x8A, 0x85)},
    {COLOR_WINDOWTEXT, black},
    {COLOR_APPWORKSPACE, RGB(0x88, 0x8A, 0x85)},
    {COLOR_HIGHLIGHT, RGB(0x34, 0x65, 0xA4)},
    {COLOR_HIGHLIGHTTEXT, white},
    {COLOR_3DFACE, face},
    {COLOR_3DLIGHT, face},
    {COLOR_3DHIGHLIGHT, white},
    {COLOR_3DSHADOW, RGB(0x88, 0x8A, 0x85)},
    {COLOR_3DDKSHADOW, RGB(0xBA, 0xBD, 0xB6)},
    {COLOR_BTNTEXT, black},
    {COLOR_GRAYTEXT, RGB(0x69, 0x6B, 0x67)},
    {COLOR_INFOTEXT, black},
    {COLOR_INFOBK, RGB(255, 255, 225)},
    {COLOR_HOTLIGHT, RGB(0x20, 0x4A, 0x87)},
};

std::array<std::atomic<COLORREF>, colorCount>& systemColors() {
  static std::array<std::atomic<COLORREF>, colorCount> colors{};
  // Atomics can't be copied, so the table is filled in place; the static makes that happen once,
  // even with several threads arriving together.
  static const bool filled = [] {
    for (const auto& [index, color] : standardColors)
      colors[static_cast<std::size_t>(index)] = color;
    return true;
  }();
  static_cast<void>(filled);
  return colors;
}

bool isColor(int index) { return index >= 0 && index < colorCount; }

}  // namespace

std::shared_ptr<Brush> findBrush(HBRUSH handle) {
  const auto number = static_cast<int>(handle.number());
  // Windows lets a colour's index plus 1 stand for a brush handle: 6 means index 5, COLOR_WINDOW.
  // Numbers 1 to 29 are therefore read as colours.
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
      // The colour stored here is the one at creation; systemColor is what keeps the brush
      // current.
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
      // The mask drops the high byte, which would mark a palette's number. Indexes out of range
      // are skipped, and the call still succeeds.
      systemColors()[static_cast<std::size_t>(indexes[i])] = colors[i] & 0xFFFFFF;
    }
  }
  return TRUE;
}
