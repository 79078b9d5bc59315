/*
 * Turns device-independent bitmaps in the caller's memory into pixel blocks and puts them on a
 * device context. A header goes through readDib first, which checks it and brings it into one
 * form; the size arithmetic of the later steps relies on that check. decodeDib then expands the
 * rows to a block whose row 0 is the top of the picture. The drawing calls work out source and
 * target rectangles and hand both to putDib. Rows lie bottom up in memory when biHeight is
 * positive, so much of the arithmetic converts between counting from memory and counting from the
 * top.
 */
#include "platform/windows/painting/dibs.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "platform/windows/painting/context.h"

namespace platform::painting {
namespace {

// Used where the caller gives no length; it still turns away a header that claims to be longer
// than 1 GiB.
constexpr std::size_t unlimited = std::size_t{1} << 30;
// At 32 bits a pixel this makes 1 GiB of rows. It also fits an int, so it can serve as a limit for
// sizes that arrive as DWORD.
constexpr int mostPixels = 1 << 28;

// Red goes to bits 16 to 23 and blue to the lowest byte: red 0x12, green 0x34, blue 0x56 become
// 0x123456. quadOf undoes this.
Pixel pixelOf(const RGBQUAD& color) {
  return static_cast<Pixel>(color.rgbRed) << 16 | static_cast<Pixel>(color.rgbGreen) << 8 |
         color.rgbBlue;
}

RGBQUAD quadOf(Pixel pixel) {
  return {static_cast<BYTE>(pixel), static_cast<BYTE>(pixel >> 8), static_cast<BYTE>(pixel >> 16),
          0};
}

bool isSound(const BITMAPINFOHEADER& header) {
  // INT32_MIN has no positive counterpart in an int, so it must be refused before std::abs below
  // and Dib::height negate it.
  if (header.biWidth <= 0 || header.biHeight == 0 || header.biHeight == INT32_MIN) return false;
  if (std::int64_t{header.biWidth} * std::abs(header.biHeight) > mostPixels) return false;
  switch (header.biBitCount) {
    case 1:
    case 24:
      return header.biCompression == BI_RGB;
    case 4:
      return header.biCompression == BI_RGB || header.biCompression == BI_RLE4;
    case 8:
      return header.biCompression == BI_RGB || header.biCompression == BI_RLE8;
    case 16:
    case 32:
      return header.biCompression == BI_RGB || header.biCompression == BI_BITFIELDS;
    default:
      return false;
  }
}

// The caller has checked that the table holds `count` entries. Palette numbers take two bytes
// whatever `entryBytes` says, and without a context they become black.
std::vector<Pixel> readColors(const BYTE* table, std::size_t count, std::size_t entryBytes,
                              UINT usage, const DeviceContext* context) {
  std::vector<Pixel> colors(count);
  for (std::size_t i = 0; i < count; ++i) {
    if (usage == DIB_PAL_COLORS) {
      WORD index;
      // The table may begin at any address, so the word is copied instead of read through a WORD
      // pointer.
      std::memcpy(&index, table + i * 2, sizeof index);
      colors[i] = context ? context->pixelOf(PALETTEINDEX(index)) : black;
    } else {
      const BYTE* entry = table + i * entryBytes;
      colors[i] = pixelOf(RGBQUAD{entry[0], entry[1], entry[2], 0});
    }
  }
  return colors;
}

// Rows of indexes as an uncompressed picture would have them, bottom up.
std::vector<BYTE> unpackRuns(const Dib& dib, std::span<const BYTE> bits) {
  const bool nibbles = dib.header.biCompression == BI_RLE4;
  const int width = dib.header.biWidth;
  // The rows start as zeros, so pixels that a jump or an early end leaves out keep index 0.
  std::vector<BYTE> rows(dib.imageBytes());
  int x = 0;
  int y = 0;
  // Pixels outside the picture are dropped, so bad run lengths can't write past `rows`.
  const auto put = [&](BYTE index) {
    if (x < width && y < dib.height()) {
      BYTE* row = rows.data() + static_cast<std::size_t>(y) * dib.lineBytes();
      if (nibbles) {
        // The left pixel of a pair is in the high half: x = 5 changes the low half of byte 2 and
        // keeps the high one.
        row[x / 2] = static_cast<BYTE>(x % 2 == 0 ? index << 4 | (row[x / 2] & 0xF)
                                                  : (row[x / 2] & 0xF0) | index);
      } else {
        row[x] = index;
      }
    }
    // x stops at the width. A run that is too long doesn't flow into the next row; that takes an
    // end-of-line mark or a jump.
    if (x < width) ++x;
  };
  // Data that breaks off in the middle of a jump or of single pixels reads as zeros.
  const auto at = [&](std::size_t place) { return place < bits.size() ? bits[place] : BYTE{0}; };
  std::size_t next = 0;
  while (next + 1 < bits.size() && y < dib.height()) {
    const BYTE count = bits[next];
    const BYTE value = bits[next + 1];
    next += 2;
    if (count > 0) {
      for (int i = 0; i < count; ++i) {
        // A nibble run alternates between the two halves of its byte: count 5 with value 0x12
        // gives 1, 2, 1, 2, 1.
        put(nibbles ? static_cast<BYTE>(i % 2 == 0 ? value >> 4 : value & 0xF) : value);
      }
    } else if (value == 0) {  // end of the line
      x = 0;
      ++y;
    } else if (value == 1) {  // end of the picture
      break;
    } else if (value == 2) {  // a jump
      x = std::min(width, x + at(next));
      // y may land beyond the last row here; the loop condition then ends the decoding.
      y += at(next + 1);
      next += 2;
    } else {  // single pixels, padded to whole words
      for (int i = 0; i < value; ++i) {
        const BYTE byte = at(next + static_cast<std::size_t>(nibbles ? i / 2 : i));
        put(nibbles ? static_cast<BYTE>(i % 2 == 0 ? byte >> 4 : byte & 0xF) : byte);
      }
      // Five nibbles use 3 bytes and `next` moves by 4; four nibbles use 2 and it moves by 2.
      const std::size_t used = nibbles ? (value + 1u) / 2 : value;
      next += (used + 1) / 2 * 2;
    }
  }
  return rows;
}

// The view points into `rows` and into the colours of `dib`, so both must outlive it. For
// bottom-up rows it starts at the last one and steps backwards: with 10 rows of 8 bytes, top is
// rows + 72 and the stride is -8.
PixelView viewOf(const Dib& dib, BYTE* rows) {
  const auto stride = static_cast<std::ptrdiff_t>(dib.lineBytes());
  const bool bottomUp = dib.header.biHeight > 0;
  PixelView view;
  view.top = rows + (bottomUp ? stride * (dib.height() - 1) : 0);
  view.stride = bottomUp ? -stride : stride;
  view.width = dib.header.biWidth;
  view.height = dib.height();
  view.depth = dib.header.biBitCount;
  view.masks = dib.masks;
  view.colors = dib.colors.data();
  return view;
}

// Some calls bring only a part of the rows; they are a smaller picture.
Dib withLines(Dib dib, UINT lines) {
  // The sign of biHeight stays, so the part is read in the same direction as the whole.
  const int count = static_cast<int>(std::min<UINT>(lines, static_cast<UINT>(dib.height())));
  dib.header.biHeight = dib.header.biHeight < 0 ? -count : count;
  return dib;
}

std::span<const BYTE> bytesOf(const Dib& dib, const void* bits) {
  // Compressed rows end by their own mark; the header tells how long they are at most.
  const bool packed = dib.header.biCompression == BI_RLE4 || dib.header.biCompression == BI_RLE8;
  // The length comes from the header, so the caller must really have that many bytes behind
  // `bits`.
  return {static_cast<const BYTE*>(bits), packed ? dib.header.biSizeImage : dib.imageBytes()};
}

// The row of the picture, from the top, where part `start` of the rows in memory lies.
int firstRow(const Dib& whole, UINT start, int lines) {
  // With 10 rows bottom up, start 2 and 3 lines, the part covers rows 5 to 7 from the top: 10 - 2
  // - 3 = 5.
  const int first = static_cast<int>(start);
  return whole.header.biHeight < 0 ? first : whole.height() - first - lines;
}

}  // namespace

std::size_t Dib::lineBytes() const {
  // Rows are padded to whole groups of 32 bits: 5 pixels of 24 bits are 120 bits, which take 16
  // bytes.
  return (static_cast<std::size_t>(header.biWidth) * header.biBitCount + 31) / 32 * 4;
}

std::optional<Dib> readDib(const void* info, std::size_t size, UINT usage,
                           const DeviceContext* context) {
  const auto* bytes = static_cast<const BYTE*>(info);
  Dib dib;
  DWORD headerSize = 0;
  // The first four bytes tell which header follows, so they must be there before anything else is
  // looked at.
  if (!info || size < sizeof headerSize) return {};
  std::memcpy(&headerSize, bytes, sizeof headerSize);
  if (headerSize > size) return {};
  // The old header has 16-bit sizes without a sign and no compression field, so its rows are
  // bottom up and biCompression stays BI_RGB.
  const bool core = headerSize == sizeof(BITMAPCOREHEADER);
  if (core) {
    BITMAPCOREHEADER old;
    std::memcpy(&old, bytes, sizeof old);
    dib.header.biWidth = old.bcWidth;
    dib.header.biHeight = old.bcHeight;
    dib.header.biBitCount = old.bcBitCount;
  } else if (headerSize >= sizeof(BITMAPINFOHEADER)) {
    std::memcpy(&dib.header, bytes, sizeof dib.header);
  } else {
    return {};
  }
  dib.header.biSize = sizeof(BITMAPINFOHEADER);
  dib.header.biPlanes = 1;
  // This must come before the colour count below, which shifts by biBitCount, and before any row
  // size is computed.
  if (!isSound(dib.header)) return {};

  std::size_t next = headerSize;
  // The default for 16 bits; masks given with BI_BITFIELDS replace it below.
  if (dib.header.biBitCount == 16) dib.masks = masks555;
  if (dib.header.biCompression == BI_BITFIELDS) {
    constexpr std::size_t maskPlace = sizeof(BITMAPINFOHEADER);
    if (maskPlace + 12 > size) return {};
    std::memcpy(&dib.masks.red, bytes + maskPlace, 4);
    std::memcpy(&dib.masks.green, bytes + maskPlace + 4, 4);
    std::memcpy(&dib.masks.blue, bytes + maskPlace + 8, 4);
    // The masks lie at byte 40, either behind a short header or inside a longer one. So `next`
    // becomes 52 after a 40-byte header but stays 108 after a 108-byte one.
    next = std::max(next, maskPlace + 12);
  }
  const std::size_t most = dib.header.biBitCount <= 8 ? std::size_t{1} << dib.header.biBitCount : 0;
  std::size_t count = dib.header.biClrUsed;
  // Zero means a full table, and a count too large for the depth is cut: 8 bits allow 256 colours.
  // Deeper pictures keep their count, since a table there still has to be skipped.
  if (most > 0 && (count == 0 || count > most)) count = most;
  const std::size_t entryBytes = usage == DIB_PAL_COLORS ? 2 : core ? 3 : 4;
  // The count is limited first, so that the product after it stays small.
  if (count > 0x10000 || next + count * entryBytes > size) return {};
  if (most > 0) {
    dib.colors = readColors(bytes + next, count, entryBytes, usage, context);
    // A short table is filled up with zeros, so that any index the pixels can hold finds an entry:
    // 3 colours at 4 bits become 16.
    dib.colors.resize(most);
  }
  dib.headerBytes = next + count * entryBytes;
  return dib;
}

std::optional<Dib> readDib(const BITMAPINFO* info, UINT usage, const DeviceContext* context) {
  return readDib(info, unlimited, usage, context);
}

// Run-length rows are unpacked and short ones are copied and filled with zeros. Complete rows are
// read where they are, without a copy.
PixelBlock decodeDib(const Dib& dib, std::span<const BYTE> bits) {
  std::vector<BYTE> rows;
  if (dib.header.biCompression == BI_RLE4 || dib.header.biCompression == BI_RLE8) {
    rows = unpackRuns(dib, bits);
  } else if (bits.size() < dib.imageBytes()) {
    rows.assign(bits.begin(), bits.end());
    rows.resize(dib.imageBytes());
  }
  // The view only reads.
  const PixelView view = viewOf(dib, rows.empty() ? const_cast<BYTE*>(bits.data()) : rows.data());
  PixelBlock block(view.width, view.height);
  for (int y = 0; y < view.height; ++y) view.read(0, y, view.width, block.row(y));
  return block;
}

std::shared_ptr<Bitmap> sectionOf(const Dib& dib, const PixelBlock& picture) {
  BITMAPINFOHEADER header = dib.header;
  // The block is already unpacked, so the section is an uncompressed one of the same depth. Null
  // comes back when it can't be created.
  if (header.biCompression != BI_BITFIELDS) header.biCompression = BI_RGB;
  auto bitmap = Bitmap::createSection(header, dib.masks, dib.colors);
  if (!bitmap) return nullptr;
  const PixelView view = bitmap->view();
  const int width = std::min(view.width, picture.width);
  for (int y = 0; y < std::min(view.height, picture.height); ++y) {
    view.write(0, y, width, picture.row(y));
  }
  return bitmap;
}

}  // namespace platform::painting

