// Device-independent bitmaps as files and programs pass them: a header, a colour table or masks,
// and rows of pixels, perhaps run-length coded.
#pragma once

#include <optional>
#include <span>

#include "platform/windows/painting/objects.h"

namespace platform::painting {

struct Dib {
  BITMAPINFOHEADER header{};  // core headers are widened; biHeight keeps its sign
  ColorMasks masks;
  std::vector<Pixel> colors;
  std::size_t headerBytes = 0;  // header and colour table: where packed pixels begin

  int height() const { return header.biHeight < 0 ? -header.biHeight : header.biHeight; }
  std::size_t lineBytes() const;
  std::size_t imageBytes() const { return lineBytes() * static_cast<std::size_t>(height()); }
};

// Reads a header with what follows it; nothing when it makes no sense or is longer than `size`.
// With DIB_PAL_COLORS the table holds numbers in the context's palette.
std::optional<Dib> readDib(const void* info, std::size_t size, UINT usage = DIB_RGB_COLORS,
                           const DeviceContext* context = nullptr);
// The caller vouches for the header, as with every call that takes a BITMAPINFO.
std::optional<Dib> readDib(const BITMAPINFO* info, UINT usage, const DeviceContext* context);

// The whole picture. Rows that
// `bits` doesn't hold stay black.
PixelBlock decodeDib(const Dib& dib, std::span<const BYTE> bits);

std::shared_ptr<Bitmap> sectionOf(const Dib& dib, const PixelBlock& picture);

}  // namespace platform::painting
