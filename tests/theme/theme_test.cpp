/*
 * Checks that the texts of each theme stand out enough from their grounds. It loads every theme
 * file of the folder into Colors, looks up pairs of color names and compares their contrast with a
 * lower limit.
 */
#include <cmath>

#include "theme/colors.h"

namespace {

double lightnessOf(const QColor& color) {
  const auto part = [](double value) {
    return value <= 0.03928 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
  };
  return 0.2126 * part(color.redF()) + 0.7152 * part(color.greenF()) + 0.0722 * part(color.blueF());
}

// The order of the colors doesn't matter. The 0.05 keeps black from dividing by zero: white on
// black gives 1.05 / 0.05 = 21, the highest value.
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
  // An empty folder would otherwise pass without a single comparison.
  ASSERT_GE(themes().size(), 2u);
  for (const auto& file : themes()) {
    const Colors colors(file);
    // The first pair is spelled out because the bare braces after it take their type from it. The
    // limit is strict for grays: on white, 118 of 255 gives 4.54 and passes, 119 gives 4.48 and
    // fails.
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
