// Copies between contexts, with raster operations, stretching and masks.
#include <cstdlib>

#include "platform/windows/painting/context.h"

using namespace platform::painting;

namespace platform::painting {
namespace {

struct Area {  // as the caller gave it: a size below 0 mirrors
  int x, y, width, height;
};

// Device coordinates with the sides in order.
QRect deviceArea(const DeviceContext& context, const Area& area, bool& mirrorX, bool& mirrorY) {
  const Mapping& mapping = context.state.mapping;
  // Both edges are mapped and then subtracted, so the mapping's origin drops out and a negative
  // result shows that the side runs backwards on the device.
  const int width = mapping.deviceX(area.x + area.width) - mapping.deviceX(area.x);
  const int height = mapping.deviceY(area.y + area.height) - mapping.deviceY(area.y);
  // Flipping instead of setting lets transfer pass the same flags for target and source: two
  // mirrored sides cancel out.
  mirrorX ^= width < 0;
  mirrorY ^= height < 0;
  const QPoint corner = context.devicePoint(area.x, area.y);
  // The given corner stays part of a mirrored area. A corner at 10 with a width of -4 gives a left
  // edge of 10 - 4 + 1 = 7 and covers pixels 7 to 10.
  return {corner.x() + (width < 0 ? width + 1 : 0), corner.y() + (height < 0 ? height + 1 : 0),
          std::abs(width), std::abs(height)};
}

using Choose = std::function<PixelBlock(const PixelBlock&)>;

// `mask` gives for each source pixel whether `keepCode` holds there instead of `code`. A `hole`
// says the same for the usual case.
bool transfer(HDC targetHandle, const Area& to, HDC sourceHandle, const Area& from, BYTE code,
              const Choose& mask = {}, BYTE keepCode = 0xAA, std::optional<Pixel> hole = {}) {
  const auto target = findContext(targetHandle);
  const auto source = findContext(sourceHandle);
  if (!target || !source) return false;
  Canvas::Transfer job;
  job.code = code;
  job.keepCode = keepCode;
  job.to = deviceArea(*target, to, job.mirrorX, job.mirrorY);
  const QRect wanted = deviceArea(*source, from, job.mirrorX, job.mirrorY);
  // An empty area is a success with nothing to draw, and so is a source area that misses its
  // picture altogether.
  if (job.to.isEmpty() || wanted.isEmpty()) return true;
  QRect existing = wanted;
  // The pixels are taken into a block before anything is drawn, so overlapping areas of one
  // picture copy correctly. `existing` becomes the part that the source really has.
  PixelBlock block = grab(*source, existing, true);
  if (block.empty()) return true;
  // The source area is now counted from the block's first pixel. If it began at -5 and the picture
  // begins at 0, its left edge here is -5.
  job.from = wanted.translated(-existing.topLeft());
  const Ink ink(*target, *target->state.brush.object);
  Canvas canvas(*target);
  // Declared outside the branches because the job holds a pointer to it until put has run.
  PixelBlock keep;
  // A plain copy can test for the hole colour itself and needs no mask. The mask is otherwise made
  // before adapt, so it sees the source's own colours.
  if (hole && canvas.isCopy(block, job)) {
    job.hole = hole;
  } else if (mask) {
    keep = mask(block);
    job.keep = &keep;
  }
  canvas.adapt(block, source->backPixel());
  canvas.put(block, job, ink);
  return true;
}

}  // namespace
}  // namespace platform::painting

BOOL BitBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
            DWORD operation) {
  // The sizes are equal in logical units, but contexts with different mappings can still cause
  // stretching.
  return StretchBlt(target, x, y, width, height, source, sourceX, sourceY, width, height,
                    operation);
}

BOOL StretchBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX,
                int sourceY, int sourceWidth, int sourceHeight, DWORD operation) {
  // An operation that ignores the source goes to PatBlt, so the source handle is not looked up and
  // may be null.
  if (!usesSource(rasterCode(operation))) return PatBlt(target, x, y, width, height, operation);
  return transfer(target, {x, y, width, height}, source,
                  {sourceX, sourceY, sourceWidth, sourceHeight}, rasterCode(operation));
}

