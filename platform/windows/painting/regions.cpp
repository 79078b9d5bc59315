/*
 * Keeps shapes as QRegion values behind region handles and uses the same shapes to limit where a
 * device context may paint. Calls that take a region handle look it up through findRegion, work on
 * the QRegion, and most answer with the kind that kindOf finds. The clip of a context is optional
 * state in device coordinates: with none set, the whole paintable area counts. visibleArea joins
 * the two whenever a question is asked, so a stored clip may reach beyond what can be painted.
 * Changes to the clip end in setClip, except for its removal, which resets the state directly.
 */
#include <QPolygon>
#include <cstring>

#include "platform/windows/painting/context.h"
#include "platform/windows/painting/geometry.h"

using namespace platform::painting;

namespace {

// Qt holds a region as rectangles that don't overlap, so their number decides the kind. A square
// with one corner cut out needs two and is a COMPLEXREGION.
int kindOf(const QRegion& region) {
  if (region.isEmpty()) return NULLREGION;
  return region.rectCount() == 1 ? SIMPLEREGION : COMPLEXREGION;
}

// Accepts corners in either order: (10, 5, 2, 8) becomes x 2, y 5, width 8, height 3.
QRect ordered(int left, int top, int right, int bottom) {
  return {std::min(left, right), std::min(top, bottom), std::abs(right - left),
          std::abs(bottom - top)};
}

// Adds the width and height instead of taking QRect::right() and bottom(), which name the last
// pixel inside, while the edges of a RECT lie one past it. An empty rectangle becomes all zeros.
RECT rectOf(const QRect& rect) {
  if (rect.isEmpty()) return {};
  return {rect.x(), rect.y(), rect.x() + rect.width(), rect.y() + rect.height()};
}

// RGN_COPY falls to the default and yields `a`. So would an unknown mode, which is why callers
// check the range first.
QRegion combined(const QRegion& a, const QRegion& b, int mode) {
  switch (mode) {
    case RGN_AND:
      return a & b;
    case RGN_OR:
      return a | b;
    case RGN_XOR:
      return a ^ b;
    case RGN_DIFF:
      return a - b;
    default:
      return a;
  }
}

// Sets the last error on failure, so callers need only return their own failure value.
std::shared_ptr<Region> findRegion(HRGN handle) {
  auto region = findGdiObject<Region>(handle);
  if (!region) SetLastError(ERROR_INVALID_HANDLE);
  return region;
}

}  // namespace

namespace platform {

// A bad handle gives an empty region here, which differs from a truly empty one only by the last
// error.
QRegion regionOf(HRGN handle) {
  const auto region = findRegion(handle);
  return region ? region->get() : QRegion();
}

HRGN createRegion(const QRegion& region) {
  return HRGN(addGdiObject(std::make_shared<Region>(region)));
}

}  // namespace platform

using platform::createRegion;

HRGN CreateRectRgn(int left, int top, int right, int bottom) {
  return createRegion(ordered(left, top, right, bottom));
}
HRGN CreateRectRgnIndirect(LPCRECT rect) {
  return rect ? CreateRectRgn(rect->left, rect->top, rect->right, rect->bottom) : HRGN();
}
HRGN CreateEllipticRgn(int left, int top, int right, int bottom) {
  return createRegion(ellipseRegion(ordered(left, top, right, bottom)));
}

int CombineRgn(HRGN targetHandle, HRGN aHandle, HRGN bHandle, int mode) {
  const auto target = findRegion(targetHandle);
  const auto a = findRegion(aHandle);
  // RGN_COPY has no second source, so bHandle is not looked up and may be null without setting an
  // error.
  const auto b = mode == RGN_COPY ? a : findRegion(bHandle);
  if (!target || !a || !b || mode < RGN_AND || mode > RGN_COPY) return ERROR;
  // The result is complete before the target is set, so the target may also be one of the sources.
  const QRegion result = combined(a->get(), b->get(), mode);
  target->set(result);
  return kindOf(result);
}

int OffsetRgn(HRGN handle, int x, int y) {
  const auto region = findRegion(handle);
  if (!region) return ERROR;
  const QRegion moved = region->get().translated(x, y);
  region->set(moved);
  return kindOf(moved);
}

