// Pictures from modules and files: bitmaps, icons and cursors.
#include <fstream>
#include <iterator>
#include <map>

#include "platform/kernel/files/files.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/modules/modules.h"
#include "platform/kernel/modules/resources.h"
#include "platform/windows/painting/dibs.h"
#include "platform/windows/painting/icon_objects.h"
#include "platform/windows/painting/surface.h"

using namespace platform::painting;
using platform::ResourceName;

namespace {

constexpr int usualSize = 32;
constexpr int smallSize = 16;

// An empty result stands for a file that can't be opened as well as for an empty one. The last
// error is set only in the first case.
std::vector<BYTE> readFile(const std::string& path) {
  const std::string host = platform::hostPath(path);
  std::ifstream file(host, std::ios::binary);
  if (host.empty() || !file) {
    SetLastError(ERROR_FILE_NOT_FOUND);
    return {};
  }
  return {std::istreambuf_iterator<char>(file), {}};
}

// Calls `use` with the bytes of the resource or file that LoadImage was asked for.
template <class Use>
HANDLE withData(HINSTANCE module, LPCSTR name, LPCSTR type, UINT flags, const Use& use) {
  if (!name) return {};
  if (flags & LR_LOADFROMFILE) {
    // A number in place of a name is no pointer to text, so it must not reach readFile, which
    // would read from it as an address.
    if (IS_INTRESOURCE(name)) return {};
    // The bytes live only until this block ends, so `use` must copy what it wants to keep.
    const std::vector<BYTE> file = readFile(name);
    return file.empty() ? HANDLE() : use(std::span<const BYTE>(file));
  }
  const auto data = platform::loadResourceFile(module, type, name);
  return data.empty() ? HANDLE() : use(data);
}

// The greys of standard pictures follow the system's colours.
Pixel mapped3DColor(Pixel pixel) {
  switch (pixel) {
    case 0x808080:
      return pixelOf(GetSysColor(COLOR_3DSHADOW));
    case 0xC0C0C0:
      return pixelOf(GetSysColor(COLOR_3DFACE));
    case 0xDFDFDF:
      return pixelOf(GetSysColor(COLOR_3DLIGHT));
    default:
      return pixel;
  }
}

// The test for the first pixel's colour comes before the mapping of greys. With both flags set, a
// picture that starts with 0x808080 gets COLOR_3DFACE for that grey, not COLOR_3DSHADOW.
struct Recoloring {
  UINT flags;
  Pixel first;