BOOL PatBlt(HDC handle, int x, int y, int width, int height, DWORD operation) {
  const auto context = findContext(handle);
  // Operations that read a source are refused, since there is none here.
  if (!context || usesSource(rasterCode(operation))) return FALSE;
  // A fill looks the same mirrored, so one unused flag serves both directions.
  bool ignored = false;
  const QRect area = deviceArea(*context, {x, y, width, height}, ignored, ignored);
  const Ink ink(*context, *context->state.brush.object);
  Canvas(*context).fill(area, ink, rasterCode(operation));
  return TRUE;
}

BOOL MaskBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
             HBITMAP maskHandle, int maskX, int maskY, DWORD operation) {
  const auto mask = findGdiObject<Bitmap>(maskHandle);
  if (!mask) {
    return BitBlt(target, x, y, width, height, source, sourceX, sourceY, operation);
  }
  if (!mask->isMonochrome()) return FALSE;
  const PixelBlock bits = mask->copy();
  // The highest byte holds the operation for places where the mask is clear. With 0xAACC0020 that
  // is 0xAA, which leaves the target as it is, while set bits copy the source.
  const auto background = static_cast<BYTE>(operation >> 24);
  // The source may begin outside its picture: the block's first pixel is the first that exists.
  const int skipX = std::max(0, -sourceX);
  const int skipY = std::max(0, -sourceY);
  const auto choose = [&](const PixelBlock& block) {
    // White selects the background operation. Pixels beyond the edge of the mask stay white and so
    // count as clear bits.
    PixelBlock keep(block.width, block.height, white);
    for (int row = 0; row < block.height; ++row) {
      for (int column = 0; column < block.width; ++column) {
        const int bitX = column + maskX + skipX;
        const int bitY = row + maskY + skipY;
        const bool inside = bitX >= 0 && bitY >= 0 && bitX < bits.width && bitY < bits.height;
        if (inside && bits.at(bitX, bitY)) keep.at(column, row) = black;
      }
    }
    return keep;
  };
  return transfer(target, {x, y, width, height}, source, {sourceX, sourceY, width, height},
                  rasterCode(operation), choose, background);
}

BOOL TransparentBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX,
                    int sourceY, int sourceWidth, int sourceHeight, UINT transparent) {
  const Pixel hole = pixelOf(transparent);
  // White marks a pixel that equals the hole colour exactly; a near match is drawn.
  const auto holesOf = [hole](const PixelBlock& block) {
    PixelBlock holes(block.width, block.height);
    std::transform(block.pixels.begin(), block.pixels.end(), holes.pixels.begin(),
                   [&](Pixel pixel) { return pixel == hole ? white : black; });
    return holes;
  };
  const auto choose = [&](const PixelBlock& block) {
    PixelBlock keep = holesOf(block);
    // The finer picture needs holes at its own size, or the hole colour would show up where that
    // picture is used.
    if (block.fine) keep.fine = std::make_shared<PixelBlock>(holesOf(*block.fine));
    return keep;
  };
  // Both forms are handed over: transfer takes the hole for plain copies and the mask for the
  // rest. Code 0xAA keeps the target's pixel under a hole.
  return transfer(target, {x, y, width, height}, source,
                  {sourceX, sourceY, sourceWidth, sourceHeight}, rasterCode(SRCCOPY), choose, 0xAA,
                  hole);
}

COLORREF GetPixel(HDC handle, int x, int y) {
  const auto context = findContext(handle);
  if (!context) return CLR_INVALID;
  const Canvas canvas(*context);
  const QPoint point = context->devicePoint(x, y);
  // A point outside the clip region has no readable colour, and CLR_INVALID tells the caller so.
  if (!canvas.clip().contains(point)) return CLR_INVALID;
  return colorOf(canvas.pixel(point.x(), point.y()));
}

COLORREF SetPixel(HDC handle, int x, int y, COLORREF color) {
  const auto context = findContext(handle);
  if (!context) return CLR_INVALID;
  Canvas canvas(*context);
  const QPoint point = context->devicePoint(x, y);
  if (!canvas.clip().contains(point)) return CLR_INVALID;
  // Code 0xF0 writes the ink and ignores what was there. The pixel is then read back, so the
  // result is the colour the target really holds, which can differ from the one asked for.
  canvas.fill(QRect(point, QSize(1, 1)), Ink(context->pixelOf(color)), 0xF0);
  return colorOf(canvas.pixel(point.x(), point.y()));
}

BOOL SetPixelV(HDC context, int x, int y, COLORREF color) {
  // SetPixel fails with CLR_INVALID for an unknown handle or a clipped point, and both become
  // FALSE here.
  return SetPixel(context, x, y, color) != CLR_INVALID;
}
