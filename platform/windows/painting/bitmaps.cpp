/*
 * Makes bitmaps and moves pixels in and out of them. The creating functions of Bitmap all go
 * through allocate, which checks the size and fixes the stride, and then add colours, masks or
 * section data. Stored lines are padded to 32 bits and may run from the bottom up; view hides that
 * order, and the copying code works through it. GetBitmapBits and SetBitmapBits exchange lines
 * padded to 16 bits, the top line first. Reading or changing the pixels of a bitmap that others
 * can reach needs its lock, which view leaves to its caller.
 */
#include <cstdlib>
#include <cstring>

#include "platform/windows/painting/context.h"
#include "platform/windows/painting/objects.h"

namespace platform::painting {
namespace {

// The most memory that one bitmap may take, 1 GiB with the padding of its lines counted.
constexpr std::int64_t mostBytes = std::int64_t{1} << 30;

bool isDepth(int depth) {
  return depth == 1 || depth == 4 || depth == 8 || depth == 16 || depth == 24 || depth == 32;
}

// Bytes in a line padded to 16 bits. Three pixels of 24 bits need 72 bits, and (72 + 15) / 16 * 2
// gives 10 bytes, of which nine are used.
int wordAligned(int width, int depth) { return (width * depth + 15) / 16 * 2; }

}  // namespace

std::vector<Pixel> standardColors(int depth) {
  static constexpr std::array<Pixel, 16> basic = {
      0x000000, 0x800000, 0x008000, 0x808000, 0x000080, 0x800080, 0x008080, 0xC0C0C0,
      0x808080, 0xFF0000, 0x00FF00, 0xFFFF00, 0x0000FF, 0xFF00FF, 0x00FFFF, 0xFFFFFF};
  if (depth == 1) return {black, white};
  if (depth == 4) return {basic.begin(), basic.end()};
  // Deeper pixels hold their colour themselves and need no table.
  if (depth != 8) return {};
  // The basic colours, a 6 x 6 x 6 cube and greys between them.
  std::vector<Pixel> colors(basic.begin(), basic.end());
  // Six levels in steps of 51 run from 0 to 255 and give 216 entries. A few, such as black and
  // white, repeat basic colours.
  for (Pixel red = 0; red < 6; ++red) {
    for (Pixel green = 0; green < 6; ++green) {
      for (Pixel blue = 0; blue < 6; ++blue) {
        colors.push_back((red * 51) << 16 | (green * 51) << 8 | blue * 51);
      }
    }
  }
  // After 16 + 216 = 232 entries there is room for 24 greys, from 10 up to 240.
  for (Pixel grey = 10; colors.size() < 256; grey += 10) colors.push_back(grey * 0x010101);
  return colors;
}

std::shared_ptr<Bitmap> Bitmap::allocate(int width, int height, int depth) {
  if (width <= 0 || height <= 0 || !isDepth(depth)) return nullptr;
  // Lines are padded to 32 bits. Three pixels of 24 bits take (72 + 31) / 32 * 4 = 12 bytes, where
  // wordAligned gives 10.
  const std::int64_t stride = (std::int64_t{width} * depth + 31) / 32 * 4;
  if (stride * height > mostBytes) return nullptr;
  std::shared_ptr<Bitmap> bitmap(new Bitmap);
  bitmap->width_ = width;
  bitmap->height_ = height;
  bitmap->depth_ = depth;
  bitmap->stride_ = static_cast<std::size_t>(stride);
  // The memory is counted in 32-bit units, and the stride is a multiple of four, so the division
  // leaves no rest.
  bitmap->memory_.resize(bitmap->stride_ / 4 * static_cast<std::size_t>(height));
  return bitmap;
}

// Up to 8 bits the pixels are indexes into the standard colours. At 16 bits the masks tell which
// bits belong to each colour.
std::shared_ptr<Bitmap> Bitmap::create(int width, int height, int depth) {
  auto bitmap = allocate(width, height, depth);
  if (!bitmap) return nullptr;
  bitmap->colors_ = standardColors(depth);
  if (depth == 16) bitmap->masks_ = masks565;
  return bitmap;
}

std::shared_ptr<Bitmap> Bitmap::create(const PixelBlock& block) {
  auto bitmap = create(block.width, block.height, block.monochrome ? 1 : 32);
  if (!bitmap) return nullptr;
  const PixelView view = bitmap->view();
  // Writing through the view puts each row in its stored place and form. No lock is needed, as
  // nobody else holds the new bitmap yet.
  for (int y = 0; y < block.height; ++y) view.write(0, y, block.width, block.row(y));
  if (block.fine && !block.monochrome) bitmap->fine = *block.fine;
  return bitmap;
}

std::shared_ptr<Bitmap> Bitmap::createSection(const BITMAPINFOHEADER& header,
                                              const ColorMasks& masks,
                                              const std::vector<Pixel>& colors) {
  // This height has no positive counterpart in 32 bits, so std::abs could not handle it.
  if (header.biHeight == INT32_MIN) return nullptr;
  auto bitmap = allocate(header.biWidth, std::abs(header.biHeight), header.biBitCount);
  if (!bitmap) return nullptr;
  bitmap->section_ = true;
  // The sign of the height carries the line order: negative means that the first stored line is
  // the top one.
  bitmap->topDown_ = header.biHeight < 0;
  bitmap->header_ = header;
  // The caller's image size is replaced by the real one. For 10 x 20 pixels of 24 bits the stride
  // is 32, so this becomes 640.
  bitmap->header_.biSizeImage =
      static_cast<DWORD>(bitmap->stride_ * static_cast<std::size_t>(bitmap->height_));
  bitmap->masks_ = masks;
  bitmap->colors_ = colors;
  // A short table is filled up and a long one cut to 2, 16 or 256 entries, so that each possible
  // pixel index has an entry.
  if (header.biBitCount <= 8) bitmap->colors_.resize(std::size_t{1} << header.biBitCount);
  return bitmap;
}

// A section exposes its memory to the program, so it must report the real stride. Other bitmaps
// report the 16-bit padding that GetBitmapBits and SetBitmapBits use.
int Bitmap::lineBytes() const {
  return section_ ? static_cast<int>(stride_) : wordAligned(width_, depth_);
}

int Bitmap::describe(int size, void* buffer) const {
  DIBSECTION all{};
  all.dsBm.bmWidth = width_;
  all.dsBm.bmHeight = height_;
  all.dsBm.bmWidthBytes = lineBytes();
  all.dsBm.bmPlanes = 1;
  all.dsBm.bmBitsPixel = static_cast<WORD>(depth_);
  if (section_) all.dsBm.bmBits = const_cast<std::uint32_t*>(memory_.data());
  all.dsBmih = header_;
  if (header_.biCompression == BI_BITFIELDS) {
    all.dsBitfields[0] = masks_.red;
    all.dsBitfields[1] = masks_.green;
    all.dsBitfields[2] = masks_.blue;
  }
  // A section gives the long form only to a buffer with room for it, and otherwise just the
  // BITMAP.
  const bool whole = section_ && size >= static_cast<int>(sizeof(DIBSECTION));
  const int bytes = static_cast<int>(whole ? sizeof(DIBSECTION) : sizeof(BITMAP));
  // Without a buffer the answer is the size of a BITMAP, for sections too.
  if (!buffer) return static_cast<int>(sizeof(BITMAP));
  if (size < static_cast<int>(sizeof(BITMAP))) return 0;
  // The BITMAP is the first member of DIBSECTION, so one copy from the start serves both lengths.
  std::memcpy(buffer, &all, static_cast<std::size_t>(bytes));
  return bytes;
}

// The view borrows the bitmap's memory and colour table, so it must not outlive the bitmap.
PixelView Bitmap::view() {
  const auto stride = static_cast<std::ptrdiff_t>(stride_);
  PixelView view;
  // Bottom-up lines are walked backwards from the last stored one. With three lines and a stride
  // of 8 the top is at byte 16, followed by 8 and 0.
  view.top = memory() + (topDown_ ? 0 : stride * (height_ - 1));
  view.stride = topDown_ ? stride : -stride;
  view.width = width_;
  view.height = height_;
  view.depth = depth_;
  view.monochrome = isMonochrome();
  view.masks = masks_;
  view.colors = colors_.data();
  return view;
}

PixelBlock Bitmap::copy() {
  PixelBlock block(width_, height_);
  block.monochrome = isMonochrome();
  const std::lock_guard guard(lock);
  const PixelView pixels = view();
  for (int y = 0; y < height_; ++y) pixels.read(0, y, width_, block.row(y));
  // The finer picture is duplicated as well, so later changes to the bitmap do not reach the
  // block.
  if (!fine.empty()) block.fine = std::make_shared<PixelBlock>(fine);
  return block;
}

}  // namespace platform::painting