using namespace platform::painting;

UINT GetDIBColorTable(HDC handle, UINT start, UINT count, RGBQUAD* colors) {
  const auto context = findContext(handle);
  const auto bitmap = context ? context->bitmap() : nullptr;
  if (!bitmap || !bitmap->isSection() || !colors) return 0;
  // `table` is a reference into the bitmap, so the lock is held until the last entry is copied.
  const std::lock_guard guard(bitmap->lock);
  const std::vector<Pixel>& table = bitmap->colors();
  if (start >= table.size()) return 0;
  // The check above keeps this subtraction from wrapping. With 256 colours, start 250 and count
  // 10, six are copied.
  count = std::min(count, static_cast<UINT>(table.size()) - start);
  for (UINT i = 0; i < count; ++i) colors[i] = quadOf(table[start + i]);
  return count;
}

namespace {

void putDib(DeviceContext& context, PixelBlock block, const Canvas::Transfer& job) {
  const Ink ink(context, *context.state.brush.object);
  Canvas canvas(context);
  canvas.adapt(block, context.backPixel());
  canvas.put(block, job, ink);
}

}  // namespace

int StretchDIBits(HDC handle, int x, int y, int width, int height, int sourceX, int sourceY,
                  int sourceWidth, int sourceHeight, const void* bits, const BITMAPINFO* info,
                  UINT usage, DWORD operation) {
  const auto context = findContext(handle);
  const auto dib = context ? readDib(info, usage, context.get()) : std::nullopt;
  if (!dib || !bits) return 0;
  Canvas::Transfer job;
  job.to = context->deviceRect(x, y, x + width, y + height);
  // Two negative sizes cancel each other; the picture is mirrored when just one of them is
  // negative.
  job.mirrorX = (width < 0) != (sourceWidth < 0);
  job.mirrorY = (height < 0) != (sourceHeight < 0);
  job.code = rasterCode(operation);
  // Rows are counted from the one that lies first in memory.
  const int bottom = std::max(sourceY, sourceY + sourceHeight);
  // With 10 rows bottom up, sourceY 2 and sourceHeight 3, bottom is 5 and top is 10 - 5 = 5: rows
  // 5 to 7 from the top.
  const int top =
      dib->header.biHeight > 0 ? dib->height() - bottom : std::min(sourceY, sourceY + sourceHeight);
  job.from = QRect(std::min(sourceX, sourceX + sourceWidth), top, std::abs(sourceWidth),
                   std::abs(sourceHeight));
  putDib(*context, decodeDib(*dib, bytesOf(*dib, bits)), job);
  return dib->height();
}

