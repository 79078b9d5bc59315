/*
 * Takes an AVI file apart and turns its frames into 24-bit pictures on demand. Opening walks the
 * nested chunks once, which yields the format, the period and a list of frames that point into the
 * file's bytes. Asking for a frame decodes forward from the last one shown, since a frame may hold
 * only what changed. Films of 8 bits go through a buffer of palette indexes that persists between
 * frames; the others are copied straight into the picture.
 */
#include "platform/windows/controls/avi_clip.h"

#include <algorithm>
#include <cstring>

namespace platform {

namespace {

constexpr int largestSide = 4096;
constexpr int deepest = 8;

// Reads 0 where fewer than four bytes are left.
DWORD numberAt(std::span<const BYTE> data, std::size_t offset) {
  DWORD number = 0;
  if (offset + sizeof number <= data.size())
    std::memcpy(&number, data.data() + offset, sizeof number);
  return number;
}

bool isNamed(std::span<const BYTE> data, std::size_t offset, const char* name) {
  return offset + 4 <= data.size() && std::memcmp(data.data() + offset, name, 4) == 0;
}

// Rounds up to whole groups of 32 bits: 10 pixels of 24 bits are 240 bits, thus 32 bytes.
std::size_t rowSize(int width, int bits) {
  return (static_cast<std::size_t>(width) * static_cast<std::size_t>(bits) + 31) / 32 * 4;
}

}  // namespace

bool AviClip::open(std::vector<BYTE> file) {
  *this = AviClip();
  // The spans in frames_ point into this buffer, so it must stay unchanged as long as they are
  // used.
  file_ = std::move(file);
  const std::span<const BYTE> all(file_);
  if (isNamed(all, 0, "RIFF") && isNamed(all, 8, "AVI ")) readChunks(all.subspan(12), 0);
  if (width_ == 0) frames_.clear();
  return isOpen();
}

void AviClip::readChunks(std::span<const BYTE> data, int depth) {
  while (data.size() >= 8) {
    // A chunk that claims more than is left is cut to what is there.
    const std::size_t size = std::min<std::size_t>(numberAt(data, 4), data.size() - 8);
    const auto body = data.subspan(8, size);
    // The depth limit keeps nested lists from exhausting the stack; a deeper list is skipped. Its
    // first four bytes are the list's type, not a chunk.
    if (isNamed(data, 0, "LIST") && size >= 4 && depth < deepest) {
      readChunks(body.subspan(4), depth + 1);
    } else if (isNamed(data, 0, "avih")) {
      // The file gives microseconds: 66667 becomes 66 milliseconds, and 0 becomes 10.
      period_ = std::clamp<UINT>(numberAt(body, 0) / 1000, 10, 10000);
    } else if (isNamed(data, 0, "strf") && width_ == 0) {
      readFormat(body);
    } else if (width_ > 0 && data[0] == '0' && data[1] == '0' && data[2] == 'd' &&
               (data[3] == 'b' || data[3] == 'c')) {
      frames_.push_back(body);
    }
    // Chunks start at even offsets, so a body of 5 bytes takes 8 + 5 + 1. The minimum covers a
    // last chunk without its padding byte.
    data = data.subspan(std::min(data.size(), 8 + size + (size & 1)));
  }
}

bool AviClip::readFormat(std::span<const BYTE> format) {
  BITMAPINFOHEADER header;
  if (format.size() < sizeof header) return false;
  std::memcpy(&header, format.data(), sizeof header);
  const bool runs =
      header.biCompression == BI_RLE8 || header.biCompression == 0x38454C52;  // "RLE8"
  const bool known =
      (header.biCompression == BI_RGB &&
       (header.biBitCount == 8 || header.biBitCount == 24 || header.biBitCount == 32)) ||
      (runs && header.biBitCount == 8);
  // The limit on the sides also bounds the buffers and keeps y * stride + x within an int.
  if (!known || header.biWidth <= 0 || header.biHeight <= 0 || header.biWidth > largestSide ||
      header.biHeight > largestSide)
    return false;
  width_ = header.biWidth;
  height_ = header.biHeight;
  bits_ = header.biBitCount;
  runs_ = runs;
  // Always 256 entries, so that any index byte finds a colour, even if the file brings fewer.
  palette_.assign(256, RGBQUAD{});
  const std::size_t colors =
      std::min<std::size_t>((format.size() - sizeof header) / sizeof(RGBQUAD), palette_.size());
  if (bits_ == 8)
    std::memcpy(palette_.data(), format.data() + sizeof header, colors * sizeof(RGBQUAD));
  indexes_.assign(rowSize(width_, 8) * static_cast<std::size_t>(height_), 0);
  picture_.assign(rowSize(width_, 24) * static_cast<std::size_t>(height_), 0);
  return true;
}

const std::vector<BYTE>& AviClip::frame(int index) {
  // Needs an open clip: without frames the upper bound would be -1, below the lower one.
  index = std::clamp(index, 0, count() - 1);
  // From 5 back to 2 decodes 0, 1 and 2 again.
  if (index < shown_) shown_ = -1;
  while (shown_ < index) decode(frames_[static_cast<std::size_t>(++shown_)]);
  return picture_;
}

void AviClip::decode(std::span<const BYTE> data) {
  if (data.empty()) return;  // the picture stays
  const std::size_t target = rowSize(width_, 24);
  if (bits_ == 8) {
    if (runs_)
      decodeRuns(data);
    else
      std::copy_n(data.begin(), std::min(data.size(), indexes_.size()), indexes_.begin());
  }
  const std::size_t source = rowSize(width_, bits_), step = static_cast<std::size_t>(bits_) / 8;
  for (std::size_t y = 0; y < static_cast<std::size_t>(height_); ++y)
    for (std::size_t x = 0; x < static_cast<std::size_t>(width_); ++x) {
      BYTE* const pixel = picture_.data() + y * target + x * 3;
      // For 8 bits this is an offset into indexes_, otherwise into data. Pixels beyond the end of
      // data keep their old colour.
      const std::size_t from = y * source + x * step;
      if (bits_ == 8) {
        const RGBQUAD& color = palette_[indexes_[from]];
        pixel[0] = color.rgbBlue;
        pixel[1] = color.rgbGreen;
        pixel[2] = color.rgbRed;
      } else if (from + 3 <= data.size()) {
        std::copy_n(data.data() + from, 3, pixel);
      }
    }
}

void AviClip::decodeRuns(std::span<const BYTE> data) {
  const int stride = static_cast<int>(rowSize(width_, 8));
  int x = 0, y = 0;
  const auto put = [&](BYTE color) {
    // Runs may go past the edge: such pixels are counted but not written.
    if (x < width_ && y < height_) indexes_[static_cast<std::size_t>(y * stride + x)] = color;
    ++x;
  };
  std::size_t at = 0;
  while (at + 2 <= data.size() && y < height_) {
    const int amount = data[at], value = data[at + 1];
    at += 2;
    // A pair is an amount and a colour: 5, 7 puts colour 7 five times. After an amount of 0 the
    // second byte is a command: 0 ends the row, 1 the picture, 2 skips ahead, and a larger one
    // counts the literal pixels that follow.
    if (amount > 0) {
      for (int i = 0; i < amount; ++i) put(static_cast<BYTE>(value));
    } else if (value == 0) {
      x = 0;
      ++y;
    } else if (value == 1) {
      return;
    } else if (value == 2) {
      if (at + 2 > data.size()) return;
      x += data[at];
      y += data[at + 1];
      at += 2;
    } else {
      for (int i = 0; i < value && at < data.size(); ++i) put(data[at++]);
      // Literal pixels are padded to an even count: 3 of them take 4 bytes.
      at += static_cast<std::size_t>(value & 1);
    }
  }
}

}  // namespace platform
