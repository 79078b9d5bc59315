// What stands behind an HIMAGELIST.
#pragma once

#include <optional>

#include "platform/windows/painting/image_list.h"
#include "platform/windows/painting/masked_picture.h"

namespace platform::painting {

struct ImageList {
  // -1 marks an unused overlay, as 0 is a valid picture index.
  ImageList() { overlays.fill(-1); }

  // The mutex is not recursive, so don't call this while holding it.
  std::optional<MaskedPicture> picture(int index) const;  // takes the lock

  mutable std::mutex lock;
  int width = 0;
  int height = 0;
  UINT flags = 0;
  COLORREF background = CLR_NONE;
  std::vector<MaskedPicture> pictures;
  // Sixteen places fit the four bits of ILD_OVERLAYMASK: 0 to 15.
  std::array<int, 16> overlays;
};

HandleTable<ImageList>& imageLists();
std::shared_ptr<ImageList> findImageList(HIMAGELIST handle);

}  // namespace platform::painting
