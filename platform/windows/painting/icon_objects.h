// What stands behind an HICON, and the reader of icon and cursor files.
#pragma once

#include <span>

#include "platform/windows/painting/icons.h"
#include "platform/windows/painting/masked_picture.h"

namespace platform::painting {

struct Icon {
  MaskedPicture picture;
  bool isCursor = false;
  POINT hotspot{};
  int systemCursor = 0;
  bool shared = false;  // stays until the program ends
  MaskedPicture small;  // drawn for 16 pixels; most icons have none

  const MaskedPicture& fitting(int width) const {
    return width <= 16 && !small.empty() ? small : picture;
  }
};

HandleTable<Icon>& icons();
std::shared_ptr<const Icon> findIcon(HICON handle);
HICON addIcon(Icon icon);

// The picture of the file that suits the size best, stretched to it. A size of 0: the picture's
// own. Null when the file is damaged.
std::shared_ptr<Icon> readIconFile(std::span<const BYTE> file, int width, int height);

MaskedPicture systemIcon(int number);  // 32 pixels; empty: there is none
MaskedPicture smallSystemIcon(int number);
Icon systemCursor(int number);  // without a picture: there is none

}  // namespace platform::painting