// `bits` holds just the rows from `start` on, so they are decoded as a smaller picture and the
// source rectangle is moved to fit it. Source and target have the same size, so nothing is
// stretched.
int SetDIBitsToDevice(HDC handle, int x, int y, DWORD width, DWORD height, int sourceX, int sourceY,
                      UINT start, UINT lines, const void* bits, const BITMAPINFO* info,
                      UINT usage) {
  const auto context = findContext(handle);
  const auto dib = context ? readDib(info, usage, context.get()) : std::nullopt;
  if (!dib || !bits || start >= static_cast<UINT>(dib->height())) return 0;
  // Lines past the end of the picture are left out: with 10 rows, start 8 and 5 lines, two remain.
  const Dib part = withLines(*dib, std::min(lines, static_cast<UINT>(dib->height()) - start));
  // Limited before the cast, since a large DWORD would turn into a negative int.
  const QSize size(static_cast<int>(std::min<DWORD>(width, mostPixels)),
                   static_cast<int>(std::min<DWORD>(height, mostPixels)));
  const int top = dib->header.biHeight > 0 ? dib->height() - sourceY - size.height() : sourceY;
  Canvas::Transfer job;
  // `top` counts in the whole picture, the source rectangle in the part. If the part begins at row
  // 5 and `top` is 0, the rectangle starts at -5.
  job.from = QRect(QPoint(sourceX, top - firstRow(*dib, start, part.height())), size);
  job.to = QRect(context->devicePoint(x, y), size);
  putDib(*context, decodeDib(part, bytesOf(part, bits)), job);
  return part.height();
}

