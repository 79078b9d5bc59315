// What pens, brushes, fonts, bitmaps, regions and palettes are behind their handles.
#pragma once

#include <QRegion>
#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/windows/painting/gdi.h"
#include "platform/windows/painting/handles.h"
#include "platform/windows/painting/pixels.h"

namespace platform::painting {

class FontFace;
class DeviceContext;

struct GdiObject {
  explicit GdiObject(DWORD objectType) : type(objectType) {}
  virtual ~GdiObject() = default;
  virtual int describe(int size, void* buffer) const = 0;  // GetObject
  const DWORD type;
  bool stock = false;
};

struct Pen : GdiObject {
  explicit Pen(const LOGPEN& description, DWORD penType = OBJ_PEN)
      : GdiObject(penType), log(description) {}
  int describe(int size, void* buffer) const override;
  const LOGPEN log;
};

struct Brush : GdiObject {
  explicit Brush(const LOGBRUSH& description) : GdiObject(OBJ_BRUSH), log(description) {}
  int describe(int size, void* buffer) const override;
  const LOGBRUSH log;
  int systemColor = -1;  // follows SetSysColors
  PixelBlock pattern;    // for pattern and hatched brushes
};

struct Font : GdiObject {
  explicit Font(const LOGFONT& description) : GdiObject(OBJ_FONT), log(description) {}
  int describe(int size, void* buffer) const override;
  std::shared_ptr<const FontFace> face();  // made at first use
  const LOGFONT log;

 private:
  std::mutex lock_;
  std::shared_ptr<const FontFace> face_;
};

struct Palette : GdiObject {
  Palette() : GdiObject(OBJ_PAL) {}
  int describe(int size, void* buffer) const override;
  mutable std::mutex lock;
  std::vector<PALETTEENTRY> entries;
};

struct Region : GdiObject {
  explicit Region(QRegion shape) : GdiObject(OBJ_REGION), region_(std::move(shape)) {}
  int describe(int size, void* buffer) const override;
  QRegion get() const;
  void set(QRegion shape);

 private:
  mutable std::mutex lock_;
  QRegion region_;
};

// Compatible bitmaps lie top down and hide their memory; sections (DIBs) show it to the program
// in the layout that it asked for. A one-bit compatible bitmap is monochrome: it has no colours
// of its own.
class Bitmap : public GdiObject {
 public:
  // Null when the size or the depth makes no sense.
  static std::shared_ptr<Bitmap> create(int width, int height, int depth);
  static std::shared_ptr<Bitmap> createSection(const BITMAPINFOHEADER& header,
                                               const ColorMasks& masks,
                                               const std::vector<Pixel>& colors);
  static std::shared_ptr<Bitmap> create(const PixelBlock& block);

  int describe(int size, void* buffer) const override;
  int width() const { return width_; }
  int height() const { return height_; }
  int depth() const { return depth_; }
  bool isSection() const { return section_; }
  bool isMonochrome() const { return depth_ == 1 && !section_; }
  int lineBytes() const;  // as GetObject tells it
  BYTE* memory() { return reinterpret_cast<BYTE*>(memory_.data()); }
  const BITMAPINFOHEADER& header() const { return header_; }
  const ColorMasks& masks() const { return masks_; }

  // Valid while `lock` is held.
  PixelView view();
  std::vector<Pixel>& colors() { return colors_; }
  // With more dots, on a host that scales its screen. Comes with the picture or is made when
  // letters are first written on it, and goes when its pixels are set from outside.
  PixelBlock fine;
  PixelBlock copy();  // takes the lock

  mutable std::mutex lock;
  std::atomic<int> selected = 0;  // contexts that paint on it: one at most
  SIZE dimension{};

 private:
  Bitmap() : GdiObject(OBJ_BITMAP) {}
  static std::shared_ptr<Bitmap> allocate(int width, int height, int depth);

  int width_ = 0;
  int height_ = 0;
  int depth_ = 0;
  std::size_t stride_ = 0;
  bool section_ = false;
  bool topDown_ = true;
  BITMAPINFOHEADER header_{};
  ColorMasks masks_;
  std::vector<Pixel> colors_;
  std::vector<std::uint32_t> memory_;
};

HandleTable<GdiObject>& objects();

HGDIOBJ addGdiObject(std::shared_ptr<GdiObject> object);

template <class Kind, class Handle>
std::shared_ptr<Kind> findGdiObject(Handle handle) {
  return std::dynamic_pointer_cast<Kind>(objects().find(handle.number()));
}

// Also takes a system colour's number plus 1.
std::shared_ptr<Brush> findBrush(HBRUSH handle);
Pixel pixelOf(const Brush& brush);

// The usual colours of an indexed bitmap that brings no table: 1 << depth of them.
std::vector<Pixel> standardColors(int depth);

}  // namespace platform::painting
