// What stands behind an HIMAGELIST.
#pragma once

#include <optional>

#include "platform/windows/painting/image_list.h"
#include "platform/windows/painting/masked_picture.h"

namespace platform::painting {

struct ImageList {
  ImageList() { overlays.fill(-1); }
  ~ImageList();
  ImageList(const ImageList&) = delete;
  ImageList& operator=(const ImageList&) = delete;

  std::optional<MaskedPicture> picture(int index) const;  // takes the lock
  void dropStrips();                                      // with the lock held

  mutable std::mutex lock;
  int width = 0;
  int height = 0;
  UINT flags = 0;
  COLORREF background = CLR_NONE;
  std::vector<MaskedPicture> pictures;
  std::array<int, 16> overlays;
  HBITMAP stripPicture;  // what GetImageInfo shows, made when asked for
  HBITMAP stripMask;
};

HandleTable<ImageList>& imageLists();
std::shared_ptr<ImageList> findImageList(HIMAGELIST handle);

}  // namespace platform::painting
