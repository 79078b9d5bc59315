// Reads .ico and .cur files: a directory of pictures in several sizes and depths.
#include <QImage>
#include <cstdlib>
#include <cstring>
#include <set>

#include "platform/windows/painting/dibs.h"
#include "platform/windows/painting/icon_objects.h"
#include "platform/windows/painting/surface.h"

namespace platform::painting {
namespace {

#pragma pack(push, 1)
// Packed to the layout in the file, because the bytes are copied straight into these structs.
struct FileHeader {
  WORD reserved;
  WORD kind;  // 1 icons, 2 cursors
  WORD count;
};
struct FileEntry {
  BYTE width;  // 0 stands for 256
  BYTE height;
  BYTE colors;
  BYTE reserved;
  // Cursors keep the hotspot in this field and the next; icons keep planes and bits per pixel
  // there, so the kind in the header must be known before either is used.
  WORD planesOrX;
  WORD bitsOrY;
  DWORD size;
  DWORD offset;
};
#pragma pack(pop)
static_assert(sizeof(FileEntry) == 16);

// The offset is checked first, so that the subtraction cannot wrap around. An entry that points
// outside the file gives empty data, which depthOf counts as depth 0 and readPicture turns into an
// empty picture.
std::span<const BYTE> dataOf(std::span<const BYTE> file, const FileEntry& entry) {
  if (entry.offset > file.size() || entry.size > file.size() - entry.offset) return {};
  return file.subspan(entry.offset, entry.size);
}

int depthOf(std::span<const BYTE> data) {
  BITMAPINFOHEADER header{};
  if (data.size() < sizeof header) return 0;
  std::memcpy(&header, data.data(), sizeof header);
  return header.biSize == sizeof header ? header.biBitCount : 32;  // others hold a PNG
}

// Newer files have soft edges, in a fourth byte of each pixel.
QImage readSoftPicture(const Dib& dib, std::span<const BYTE> bits) {
  // The height is already that of the picture alone, since readPicture halves it before the call.
  // A null image means there are no soft edges to use, and readDrawings then falls back on the
  // crisp picture.
  const int width = dib.header.biWidth, height = dib.header.biHeight;
  const auto line = static_cast<std::size_t>(width) * 4;
  if (dib.header.biBitCount != 32 || dib.header.biCompression != BI_RGB ||
      bits.size() < line * static_cast<std::size_t>(height))
    return {};
  QImage image(width, height, QImage::Format_ARGB32);
  bool hasAlpha = false;
  for (int y = 0; y < height; ++y) {
    // Rows are stored from the bottom up, so the first one in the file becomes the last one of the
    // image.
    std::memcpy(image.scanLine(height - 1 - y), bits.data() + line * static_cast<std::size_t>(y),
                line);
    for (std::size_t x = 3; x < line; x += 4)
      hasAlpha = hasAlpha || bits[line * static_cast<std::size_t>(y) + x] != 0;
  }
  // If the fourth byte is 0 in the whole picture it carries no edges; taken as alpha it would make
  // everything invisible.
  return hasAlpha ? image : QImage();
}

int sizeOf(BYTE stored) { return stored == 0 ? 256 : stored; }

// The picture above, its mask below, both in one DIB of double height.
MaskedPicture readPicture(std::span<const BYTE> data, QImage* soft = nullptr) {
  BITMAPINFOHEADER header{};
  if (data.size() < sizeof header) return {};
  std::memcpy(&header, data.data(), sizeof header);
  if (header.biSize != sizeof header) {
    const QImage image = QImage::fromData(data.data(), static_cast<int>(data.size()));
    if (soft) *soft = image.convertToFormat(QImage::Format_ARGB32);
    return fromImage(image);
  }
  // A height of 1 would be halved to 0, and the code below cannot work with negative heights.
  if (header.biHeight <= 1) return {};
  const auto whole = readDib(data.data(), data.size());
  if (!whole) return {};
  Dib dib = *whole;
  // The header counts picture and mask together: a 32 x 32 icon says 64.
  dib.header.biHeight /= 2;
  const auto bits = data.subspan(dib.headerBytes);
  if (soft) *soft = readSoftPicture(dib, bits);
  MaskedPicture result{decodeDib(dib, bits), {}};

  // The mask has the picture's size at one bit per pixel and follows right after the picture's
  // bytes. Set bits become white, which marks a hole. If the data ends too early, a new mask of
  // the same size stands in.
  Dib mask;
  mask.header = dib.header;
  mask.header.biBitCount = 1;
  mask.header.biCompression = BI_RGB;
  mask.colors = {black, white};
  const bool hasMask = bits.size() >= dib.imageBytes() + mask.imageBytes();
  result.mask = hasMask ? decodeDib(mask, bits.subspan(dib.imageBytes()))
                        : PixelBlock(result.width(), result.height());
  return result;
}

// The exact size, else the next larger one, else the largest; then the most colours.
std::optional<FileEntry> findEntry(std::span<const BYTE> file, int count, int wanted) {
  std::optional<FileEntry> best;
  std::pair<int, int> bestScore;
  for (int i = 0; i < count; ++i) {
    const std::size_t place = sizeof(FileHeader) + static_cast<std::size_t>(i) * sizeof(FileEntry);
    if (place + sizeof(FileEntry) > file.size()) break;
    FileEntry entry;
    std::memcpy(&entry, file.data() + place, sizeof entry);
    const int distance = sizeOf(entry.width) - wanted;
    // The lower score wins. With 32 wanted, widths 16, 48 and 64 score 1016, 16 and 32, so 48 is
    // taken; with just 16 and 24 the scores are 1016 and 1008, so 24 is. The 1000 puts any smaller
    // picture behind any larger one, as widths end at 256. Depth is negated so that more colours
    // win a tie.
    const std::pair score{distance >= 0 ? distance : 1000 - distance,
                          -depthOf(dataOf(file, entry))};
    if (!best || score < bestScore) {
      best = entry;
      bestScore = score;
    }
  }
  return best;
}

std::vector<QImage> readDrawings(std::span<const BYTE> file, int count) {
  std::vector<QImage> drawings;
  std::set<DWORD> read;
  for (const int size : {16, 24, 32, 48, 64}) {
    const auto entry = findEntry(file, count, size);
    // One entry may suit several sizes: a file with a single picture yields it five times. The
    // offset tells that it was read before.
    if (!entry || !read.insert(entry->offset).second) continue;
    QImage soft;
    const MaskedPicture crisp = readPicture(dataOf(file, *entry), &soft);
    if (!crisp.empty()) drawings.push_back(soft.isNull() ? toImage(crisp) : soft);
  }
  return drawings;
}

}  // namespace

std::shared_ptr<Icon> readIconFile(std::span<const BYTE> file, int width, int height) {
  FileHeader header{};
  if (file.size() < sizeof header) return nullptr;
  std::memcpy(&header, file.data(), sizeof header);
  if (header.reserved != 0 || (header.kind != 1 && header.kind != 2)) return nullptr;

  // Without a wanted width the search goes for 32, and the size found then becomes the icon's
  // size.
  const auto best = findEntry(file, header.count, width > 0 ? width : 32);
  if (!best) return nullptr;
  auto icon = std::make_shared<Icon>();
  const MaskedPicture own = readPicture(dataOf(file, *best));
  if (own.empty()) return nullptr;
  if (width <= 0) width = own.width();
  if (height <= 0) height = own.height();
  icon->isCursor = header.kind == 2;
  if (icon->isCursor) {
    icon->picture = own.scaled(width, height);
    // The hotspot moves with the scaling: 10 in a cursor 32 wide becomes 10 * 48 / 32 = 15 at a
    // width of 48.
    icon->hotspot = {best->planesOrX * width / own.width(), best->bitsOrY * height / own.height()};
  } else {
    // The drawings must be in place first, because fitting makes the picture from them while
    // icon->picture is still empty.
    icon->drawings = readDrawings(file, header.count);
    icon->picture = icon->fitting(width, height);
    icon->hotspot = {width / 2, height / 2};
  }
  return icon;
}

}  // namespace platform::painting