  Pixel operator()(Pixel pixel) const {
    if ((flags & LR_LOADTRANSPARENT) && pixel == first) {
      return pixelOf(GetSysColor(flags & LR_LOADMAP3DCOLORS ? COLOR_3DFACE : COLOR_WINDOW));
    }
    return flags & LR_LOADMAP3DCOLORS ? mapped3DColor(pixel) : pixel;
  }
};

// The order of the colour table counts: black must be first and white second. makeBitmap asks
// after recolouring, so a table whose white has become some other system colour no longer passes.
bool isBlackAndWhite(const Dib& dib) {
  return dib.header.biBitCount == 1 && dib.colors == std::vector<Pixel>{black, white};
}

// The same picture for hosts that scale their screens: a PNG file under the bitmap's number.
constexpr int dotsOfPicture = 2;
constexpr char dotsType[] = "DOTS";

// A missing or unreadable PNG gives a null QImage and so a null pointer; the bitmap then simply
// has no fine version.
std::shared_ptr<const PixelBlock> loadDots(HINSTANCE module, LPCSTR name) {
  if (platform::dotsPerPixel() != dotsOfPicture) return nullptr;
  const auto data = platform::loadResourceFile(module, dotsType, name);
  const QImage image = QImage::fromData(data.data(), static_cast<int>(data.size()), "PNG");
  return image.isNull() ? nullptr : std::make_shared<PixelBlock>(fromImage(image).picture);
}

HANDLE makeBitmap(std::span<const BYTE> data, std::shared_ptr<const PixelBlock> dots, int width,
                  int height, UINT flags) {
  // Where the pixels begin, counted from the info header; 0 means not known. Files have a file
  // header of 14 bytes in front and resources don't, so a bfOffBits of 1078 becomes 1064 once that
  // header is cut off.
  std::size_t bitsPlace = 0;
  if (data.size() > sizeof(BITMAPFILEHEADER) && data[0] == 'B' && data[1] == 'M') {
    BITMAPFILEHEADER header;
    std::memcpy(&header, data.data(), sizeof header);
    data = data.subspan(sizeof header);
    if (header.bfOffBits > sizeof header) bitsPlace = header.bfOffBits - sizeof header;
  }
  auto dib = readDib(data.data(), data.size());
  if (!dib) {
    SetLastError(ERROR_INVALID_DATA);
    return {};
  }
  // An offset that is unknown or points into the headers is raised to their end, or header bytes
  // would be decoded as pixels. The limit on the next line turns an offset beyond the data into an
  // empty span, as subspan must not start past the end.
  if (bitsPlace < dib->headerBytes) bitsPlace = dib->headerBytes;
  const auto bits = data.subspan(std::min(bitsPlace, data.size()));
  // Missing rows are black. A damaged size would make most of the memory black.
  constexpr std::size_t mostMissing = 1 << 24;
  // Up to 16 MiB may be missing. Only uncompressed pictures are tested, because compressed data
  // may rightly be shorter than the image. Adding on the left avoids a subtraction that could wrap
  // below zero.
  if (dib->header.biCompression == BI_RGB && bits.size() + mostMissing < dib->imageBytes()) {
    SetLastError(ERROR_INVALID_DATA);
    return {};
  }
  PixelBlock picture = decodeDib(*dib, bits);
  if (width <= 0) width = picture.width;
  if (height <= 0) height = picture.height;
  if (flags & (LR_LOADTRANSPARENT | LR_LOADMAP3DCOLORS)) {
    // Copies the first pixel before the loop overwrites it. Pixels, colour table and fine picture
    // are then all compared with the same original colour.
    const Recoloring recolor{flags, picture.at(0, 0)};
    for (Pixel& pixel : picture.pixels) pixel = recolor(pixel);
    for (Pixel& pixel : dib->colors) pixel = recolor(pixel);
    if (dots) {
      // The block behind `dots` is const and may be shared, so a copy is recoloured and takes its
      // place.
      PixelBlock recolored = *dots;
      for (Pixel& pixel : recolored.pixels) pixel = recolor(pixel);
      dots = std::make_shared<PixelBlock>(std::move(recolored));
    }
  }
  picture = scaled(picture, width, height);
  if (flags & LR_CREATEDIBSECTION) {
    dib->header.biWidth = width;
    // The sign of biHeight gives the order of the rows, so it is kept: -32 scaled to 16 rows
    // becomes -16.
    dib->header.biHeight = dib->header.biHeight < 0 ? -height : height;
    return addGdiObject(sectionOf(*dib, picture));
  }
  picture.monochrome = (flags & LR_MONOCHROME) || isBlackAndWhite(*dib);
  // The fine picture is not scaled, so it is used only if it still fits. If a 16 by 16 bitmap is
  // loaded as 32 by 32, its 32 by 32 fine picture is dropped, since 64 by 64 would be needed.
  if (dots && dots->width == dotsOfPicture * width && dots->height == dotsOfPicture * height)
    picture.fine = std::move(dots);
  return addGdiObject(Bitmap::create(picture));
}

HANDLE makeIcon(std::span<const BYTE> data, int width, int height) {
  const auto icon = readIconFile(data, width, height);
  if (!icon) SetLastError(ERROR_INVALID_DATA);
  return icon ? addIcon(*icon) : HICON();
}

// The size matters only for icons; a cursor is taken as systemCursor gives it. An icon's hotspot
// is its middle, (16, 16) for 32 by 32.
HANDLE loadSystemPicture(int number, bool cursor, int width, int height) {
  Icon icon;
  if (cursor) {
    icon = systemCursor(number);
  } else {
    icon.drawings = systemIcon(number);
    if (width <= 0) width = usualSize;
    if (height <= 0) height = usualSize;
    icon.picture = icon.fitting(width, height);
    icon.hotspot = {icon.picture.width() / 2, icon.picture.height() / 2};
  }
  if (icon.picture.empty()) SetLastError(ERROR_RESOURCE_NAME_NOT_FOUND);
  return addIcon(std::move(icon));
}

HANDLE loadPicture(HINSTANCE module, LPCSTR name, bool cursor, int width, int height, UINT flags) {
  if (!module && IS_INTRESOURCE(name) && !(flags & LR_LOADFROMFILE)) {
    const int number = ResourceName(name).number();
    // A null handle doesn't end the search: it goes on below among the resources, still with the
    // null module.
    if (const HANDLE icon = loadSystemPicture(number, cursor, width, height)) return icon;
  }
  return withData(module, name, cursor ? RT_GROUP_CURSOR : RT_GROUP_ICON, flags,
                  [&](std::span<const BYTE> data) { return makeIcon(data, width, height); });
}

// LoadIcon and LoadCursor always give the same handle for the same picture.
HICON loadShared(HINSTANCE module, LPCSTR name, bool cursor, int width, int height) {
  if (!name) return {};
  const ResourceName resource(name);
  // Module, kind, size and name together make the key. The blanks keep neighbouring numbers apart,
  // so that 3 by 232 differs from 32 by 32. Text is put in lower case, so names that differ only
  // in case share one handle.
  const std::string key = std::to_string(module.number()) + (cursor ? " c " : " i ") +
                          std::to_string(width) + ' ' + std::to_string(height) + ' ' +
                          std::to_string(resource.number()) + platform::lowerCase(resource.text());
  // Neither object is ever deleted, so both stay usable while other static objects are destroyed
  // at exit.
  static auto* lock = new std::mutex;
  static auto* known = new std::map<std::string, HICON>;
  // Held during loading too, so two threads that ask for the same picture can't both create it.
  // Nothing called from here may come back to loadShared, as the mutex is not recursive.
  const std::lock_guard guard(*lock);
  if (const auto found = known->find(key); found != known->end()) return found->second;
  const HICON icon(loadPicture(module, name, cursor, width, height, 0));
  // A failure is not remembered; the next call tries again.
  if (!icon) return {};
  icons().find(icon.number())->shared = true;
  return known->emplace(key, icon).first->second;
}

}  // namespace