int GetRgnBox(HRGN handle, LPRECT rect) {
  const auto region = findRegion(handle);
  if (!region || !rect) return ERROR;
  const QRegion shape = region->get();
  *rect = rectOf(shape.boundingRect());
  return kindOf(shape);
}

BOOL PtInRegion(HRGN handle, int x, int y) {
  const auto region = findRegion(handle);
  return region && region->get().contains(QPoint(x, y));
}

BOOL RectInRegion(HRGN handle, LPCRECT rect) {
  const auto region = findRegion(handle);
  return region && rect &&
         region->get().intersects(ordered(rect->left, rect->top, rect->right, rect->bottom));
}

// ---- Clipping of a context ----------------------------------------------------------------

namespace {

// What can be painted without the program's own clipping, in device coordinates.
QRegion wholeArea(const DeviceContext& context) {
  // With a bitmap, the device coordinates are those of the bitmap itself, starting at (0, 0).
  if (const auto bitmap = context.bitmap()) return QRect(0, 0, bitmap->width(), bitmap->height());
  const platform::DrawingTarget target = context.target();
  // The visible part is given in image coordinates. With the origin at (100, 50), a part that
  // starts at (120, 60) starts at (20, 10) for the context.
  return target.visible.translated(-target.origin.x, -target.origin.y);
}

QRegion visibleArea(const DeviceContext& context) {
  const QRegion whole = wholeArea(context);
  return context.state.clip ? whole & *context.state.clip : whole;
}

int setClip(DeviceContext& context, const QRegion& clip) {
  context.state.clip = clip;
  return kindOf(visibleArea(context));
}

}  // namespace

int SelectClipRgn(HDC context, HRGN region) { return ExtSelectClipRgn(context, region, RGN_COPY); }

int ExtSelectClipRgn(HDC handle, HRGN regionHandle, int mode) {
  const auto context = findContext(handle);
  if (!context) return ERROR;
  // Without a region the clip is removed, which makes sense for RGN_COPY alone. No clip is not the
  // same as an empty one, which lets nothing be painted.
  if (!regionHandle) {
    if (mode != RGN_COPY) return ERROR;
    context->state.clip.reset();
    return kindOf(wholeArea(*context));
  }
  const auto region = findRegion(regionHandle);
  if (!region || mode < RGN_AND || mode > RGN_COPY) return ERROR;
  if (mode == RGN_COPY) return setClip(*context, region->get());
  // Without a clip the whole area stands in for it, so that RGN_DIFF, for example, cuts the region
  // out of everything paintable.
  const QRegion old = context->state.clip.value_or(wholeArea(*context));
  return setClip(*context, combined(old, region->get(), mode));
}

int GetClipBox(HDC handle, LPRECT rect) {
  const auto context = findContext(handle);
  if (!context || !rect) return ERROR;
  const QRegion area = visibleArea(*context);
  *rect = rectOf(area.boundingRect());
  // A RECT is laid out like two POINTs, so both corners are converted to logical units in place.
  // The zeros of an empty area go through this too and may come out as other numbers.
  DPtoLP(handle, reinterpret_cast<LPPOINT>(rect), 2);
  return kindOf(area);
}

// The corners are logical and become device coordinates before they meet the clip.
int IntersectClipRect(HDC handle, int left, int top, int right, int bottom) {
  const auto context = findContext(handle);
  if (!context) return ERROR;
  const QRegion old = context->state.clip.value_or(wholeArea(*context));
  return setClip(*context, old & context->deviceRect(left, top, right, bottom));
}

int ExcludeClipRect(HDC handle, int left, int top, int right, int bottom) {
  const auto context = findContext(handle);
  if (!context) return ERROR;
  const QRegion old = context->state.clip.value_or(wholeArea(*context));
  return setClip(*context, old - context->deviceRect(left, top, right, bottom));
}

BOOL PtVisible(HDC handle, int x, int y) {
  const auto context = findContext(handle);
  return context && visibleArea(*context).contains(context->devicePoint(x, y));
}

BOOL RectVisible(HDC handle, LPCRECT rect) {
  const auto context = findContext(handle);
  return context && rect &&
         visibleArea(*context).intersects(
             context->deviceRect(rect->left, rect->top, rect->right, rect->bottom));
}

// ---- Painting regions ---------------------------------------------------------------------

namespace {}  // namespace
