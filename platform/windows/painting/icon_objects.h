// What stands behind an HICON, and the reader of icon and cursor files.
#pragma once

#include <QImage>
#include <span>
#include <vector>

#include "platform/windows/painting/icons.h"
#include "platform/windows/painting/masked_picture.h"

namespace platform::painting {

struct Icon {
  MaskedPicture picture;
  bool isCursor = false;
  POINT hotspot{};
  int systemCursor = 0;
  bool shared = false;           // stays until the program ends
  std::vector<QImage> drawings;  // in all sizes of its file, with soft edges; cursors have none

  QImage drawing(int width, int height) const;  // made from the next larger one
  // With the crisp edges that bitmaps and image lists need.
  MaskedPicture fitting(int width, int height) const;
};

HandleTable<Icon>& icons();
std::shared_ptr<const Icon> findIcon(HICON handle);
HICON addIcon(Icon icon);

// The picture of the file that suits the size best, stretched to it. A size of 0: the picture's
// own. Null when the file is damaged.
std::shared_ptr<Icon> readIconFile(std::span<const BYTE> file, int width, int height);

std::vector<QImage> systemIcon(int number);  // its drawings; none: there is no such icon
Icon systemCursor(int number);               // without a picture: there is none

}  // namespace platform::painting