HANDLE LoadImage(HINSTANCE module, LPCSTR name, UINT type, int width, int height, UINT flags) {
  if (type == IMAGE_BITMAP) {
    return withData(module, name, RT_BITMAP, flags, [&](std::span<const BYTE> data) {
      // With LR_LOADFROMFILE the name is a path, which loadDots can't look up as a resource.
      const bool isFile = flags & LR_LOADFROMFILE;
      return makeBitmap(data, isFile ? nullptr : loadDots(module, name), width, height, flags);
    });
  }
  if (type != IMAGE_ICON && type != IMAGE_CURSOR) return {};
  // Only sides that are zero are filled in. Without this flag a zero is passed on, as LoadCursor
  // does on purpose.
  if (flags & LR_DEFAULTSIZE) {
    if (width == 0) width = usualSize;
    if (height == 0) height = usualSize;
  }
  const bool cursor = type == IMAGE_CURSOR;
  if ((flags & LR_SHARED) && !(flags & LR_LOADFROMFILE)) {
    return loadShared(module, name, cursor, width, height);
  }
  return loadPicture(module, name, cursor, width, height, flags);
}

HBITMAP LoadBitmap(HINSTANCE module, LPCSTR name) {
  return HBITMAP(LoadImage(module, name, IMAGE_BITMAP, 0, 0, LR_DEFAULTCOLOR));
}
HICON LoadIcon(HINSTANCE module, LPCSTR name) {
  return loadShared(module, name, false, usualSize, usualSize);
}
HCURSOR LoadCursor(HINSTANCE module, LPCSTR name) { return loadShared(module, name, true, 0, 0); }