using namespace platform::painting;

HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPixel, const void* bits) {
  // If either side is 0, the result is a single pixel.
  if (width == 0 || height == 0) width = height = 1;
  // The depth is planes times bits, so 3 planes of 8 bits make 24. A zero here makes the product
  // 0, which allocate refuses.
  if (planes == 0 || planes > 32 || bitsPixel > 32) bitsPixel = 0;
  const auto bitmap = Bitmap::create(width, std::abs(height), static_cast<int>(planes * bitsPixel));
  if (!bitmap) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return {};
  }
  // The bitmap needs its handle first, because SetBitmapBits looks it up by that. `bits` must hold
  // height lines, each padded to 16 bits.
  const HBITMAP handle(addGdiObject(bitmap));
  if (bits) {
    SetBitmapBits(handle, static_cast<DWORD>(bitmap->lineBytes() * bitmap->height()), bits);
  }
  return handle;
}

HBITMAP CreateCompatibleBitmap(HDC handle, int width, int height) {
  const auto context = findContext(handle);
  if (!context) return invalidHandle(HBITMAP());
  const auto selected = context->bitmap();
  // The new bitmap takes the depth of the one selected in the context, so a monochrome selection
  // gives a monochrome result. With none selected it is 32 bits.
  return CreateBitmap(width, height, 1, selected ? static_cast<UINT>(selected->depth()) : 32,
                      nullptr);
}

