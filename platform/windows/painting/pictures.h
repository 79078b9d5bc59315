// Reads compressed pictures for the layers above: JPEG, GIF and PNG, also BMP and ICO.
#pragma once

#include <span>

#include "platform/kernel/types.h"

namespace platform {

// A 32-bit bitmap of the picture (the first one of several); transparent parts get `background`.
// Null when the data is no picture that can be read.
HBITMAP decodePicture(std::span<const BYTE> data, COLORREF background = 0xFFFFFF);

}  // namespace platform
