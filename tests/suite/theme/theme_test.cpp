#include <cmath>

#include "platform/kernel/modules/modules.h"
#include "platform/windows/painting/gdi.h"
#include "platform/windows/painting/icons.h"
#include "platform/windows/painting/surface.h"
#include "theme/colors.h"

namespace {

double lightnessOf(const QColor& color) {
  const auto part = [](double value) {
    return value <= 0.03928 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
  };
  return 0.2126 * part(color.redF()) + 0.7152 * part(color.greenF()) + 0.0722 * part(color.blueF());
}

double contrast(const QColor& one, const QColor& other) {
  const double a = lightnessOf(one) + 0.05, b = lightnessOf(other) + 0.05;
  return std::max(a, b) / std::min(a, b);
}

std::vector<std::filesystem::path> themes() {
  std::vector<std::filesystem::path> files;
  for (const auto& entry : std::filesystem::directory_iterator(THEME_FOLDER))
    if (entry.path().extension() == ".txt" && entry.path().filename() != "CMakeLists.txt")
      files.push_back(entry.path());
  return files;
}

}  // namespace

TEST(Themes, EveryTextCanBeReadOnItsGround) {
  ASSERT_GE(themes().size(), 2u);
  for (const auto& file : themes()) {
    const Colors colors(file);
    for (const auto& [text, ground] : {std::pair("text", "face"),
                                       {"text", "field"},
                                       {"text", "button"},
                                       {"text", "button-low"},
                                       {"text", "hover"},
                                       {"text", "hover-low"},
                                       {"text", "press"},
                                       {"text", "press-low"},
                                       {"field", "accent"},
                                       {"disabled-text", "face"},
                                       {"frame-text", "frame"},
                                       {"idle-frame-text", "idle-frame"}})
      EXPECT_GE(contrast(colors[text], colors[ground]), 4.5)
          << file.filename() << ": " << text << " on " << ground;
  }
}

TEST(Themes, MarksAreDrawnInTheDotsOfAScaledScreen) {
  platform::setDotsPerPixel(2);
  for (const char* const name : {"SK001.dll", "SK002.dll"}) {
    const auto surface = std::make_shared<platform::Surface>();
    surface->image = QImage(16, 16, QImage::Format_RGB32);
    surface->fine = QImage(32, 32, QImage::Format_RGB32);
    surface->fine.fill(Qt::white);
    platform::DrawingTarget target;
    target.surface = surface;
    target.visible = QRegion(0, 0, 16, 16);
    const HDC window = platform::createWindowContext(target);

    const HMODULE theme = LoadLibraryEx(name, nullptr, LOAD_LIBRARY_AS_DATAFILE);
    constexpr int checkBoxes = 213, secondCell = 48;
    const HBITMAP boxes = LoadBitmap(theme, MAKEINTRESOURCE(checkBoxes));
    const HDC memory = CreateCompatibleDC(window);
    const HGDIOBJ before = SelectObject(memory, boxes);
    const COLORREF empty = GetPixel(memory, 0, 0);
    TransparentBlt(window, 0, 0, 16, 16, memory, secondCell, 0, 16, 16, empty);
    SelectObject(memory, before);
    DeleteDC(memory);
    DeleteObject(boxes);
    FreeLibrary(theme);
    platform::deleteWindowContext(window);

    int refined = 0;  // pixels whose dots aren't all alike
    for (int y = 0; y < 32; ++y)
      for (int x = 0; x < 32; x += 2) {
        refined += surface->fine.pixel(x, y) != surface->fine.pixel(x + 1, y);
        EXPECT_NE(surface->fine.pixel(x, y) & 0xFFFFFF, empty) << name;
      }
    EXPECT_GT(refined, 20) << name;
  }
  platform::setDotsPerPixel(1);
}
