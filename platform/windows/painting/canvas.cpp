/*
 * Paints on the pixels behind a device context. A Canvas locks the bitmap or window surface when
 * constructed, works out where device coordinates lie in its pixels and what may be painted, and
 * holds the lock until it is destroyed. Fills, stamps and transfers cut their shape to the
 * rectangles of the clip and write through the view; fills and transfers also repeat their rows on
 * the layer of finer dots where there is one. Painted areas add up in one rectangle, which the
 * destructor reports. An Ink supplies the pattern rows, its brush already resolved to pixels.
 */
#include <algorithm>

#include "platform/windows/painting/context.h"

namespace platform::painting {
namespace {

// The remainder takes the sign of the value, so a negative one is lifted by the size: wrapped(-3,
// 8) gives 5. The size must not be 0.
int wrapped(int value, int size) {
  const int rest = value % size;
  return rest < 0 ? rest + size : rest;
}

// For each column or row of the target the nearest one of the source, -1 where there is none.
std::vector<int> nearestPlaces(int from, int count, int wanted, bool mirrored, int available) {
  std::vector<int> places(static_cast<std::size_t>(wanted));
  for (int i = 0; i < wanted; ++i) {
    const int at = mirrored ? wanted - 1 - i : i;
    // Samples at the middle of each target pixel, in whole numbers: 4 source columns on 2 target
    // ones give 4 / 4 = 1 and 12 / 4 = 3. The 64 bits keep the product from overflowing.
    const auto place =
        from + static_cast<int>((2 * std::int64_t{at} + 1) * count / (2 * std::int64_t{wanted}));
    places[static_cast<std::size_t>(i)] = place >= 0 && place < available ? place : -1;
  }
  return places;
}

PixelView viewOf(QImage& image) {
  PixelView view;
  // QImage::bits() detaches an image that shares its data, so the pointer leads to this image's
  // own pixels. It holds only as long as the image keeps them.
  view.top = image.bits();
  view.stride = image.bytesPerLine();
  view.width = image.width();
  view.height = image.height();
  view.opaque = 0xFF000000;
  return view;
}

PixelView viewOf(PixelBlock& block) {
  PixelView view;
  view.top = reinterpret_cast<BYTE*>(block.pixels.data());
  view.stride = std::ptrdiff_t{block.width} * 4;
  view.width = block.width;
  view.height = block.height;
  return view;
}

}  // namespace

// A system brush takes the colour in force now, as SetSysColors may have changed it since the
// brush was made. Other brushes go through the context, because their colour can be a palette's
// number.
Ink::Ink(const DeviceContext& context, const Brush& brush)
    : color_(brush.systemColor < 0 ? context.pixelOf(brush.log.lbColor) : pixelOf(brush)),
      hollow_(brush.log.lbStyle == BS_NULL),
      pattern_(brush.pattern),
      origin_(context.state.brushOrigin) {
  if (!pattern_.monochrome) return;
  const bool hatched = brush.log.lbStyle == BS_HATCHED;
  // Only hatches can have gaps; a monochrome pattern brush gets the background colour for its
  // light pixels in either mode.
  gaps_ = hatched && context.state.backMode == TRANSPARENT;
  const Pixel dark = hatched ? color_ : context.textPixel();
  const Pixel light = gaps_ ? gap : context.backPixel();
  for (Pixel& pixel : pattern_.pixels) pixel = pixel == black ? dark : light;
}

void Ink::row(int x, int y, int count, Pixel* target) const {
  if (pattern_.empty()) {
    std::fill_n(target, count, color_);
    return;
  }
  const Pixel* source = pattern_.row(wrapped(y - origin_.y, pattern_.height));
  // Counted from the brush origin and not from the shape, so that the pattern continues across
  // separate fills. With a width of 8 and an origin of 2, x = 1 starts at column 7 and goes on at
  // 0.
  int column = wrapped(x - origin_.x, pattern_.width);
  for (int i = 0; i < count; ++i) {
    target[i] = source[column];
    if (++column == pattern_.width) column = 0;
  }
}

// The lock is declared after bitmap_ and target_, so it is released before the references that
// keep the locked object alive.
Canvas::Canvas(const DeviceContext& context)
    : bitmap_(context.bitmap()), text_(context.textPixel()), back_(context.backPixel()) {
  if (context.isMemory()) {
    lock_ = std::unique_lock(bitmap_->lock);
    view_ = bitmap_->view();
    if (!bitmap_->fine.empty()) fine_ = FineLayer(viewOf(bitmap_->fine));
    clip_ = bounds();
  } else {
    // A copy, so a retarget() during painting doesn't move this Canvas to another surface halfway.
    target_ = context.target();
    // Returning early leaves the clip empty, so the loops over it paint nothing.
    if (!target_.surface) return;
    lock_ = std::unique_lock(target_.surface->lock);
    if (target_.surface->image.isNull()) return;
    view_ = viewOf(target_.surface->image);
    if (!target_.surface->fine.isNull()) fine_ = FineLayer(viewOf(target_.surface->fine));
    // Device coordinates plus this give the place in the image: with an origin of (10, 20), device
    // point (0, 0) is pixel (10, 20), and bounds() starts at (-10, -20).
    origin_ = {target_.origin.x, target_.origin.y};
    clip_ = target_.visible.translated(-origin_).intersected(bounds());
  }
  if (context.state.clip) clip_ &= *context.state.clip;
}

// Members are destroyed after this body, so the callback runs with the surface still locked. It
// must not lock that surface again, for instance through another Canvas.
Canvas::~Canvas() {
  if (target_.surface && target_.surface->painted && !touched_.isEmpty()) {
    target_.surface->painted(touched_.translated(origin_));
  }
}

QRect Canvas::bounds() const { return {-origin_.x(), -origin_.y(), view_.width, view_.height}; }

bool Canvas::contains(int x, int y) const { return bounds().contains(x, y); }

Pixel Canvas::pixel(int x, int y) const {
  Pixel pixel = 0;
  view_.read(x + origin_.x(), y + origin_.y(), 1, &pixel);
  return pixel;
}

// Once converted, the block counts as monochrome, which lets isCopy() accept it. Its dots go
// because they still hold the old colours.
void Canvas::adapt(PixelBlock& block, Pixel background) const {
  if (!view_.monochrome || block.monochrome) return;
  for (Pixel& pixel : block.pixels) pixel = pixel == background ? white : black;
  block.monochrome = true;
  block.fine.reset();
}

// Uniting rectangles gives the one around both, so the reported area can include pixels that were
// not painted.
void Canvas::touched(const QRect& area) { touched_ |= area; }

// Bitmaps get their dots when letters come, which alone need them.
void Canvas::makeFine() {
  if (fine_ || dotsPerPixel() == 1 || !bitmap_ || target_.surface || view_.depth != 32 ||
      bitmap_->isSection())
    return;
  // Stored in the bitmap, so the next Canvas on it finds the layer in its constructor. The view
  // must be taken after this assignment, which replaces the dots.
  bitmap_->fine = PixelBlock(view_.width * dotsPerPixel(), view_.height * dotsPerPixel());
  fine_ = FineLayer(viewOf(bitmap_->fine));
  std::vector<Pixel> row(static_cast<std::size_t>(view_.width));
  // The layer starts out with the picture painted so far; otherwise it would hold nothing but what
  // comes later.
  for (int y = 0; y < view_.height; ++y) {
    view_.read(0, y, view_.width, row.data());
    FineLayer::Row copy;
    copy.y = y;
    copy.count = view_.width;
    copy.source = row.data();
    fine_.paint(copy);
  }
}

// More than a question: it may create the layer. stampFine() doesn't check for one, so this must
// have returned true before.
bool Canvas::isFine() {
  makeFine();
  return static_cast<bool>(fine_);
}

// Here x and y are already dots while the bounds and clip are pixels, so only the latter are
// scaled. With 2 dots per pixel and an origin of 10, dot 5 lands at 5 + 10 * 2 = 25. Pixels and
// touched_ are left to stamp().
void Canvas::stampFine(const Mask& mask, int x, int y, Pixel color, const QRect& bounds) {
  const int dots = dotsPerPixel();
  const auto inDots = [&](const QRect& area) {
    return QRect((area.x() + origin_.x()) * dots, (area.y() + origin_.y()) * dots,
                 area.width() * dots, area.height() * dots);
  };
  for (const QRect& visible : clip_)
    fine_.stamp(mask, x + origin_.x() * dots, y + origin_.y() * dots, color,
                inDots(visible & bounds));
}

// Expects the ink's row in pattern_ and room for count pixels in row_, both of which fill()
// provides.
void Canvas::fillRow(int x, int y, int count, const Ink& ink, BYTE code) {
  const int column = x + origin_.x();
  const int line = y + origin_.y();
  if (usesTarget(code) || ink.hasGaps()) view_.read(column, line, count, row_.data());
  if (ink.hasGaps()) {
    // combine() overwrites row_, so the old pixels are set aside and put back where the pattern
    // has a gap.
    std::vector<Pixel> old(row_.begin(), row_.begin() + count);
    combine(code, pattern_.data(), nullptr, row_.data(), count);
    for (int i = 0; i < count; ++i) {
      if (pattern_[static_cast<std::size_t>(i)] & Ink::gap)
        row_[static_cast<std::size_t>(i)] = old[static_cast<std::size_t>(i)];
    }
  } else {
    combine(code, pattern_.data(), nullptr, row_.data(), count);
  }
  view_.write(column, line, count, row_.data());
  if (!fine_) return;
  FineLayer::Row row;
  row.x = column;
  row.y = line;
  row.count = count;
  row.code = code;
  row.pattern = pattern_.data();
  std::vector<BYTE> gaps;
  if (ink.hasGaps()) {
    for (int i = 0; i < count; ++i)
      gaps.push_back((pattern_[static_cast<std::size_t>(i)] & Ink::gap) != 0);
    row.keep = gaps.data();
  }
  fine_.paint(row);
}

// One colour over whatever was there: all rows are copies of the first.
void Canvas::cover(const QRect& part, const Ink& ink) {
  const int x = part.left() + origin_.x();
  const int y = part.top() + origin_.y();
  ink.row(part.left(), part.top(), part.width(), pattern_.data());
  view_.write(x, y, part.width(), pattern_.data());
  if (fine_) fine_.cover(part.translated(origin_), pattern_.front());
  // The copying below counts on 4 bytes per pixel; other depths have to go through write() for
  // each line.
  if (view_.depth != 32) {
    for (int line = 1; line < part.height(); ++line)
      view_.write(x, y + line, part.width(), pattern_.data());
    return;
  }
  BYTE* row = view_.top + view_.stride * y + std::ptrdiff_t{x} * 4;
  const BYTE* const first = row;
  const std::size_t bytes = static_cast<std::size_t>(part.width()) * 4;
  for (int line = 1; line < part.height(); ++line) std::memcpy(row += view_.stride, first, bytes);
}

void Canvas::fill(const QRect& shape, const Ink& ink, BYTE code) {
  // A hollow ink stops only operations that use the pattern; one that merely inverts the target
  // still runs.
  if (ink.isHollow() && usesPattern(code)) return;
  const bool covers = ink.isPlain() && code == rasterCode(PATCOPY);
  for (const QRect& visible : clip_) {
    const QRect part = visible & shape;
    if (part.isEmpty()) continue;
    const auto width = static_cast<std::size_t>(part.width());
    // The buffers only grow and are reused from one rectangle or call to the next.
    if (pattern_.size() < width) pattern_.resize(width);
    if (covers) {
      cover(part, ink);
      touched(part);
      continue;
    }
    if (row_.size() < width) row_.resize(width);
    for (int y = part.top(); y <= part.bottom(); ++y) {
      ink.row(part.left(), y, part.width(), pattern_.data());
      fillRow(part.left(), y, part.width(), ink, code);
    }
    touched(part);
  }
}

// The rectangles of a QRegion don't overlap, so an operation such as XOR meets each pixel once.
void Canvas::fill(const QRegion& shape, const Ink& ink, BYTE code) {
  for (const QRect& part : shape) fill(part, ink, code);
}

void Canvas::stamp(const Mask& mask, int x, int y, Pixel color, const QRect& bounds) {
  const QRect whole = QRect(x, y, mask.width, mask.height) & bounds;
  if (whole.isEmpty()) return;
  for (const QRect& visible : clip_) {
    const QRect part = visible & whole;
    if (part.isEmpty()) continue;
    for (int line = part.top(); line <= part.bottom(); ++line) {
      // The part's offset from (x, y) is the place in the mask: a mask at x = 10 whose visible
      // part starts at 13 is read from column 3.
      mask.stamp(view_, part.left() + origin_.x(), line + origin_.y(), part.left() - x, line - y,
                 part.width(), color);
    }
    touched(part);
  }
}

// A layer on either side rules the plain copy out, since copy() writes pixels only. The answer can
// therefore change once isFine() has made a layer.
bool Canvas::isCopy(const PixelBlock& block, const Transfer& transfer) const {
  return transfer.code == rasterCode(SRCCOPY) && !transfer.keep && !transfer.mirrorX &&
         !transfer.mirrorY && transfer.from.size() == transfer.to.size() &&
         block.monochrome == view_.monochrome && !block.fine && !fine_;
}

void Canvas::copy(const PixelBlock& block, const Transfer& transfer) {
  const QPoint toSource = transfer.from.topLeft() - transfer.to.topLeft();
  // The block's area moved to target coordinates, which keeps reads inside it. A block 4 wide
  // whose column 0 goes to 5 covers columns 5 to 8.
  const QRect existing = transfer.to & QRect(-toSource, QSize(block.width, block.height));
  for (const QRect& visible : clip_) {
    const QRect part = visible & existing;
    if (part.isEmpty()) continue;
    for (int y = part.top(); y <= part.bottom(); ++y) {
      const Pixel* const row = block.row(y + toSource.y()) + part.left() + toSource.x();
      const int column = part.left() + origin_.x(), line = y + origin_.y();
      if (transfer.hole)
        view_.writeAround(*transfer.hole, column, line, part.width(), row);
      else
        view_.write(column, line, part.width(), row);
    }
    touched(part);
  }
}

void Canvas::put(const PixelBlock& block, const Transfer& transfer, const Ink& ink) {
  if (isCopy(block, transfer)) return copy(block, transfer);
  const QRect& to = transfer.to;
  const std::vector<int> columns = nearestPlaces(transfer.from.x(), transfer.from.width(),
                                                 to.width(), transfer.mirrorX, block.width);
  const std::vector<int> lines = nearestPlaces(transfer.from.y(), transfer.from.height(),
                                               to.height(), transfer.mirrorY, block.height);
  // What exists in the source is one run of columns.
  const auto exists = [](int place) { return place >= 0; };
  const auto first = std::find_if(columns.begin(), columns.end(), exists);
  const auto last = std::find_if_not(first, columns.end(), exists);
  if (first == last) return;
  // With from.x() = -2 and 4 columns put on 4, the places are -1, -1, 0, 1, so the covered part
  // starts 2 columns in and is 2 wide. Within it no column is -1.
  const QRect covered(to.x() + static_cast<int>(first - columns.begin()), to.y(),
                      static_cast<int>(last - first), to.height());
  const bool needsTarget = usesTarget(transfer.code) || transfer.keep;
  const bool needsPattern =
      usesPattern(transfer.code) || (transfer.keep && usesPattern(transfer.keepCode));
  const bool recolor = block.monochrome && !view_.monochrome;

  const bool sameSize = !transfer.mirrorX && !transfer.mirrorY && transfer.from.size() == to.size();
  // Only the columns must match one to one; lines may still be stretched or mirrored, as each is
  // looked up by itself.
  const bool copies = transfer.code == rasterCode(SRCCOPY) && !transfer.keep && !recolor &&
                      !transfer.mirrorX && transfer.from.width() == to.width();
  // Dots fit only when the picture keeps its size, direction and colours. Otherwise the layer is
  // painted from the pixel row.
  const PixelBlock* const fineBlock = sameSize && !recolor ? block.fine.get() : nullptr;
  // Has to come before the loop, which takes the shortcut past the layer while there is none.
  if (fineBlock) makeFine();

  std::vector<Pixel> source(static_cast<std::size_t>(covered.width()));
  std::vector<Pixel> pattern(source.size());
  std::vector<Pixel> target(source.size());
  std::vector<Pixel> kept(transfer.keep ? source.size() : 0);
  std::vector<BYTE> keeps;
  for (const QRect& visible : clip_) {
    const QRect part = visible & covered;
    if (part.isEmpty()) continue;
    const int* place = columns.data() + (part.left() - to.x());
    const auto count = static_cast<std::size_t>(part.width());
    for (int y = part.top(); y <= part.bottom(); ++y) {
      const int line = lines[static_cast<std::size_t>(y - to.y())];
      if (line < 0) continue;
      const Pixel* from = block.row(line);
      if (copies && !fine_) {
        view_.write(part.left() + origin_.x(), y + origin_.y(), part.width(), from + place[0]);
        continue;
      }
      for (std::size_t i = 0; i < count; ++i) source[i] = from[place[i]];
      if (recolor) {
        for (std::size_t i = 0; i < count; ++i) source[i] = source[i] == black ? text_ : back_;
      }
      if (needsPattern) ink.row(part.left(), y, part.width(), pattern.data());
      const int column = part.left() + origin_.x();
      if (needsTarget) view_.read(column, y + origin_.y(), part.width(), target.data());
      // Both operations need the original target and combine() works in place, so the second gets
      // its own copy.
      if (transfer.keep) kept = target;
      combine(transfer.code, pattern.data(), source.data(), target.data(), part.width());
      if (transfer.keep) {
        combine(transfer.keepCode, pattern.data(), source.data(), kept.data(), part.width());
        const Pixel* keep = transfer.keep->row(line);
        for (std::size_t i = 0; i < count; ++i) {
          if (keep[place[i]]) target[i] = kept[i];
        }
      }
      view_.write(column, y + origin_.y(), part.width(), target.data());
      if (!fine_) continue;
      FineLayer::Row row;
      row.x = column;
      row.y = y + origin_.y();
      row.count = part.width();
      row.code = transfer.code;
      row.pattern = needsPattern ? pattern.data() : nullptr;
      row.source = source.data();
      if (fineBlock) {
        row.fineSource = fineBlock->row(line * dotsPerPixel()) + place[0] * dotsPerPixel();
        row.fineStride = fineBlock->width;
      }
      if (transfer.keep) {
        keeps.resize(count);
        for (std::size_t i = 0; i < count; ++i) keeps[i] = transfer.keep->row(line)[place[i]] != 0;
        row.keep = keeps.data();
        row.keepCode = transfer.keepCode;
        if (fineBlock && transfer.keep->fine)
          row.fineKeep =
              transfer.keep->fine->row(line * dotsPerPixel()) + place[0] * dotsPerPixel();
      }
      fine_.paint(row);
    }
    touched(part);
  }
}

// Reads regardless of the clip, which limits painting only.
PixelBlock Canvas::get(const QRect& area) const {
  PixelBlock block(area.width(), area.height());
  block.monochrome = view_.monochrome;
  for (int y = 0; y < area.height(); ++y) {
    view_.read(area.x() + origin_.x(), area.y() + y + origin_.y(), area.width(), block.row(y));
  }
  return block;
}

PixelBlock Canvas::getWithDots(const QRect& area) const {
  PixelBlock block = get(area);
  if (fine_) block.fine = std::make_shared<PixelBlock>(fine_.get(area.translated(origin_)));
  return block;
}

// The caller's area shrinks to what exists, so it must place the block by the changed area. The
// lock ends with this call, so the same bitmap can be painted on afterwards.
PixelBlock grab(const DeviceContext& context, QRect& area, bool withDots) {
  const Canvas canvas(context);
  area &= canvas.bounds();
  if (area.isEmpty()) return {};
  return withDots ? canvas.getWithDots(area) : canvas.get(area);
}

}  // namespace platform::painting