LONG GetBitmapBits(HBITMAP handle, LONG size, LPVOID bits) {
  const auto bitmap = findGdiObject<Bitmap>(handle);
  if (!bitmap) return invalidHandle(0);
  const int line = wordAligned(bitmap->width(), bitmap->depth());
  // A call without a buffer asks how many bytes are needed.
  if (!bits) return line * bitmap->height();
  const std::lock_guard guard(bitmap->lock);
  const PixelView view = bitmap->view();
  LONG copied = 0;
  for (int y = 0; y < bitmap->height() && copied < size; ++y) {
    // The last line may be cut short: with lines of 10 bytes and a size of 25 the parts are 10, 10
    // and 5. A line padded to 16 bits is no longer than the stored one, so each part stays within
    // its line.
    const int part = std::min(line, size - copied);
    std::memcpy(static_cast<BYTE*>(bits) + copied, view.top + view.stride * y,
                static_cast<std::size_t>(part));
    copied += part;
  }
  return copied;
}

LONG SetBitmapBits(HBITMAP handle, DWORD size, const void* bits) {
  const auto bitmap = findGdiObject<Bitmap>(handle);
  if (!bitmap || !bits) return invalidHandle(0);
  const auto line = static_cast<DWORD>(wordAligned(bitmap->width(), bitmap->depth()));
  const std::lock_guard guard(bitmap->lock);
  // The finer picture would no longer match the new bits. Lines beyond `size` keep their old
  // pixels.
  bitmap->fine = {};
  const PixelView view = bitmap->view();
  DWORD copied = 0;
  for (int y = 0; y < bitmap->height() && copied < size; ++y) {
    const DWORD part = std::min(line, size - copied);
    std::memcpy(view.top + view.stride * y, static_cast<const BYTE*>(bits) + copied, part);
    copied += part;
  }
  return static_cast<LONG>(copied);
}