// No state stands behind this handle: DrawDibDraw just tests that it isn't null, and DrawDibClose
// has nothing to free.
HDRAWDIB DrawDibOpen() { return HDRAWDIB(newHandleNumber()); }
BOOL DrawDibClose(HDRAWDIB service) { return service ? TRUE : FALSE; }

BOOL DrawDibDraw(HDRAWDIB service, HDC context, int x, int y, int width, int height,
                 const BITMAPINFOHEADER* header, const void* bits, int sourceX, int sourceY,
                 int sourceWidth, int sourceHeight, UINT) {
  if (!service || !header) return FALSE;
  const auto* info = reinterpret_cast<const BITMAPINFO*>(header);
  const auto dib = readDib(info, DIB_RGB_COLORS, nullptr);
  if (!dib) return FALSE;
  // Without a pointer of their own the pixels follow the header and its colour table.
  if (!bits) bits = reinterpret_cast<const BYTE*>(header) + dib->headerBytes;
  // -1 asks for the full size. The source comes first because the target falls back on it.
  if (sourceWidth == -1) sourceWidth = dib->header.biWidth;
  if (sourceHeight == -1) sourceHeight = dib->height();
  if (width == -1) width = sourceWidth;
  if (height == -1) height = sourceHeight;
  // Here the source's rows count from the top of the picture.
  const int first = header->biHeight > 0 ? dib->height() - sourceY - sourceHeight : sourceY;
  return StretchDIBits(context, x, y, width, height, sourceX, first, sourceWidth, sourceHeight,
                       bits, info, DIB_RGB_COLORS, SRCCOPY) > 0;
}
