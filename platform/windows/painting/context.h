// What stands behind an HDC: the selected objects, colours, modes and clipping of one context,
// and the place it paints on. A Canvas holds that place locked for one painting call.
#pragma once

#include <QRegion>
#include <memory>
#include <optional>
#include <vector>

#include "platform/windows/painting/fine_layer.h"
#include "platform/windows/painting/objects.h"
#include "platform/windows/painting/surface.h"

namespace platform::painting {

// A selected object and the handle it was selected by.
template <class Kind>
struct Selection {
  std::shared_ptr<Kind> object;
  HGDIOBJ handle;
};

// From logical to device coordinates.
struct Mapping {
  int mode = MM_TEXT;
  POINT windowOrigin{};
  SIZE windowExtent{1, 1};
  POINT viewportOrigin{};
  SIZE viewportExtent{1, 1};

  bool scales() const;
  int deviceX(int x) const;
  int deviceY(int y) const;
  int deviceWidth(int width) const;
  int deviceHeight(int height) const;
  int logicalX(int x) const;
  int logicalY(int y) const;
  int logicalWidth(int width) const;
  int logicalHeight(int height) const;
};

// Everything that SaveDC keeps.
struct ContextState {
  Selection<Pen> pen;
  Selection<Brush> brush;
  Selection<Font> font;
  Selection<Palette> palette;
  Selection<Bitmap> bitmap;  // of memory contexts
  COLORREF textColor = RGB(0, 0, 0);
  COLORREF backColor = RGB(255, 255, 255);
  int backMode = OPAQUE;
  int penOperation = R2_COPYPEN;
  int fillMode = ALTERNATE;
  int stretchMode = BLACKONWHITE;
  UINT textAlign = 0;
  int characterExtra = 0;
  POINT brushOrigin{};
  POINT position{};
  Mapping mapping;
  std::optional<QRegion> clip;  // device coordinates
};

class DeviceContext {
 public:
  DeviceContext();  // a memory context with a bitmap of one monochrome pixel
  explicit DeviceContext(const DrawingTarget& target);
  ~DeviceContext();

  bool isMemory() const { return memory_; }
  std::shared_ptr<Bitmap> bitmap() const { return state.bitmap.object; }
  DrawingTarget target() const;
  void retarget(const DrawingTarget& target);

  bool select(Selection<Bitmap> bitmap);
  int save();
  bool restore(int saved);

  Pixel pixelOf(COLORREF color) const;  // also a palette's number
  Pixel textPixel() const { return pixelOf(state.textColor); }
  Pixel backPixel() const { return pixelOf(state.backColor); }
  QPoint devicePoint(int x, int y) const;
  QRect deviceRect(int left, int top, int right, int bottom) const;  // sides in order

  ContextState state;

 private:
  const bool memory_;
  mutable std::mutex targetLock_;
  DrawingTarget target_;
  std::vector<ContextState> saved_;
};

HandleTable<DeviceContext>& contexts();
std::shared_ptr<DeviceContext> findContext(HDC handle);

// What a shape is filled with: one colour or a repeated pattern. Gaps keep the target.
class Ink {
 public:
  explicit Ink(Pixel color) : color_(color) {}
  Ink(const DeviceContext& context, const Brush& brush);

  bool isHollow() const { return hollow_; }
  bool hasGaps() const { return gaps_; }
  bool isPlain() const { return pattern_.empty(); }
  void row(int x, int y, int count, Pixel* target) const;  // device coordinates
  static constexpr Pixel gap = 0x80000000;

 private:
  Pixel color_ = black;
  bool hollow_ = false;
  bool gaps_ = false;
  PixelBlock pattern_;
  POINT origin_{};
};

class Canvas {
 public:
  explicit Canvas(const DeviceContext& context);
  ~Canvas();
  Canvas(const Canvas&) = delete;
  Canvas& operator=(const Canvas&) = delete;

  // All coordinates are the context's device coordinates.
  const QRegion& clip() const { return clip_; }  // what may be painted
  bool contains(int x, int y) const;             // inside the pixels, clipped or not
  Pixel pixel(int x, int y) const;
  void fill(const QRegion& shape, const Ink& ink, BYTE code);
  void fill(const QRect& shape, const Ink& ink, BYTE code);
  void stamp(const Mask& mask, int x, int y, Pixel color, const QRect& bounds);
  // The same in dots, from the context's origin on. Only where there are more dots than pixels.
  bool isFine();
  void stampFine(const Mask& mask, int x, int y, Pixel color, const QRect& bounds);
  // Maps the block's part `from` to `to`, taking the nearest pixel. Where `keep` (as large as the
  // block) is not 0, `keepCode` is used. A width or height below 0 mirrors.
  struct Transfer {
    QRect to;
    QRect from;
    bool mirrorX = false;
    bool mirrorY = false;
    BYTE code = 0xCC;
    const PixelBlock* keep = nullptr;
    BYTE keepCode = 0xAA;
    std::optional<Pixel> hole;  // a colour that leaves the target as it is; only where isCopy()
  };
  // Pixel by pixel, and without dots.
  bool isCopy(const PixelBlock& block, const Transfer& transfer) const;
  void put(const PixelBlock& block, const Transfer& transfer, const Ink& ink);
  PixelBlock get(const QRect& area) const;  // must lie inside
  PixelBlock getWithDots(const QRect& area) const;
  QRect bounds() const;
  // A coloured picture on its way to a monochrome bitmap: its background colour becomes white,
  // all others black.
  void adapt(PixelBlock& block, Pixel background) const;

 private:
  void fillRow(int x, int y, int count, const Ink& ink, BYTE code);
  void cover(const QRect& part, const Ink& ink);
  void copy(const PixelBlock& block, const Transfer& transfer);
  void touched(const QRect& area);
  void makeFine();

  std::shared_ptr<Bitmap> bitmap_;
  DrawingTarget target_;
  std::unique_lock<std::mutex> lock_;
  PixelView view_;
  FineLayer fine_;
  QPoint origin_;  // of device coordinates in the view
  QRegion clip_;
  QRect touched_;
  Pixel text_;
  Pixel back_;
  std::vector<Pixel> pattern_;
  std::vector<Pixel> row_;
};

// The part of a context's picture that exists; `area` is cut to it. With its dots for who puts it
// elsewhere unchanged.
PixelBlock grab(const DeviceContext& context, QRect& area, bool withDots = false);

}  // namespace platform::painting
