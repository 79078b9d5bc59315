// Pictures as text, so that a test shows what it expects: each letter is a colour.
#pragma once

#include <string>
#include <vector>

#include "platform/windows/painting/gdi.h"

// A memory context with a bitmap of its own.
class Picture {
 public:
  // The bitmap is created without bits, so fill or draw before reading pixels that matter.
  Picture(int columns, int lines, int depth = 32)
      : width(columns),
        height(lines),
        context(CreateCompatibleDC({})),
        bitmap(CreateBitmap(columns, lines, 1, static_cast<UINT>(depth), nullptr)) {
    // A new memory context holds a bitmap of a single pixel; painting would be lost without this
    // selection.
    SelectObject(context, bitmap);
  }
  // '.' white, '#' black, 'r' red, 'g' green, 'b' blue, 'm' magenta
  explicit Picture(const std::vector<std::string>& letterRows, int depth = 32)
      : Picture(static_cast<int>(letterRows[0].size()), static_cast<int>(letterRows.size()),
                depth) {
    // The first row sets the width, so there must be at least one row and the others should be
    // just as long.
    for (int y = 0; y < height; ++y) {
      for (int x = 0; x < width; ++x) {
        SetPixel(context, x, y,
                 colorOf(letterRows[static_cast<size_t>(y)][static_cast<size_t>(x)]));
      }
    }
  }
  ~Picture() {
    // The context goes first, because a bitmap can't be deleted while it is selected into one.
    DeleteDC(context);
    DeleteObject(bitmap);
  }
  // A copy would delete the same context and bitmap a second time.
  Picture(const Picture&) = delete;
  Picture& operator=(const Picture&) = delete;

  void fill(COLORREF color) const {
    // FillRect leaves out the right and bottom edge, so these bounds cover exactly the whole
    // bitmap.
    const RECT all{0, 0, width, height};
    const HBRUSH brush = CreateSolidBrush(color);
    FillRect(context, &all, brush);
    DeleteObject(brush);
  }
  std::vector<std::string> rows() const {
    std::vector<std::string> result;
    for (int y = 0; y < height; ++y) {
      std::string row;
      for (int x = 0; x < width; ++x) row += letterOf(GetPixel(context, x, y));
      result.push_back(row);
    }
    return result;
  }
  int count(COLORREF color) const {
    int found = 0;
    for (int y = 0; y < height; ++y) {
      for (int x = 0; x < width; ++x) found += GetPixel(context, x, y) == color;
    }
    return found;
  }

  static COLORREF colorOf(char letter) {
    for (const auto& [known, color] : letters) {
      if (known == letter) return color;
    }
    // This colour isn't in the table, so a mistyped letter reads back as '?' and never equals the
    // expected text.
    return RGB(1, 2, 3);
  }
  static char letterOf(COLORREF color) {
    for (const auto& [letter, known] : letters) {
      if (known == color) return letter;
    }
    return '?';
  }

  const int width;
  const int height;
  const HDC context;
  const HBITMAP bitmap;

 private:
  struct Letter {
    char letter;
    COLORREF color;
  };
  // Searched in both directions, with the first match winning, so a letter or colour entered twice
  // would no longer survive the way there and back.
  static constexpr Letter letters[] = {{'.', RGB(255, 255, 255)}, {'#', RGB(0, 0, 0)},
                                       {'r', RGB(255, 0, 0)},     {'g', RGB(0, 255, 0)},
                                       {'b', RGB(0, 0, 255)},     {'m', RGB(255, 0, 255)}};
};

using Rows = std::vector<std::string>;