// ---- Icons of files -----------------------------------------------------------------------

namespace {

// An icon file, or the icons inside a program or library.
class IconSource {
 public:
  // At most one of `module_` and `file_` gets filled. After a null path or a failed load both stay
  // empty, and exists() tells callers so.
  explicit IconSource(LPCSTR path) {
    if (!path) return;
    const std::string_view name(path);
    if (name.size() > 4 && platform::equalIgnoringCase(name.substr(name.size() - 4), ".ico")) {
      file_ = readFile(path);
      return;
    }
    // The dot at the end says that the name is complete.
    module_ = LoadLibraryEx((std::string(path) + '.').c_str(), {}, LOAD_LIBRARY_AS_DATAFILE);
    if (module_) names_ = platform::resourceNames(module_, RT_GROUP_ICON);
  }
  ~IconSource() {
    if (module_) FreeLibrary(module_);
  }
  // A copy would free the same module a second time.
  IconSource(const IconSource&) = delete;
  IconSource& operator=(const IconSource&) = delete;

  bool exists() const { return module_ || !file_.empty(); }
  // An icon file counts as one icon, however many sizes it holds.
  UINT count() const { return module_ ? static_cast<UINT>(names_.size()) : !file_.empty(); }

  // A negative index is a resource's number.
  HICON load(int index, int size) const {
    const auto data = find(index);
    const auto icon = data.empty() ? nullptr : readIconFile(data, size, size);
    return icon ? addIcon(*icon) : HICON();
  }

 private:
  // In a module, 2 means the third name in `names_` and -5 the resource with number 5. An icon
  // file answers only to 0. Its span points into `file_`, so it must not outlive this object.
  std::span<const BYTE> find(int index) const {
    if (!module_) return index == 0 ? std::span<const BYTE>(file_) : std::span<const BYTE>();
    if (index < 0) return platform::loadResourceFile(module_, RT_GROUP_ICON, -index);
    const auto place = static_cast<std::size_t>(index);
    if (place >= names_.size()) return {};
    return platform::loadResourceFile(module_, RT_GROUP_ICON, names_[place]);
  }

  HMODULE module_;
  std::vector<ResourceName> names_;
  std::vector<BYTE> file_;
};

}  // namespace

HICON ExtractIcon(HINSTANCE, LPCSTR file, UINT index) {
  const IconSource source(file);
  if (!source.exists()) return HICON(1);
  // All bits set asks for the count, so -1 can't name resource 1 here. Other values with the top
  // bit set turn negative below: 0xFFFFFFFE loads resource 2.
  if (index == 0xFFFFFFFF) return HICON(source.count());
  return source.load(static_cast<int>(index), usualSize);
}

// Without arrays this only counts. Otherwise index 3 with count 2 tries icons 3 and 4, and a place
// whose icon can't be loaded gets a null handle. A negative index fills just the first place.
UINT ExtractIconEx(LPCSTR file, int index, HICON* large, HICON* small, UINT count) {
  const IconSource source(file);
  if (!large && !small) return source.count();
  UINT loaded = 0;
  for (UINT i = 0; i < count; ++i) {
    // Numbers go on downwards only one at a time: a number names one icon.
    const int wanted = index < 0 ? index : index + static_cast<int>(i);
    const HICON big = large ? source.load(wanted, usualSize) : HICON();
    const HICON little = small ? source.load(wanted, smallSize) : HICON();
    if (large) large[i] = big;
    if (small) small[i] = little;
    // Counts icons, not handles: a large and a small one from the same index add one.
    if (big || little) ++loaded;
    if (index < 0) break;
  }
  return loaded;
}
