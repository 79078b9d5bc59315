/*
 * Keeps the state behind context handles and implements the calls that create, change, save and
 * delete contexts. A handle leads through one table to a shared DeviceContext, whose state holds
 * the selected objects along with the handles they came by. Selecting swaps such a pair and
 * returns the old handle. Bitmaps take a stricter path through DeviceContext::select(), which
 * counts their use so that an ordinary one is in a single context at a time. Mapping converts
 * between logical and device coordinates.
 */
#include "platform/windows/painting/context.h"

#include <cmath>
#include <cstring>

#include "platform/windows/painting/printer.h"
#include "platform/windows/painting/stock.h"

namespace platform::painting {
namespace {

int scaled(int value, int by, int over) {
  // An extent of 0 would divide by zero, so the value is passed through unchanged.
  if (over == 0 || over == by) return value;
  const std::int64_t product = std::int64_t{value} * by;
  const std::int64_t half = std::abs(std::int64_t{over}) / 2;
  // Rounds to nearest, halves away from zero, alike on both sides: 5 * 1 / 2 gives 3 and -5 * 1 /
  // 2 gives -3. The sign is settled here, so the division can use the absolute value.
  const std::int64_t rounded =
      (product >= 0) == (over > 0) ? std::abs(product) + half : -(std::abs(product) + half);
  return static_cast<int>(rounded / std::abs(std::int64_t{over}));
}

}  // namespace

bool Mapping::scales() const {
  return windowExtent.cx != viewportExtent.cx || windowExtent.cy != viewportExtent.cy;
}
int Mapping::deviceWidth(int width) const {
  return scaled(width, viewportExtent.cx, windowExtent.cx);
}
int Mapping::deviceHeight(int height) const {
  return scaled(height, viewportExtent.cy, windowExtent.cy);
}
// The window origin is logical and comes off before scaling; the viewport origin is in device
// units and is added after. With origins 10 and 5 and a scale of 2, x = 13 becomes 3 * 2 + 5 = 11,
// and logicalX(11) gives 13 again.
int Mapping::deviceX(int x) const { return deviceWidth(x - windowOrigin.x) + viewportOrigin.x; }
int Mapping::deviceY(int y) const { return deviceHeight(y - windowOrigin.y) + viewportOrigin.y; }
int Mapping::logicalWidth(int width) const {
  return scaled(width, windowExtent.cx, viewportExtent.cx);
}
int Mapping::logicalHeight(int height) const {
  return scaled(height, windowExtent.cy, viewportExtent.cy);
}
int Mapping::logicalX(int x) const { return logicalWidth(x - viewportOrigin.x) + windowOrigin.x; }
int Mapping::logicalY(int y) const { return logicalHeight(y - viewportOrigin.y) + windowOrigin.y; }

DeviceContext::DeviceContext() : memory_(true) {
  state = initialState();
  state.bitmap = stockSelection<Bitmap>(stockBitmap);
}

DeviceContext::DeviceContext(const DrawingTarget& target) : memory_(false), target_(target) {
  state = initialState();
}

DeviceContext::~DeviceContext() {
  if (const auto old = bitmap()) --old->selected;
}

// The lock covers target_ alone, which retarget() may replace from another thread. Callers get a
// copy to work with.
DrawingTarget DeviceContext::target() const {
  const std::lock_guard guard(targetLock_);
  return target_;
}

void DeviceContext::retarget(const DrawingTarget& target) {
  const std::lock_guard guard(targetLock_);
  target_ = target;
}

bool DeviceContext::select(Selection<Bitmap> bitmap) {
  if (!memory_) return false;
  // Has to precede the count, which would refuse a bitmap already selected here.
  if (bitmap.object == state.bitmap.object) return true;
  // Counts first and takes it back on refusal. Stock bitmaps may be in many contexts at once.
  if (bitmap.object->selected++ > 0 && !bitmap.object->stock) {
    --bitmap.object->selected;
    return false;
  }
  // The old bitmap is released only after the new one is secured, so a refusal leaves the context
  // as it was.
  --state.bitmap.object->selected;
  state.bitmap = std::move(bitmap);
  return true;
}

// The copy keeps the saved objects alive but doesn't raise the bitmap's count, so another context
// may take that bitmap before restore().
int DeviceContext::save() {
  saved_.push_back(state);
  return static_cast<int>(saved_.size());
}

bool DeviceContext::restore(int saved) {
  const int count = static_cast<int>(saved_.size());
  // Negative numbers count back from the latest: with 3 saved states, -1 is the third and -3 the
  // first. Positive ones name a state directly.
  const int wanted = saved < 0 ? count + saved + 1 : saved;
  if (wanted < 1 || wanted > count) return false;
  ContextState& old = saved_[static_cast<std::size_t>(wanted - 1)];
  // Goes through select() to keep the counts right before the state is overwritten. If the saved
  // bitmap is now in another context, the current one stays.
  if (memory_ && !select(old.bitmap)) old.bitmap = state.bitmap;
  state = std::move(old);
  // The restored state and those saved after it are gone, so each can be restored once.
  saved_.resize(static_cast<std::size_t>(wanted - 1));
  return true;
}

Pixel DeviceContext::pixelOf(COLORREF color) const {
  // A high byte of 1 marks a palette's number in the low 16 bits: 0x01000003 is entry 3. Numbers
  // past the end give black.
  if (color >> 24 == 1 && state.palette.object) {
    const std::lock_guard guard(state.palette.object->lock);
    const auto& entries = state.palette.object->entries;
    const std::size_t index = color & 0xFFFF;
    if (index >= entries.size()) return black;
    return painting::pixelOf(
        RGB(entries[index].peRed, entries[index].peGreen, entries[index].peBlue));
  }
  return painting::pixelOf(color);
}

QPoint DeviceContext::devicePoint(int x, int y) const {
  return {state.mapping.deviceX(x), state.mapping.deviceY(y)};
}

QRect DeviceContext::deviceRect(int left, int top, int right, int bottom) const {
  const QPoint a = devicePoint(left, top);
  const QPoint b = devicePoint(right, bottom);
  // Extents of opposite sign flip an axis, so the corners are sorted: 10 and 4 give x = 4 and a
  // width of 6.
  const int x = std::min(a.x(), b.x());
  const int y = std::min(a.y(), b.y());
  return {x, y, std::max(a.x(), b.x()) - x, std::max(a.y(), b.y()) - y};
}

HandleTable<DeviceContext>& contexts() {
  // Never deleted, so handles still resolve while other statics are being destroyed at exit.
  static auto* table = new HandleTable<DeviceContext>;
  return *table;
}

// The returned pointer keeps the context alive for the running call even if its handle is deleted
// meanwhile.
std::shared_ptr<DeviceContext> findContext(HDC handle) {
  auto context = contexts().find(handle.number());
  if (!context) SetLastError(ERROR_INVALID_HANDLE);
  return context;
}

}  // namespace platform::painting

namespace platform {

using namespace painting;

HDC createWindowContext(const DrawingTarget& target) {
  return HDC(contexts().add(std::make_shared<DeviceContext>(target)));
}

bool retargetWindowContext(HDC handle, const DrawingTarget& target) {
  const auto context = findContext(handle);
  if (!context || context->isMemory()) return false;
  context->retarget(target);
  return true;
}

void deleteWindowContext(HDC context) { contexts().remove(context.number()); }

}  // namespace platform

using namespace platform::painting;

HDC CreateCompatibleDC(HDC handle) {
  // No handle is fine, but one that isn't found fails. Beyond this check the given context has no
  // influence on the new one.
  if (handle && !findContext(handle)) return {};
  return HDC(contexts().add(std::make_shared<DeviceContext>()));
}

// A context of the whole screen measures and has the screen's properties, but shows nothing.
HDC CreateDC(LPCSTR driver, LPCSTR device, LPCSTR, const void* settings) {
  if (device && *device && (!driver || std::strcmp(driver, "DISPLAY") != 0))
    return platform::createPrinterContext(device, static_cast<const DEVMODE*>(settings));
  return platform::createWindowContext({});
}

BOOL DeleteDC(HDC context) {
  platform::forgetPrinterContext(context);
  return contexts().remove(context.number()) ? TRUE : invalidHandle(FALSE);
}

int SaveDC(HDC handle) {
  const auto context = findContext(handle);
  return context ? context->save() : 0;
}

BOOL RestoreDC(HDC handle, int saved) {
  const auto context = findContext(handle);
  return context && context->restore(saved);
}

HWND WindowFromDC(HDC handle) {
  const auto context = findContext(handle);
  return context ? context->target().window : HWND();
}

DWORD GetObjectType(HDC handle) {
  const auto context = findContext(handle);
  if (!context) return 0;
  return context->isMemory() ? OBJ_MEMDC : OBJ_DC;
}

namespace {

template <class Kind>
HGDIOBJ exchange(Selection<Kind>& selection, std::shared_ptr<Kind> object, HGDIOBJ handle) {
  const HGDIOBJ old = selection.handle;
  selection = {std::move(object), handle};
  return old;
}

}  // namespace

HGDIOBJ SelectObject(HDC contextHandle, HGDIOBJ handle) {
  const auto context = findContext(contextHandle);
  if (!context) return {};
  const auto object = objects().find(handle.number());
  if (!object) return invalidHandle(HGDIOBJ());
  ContextState& state = context->state;
  switch (object->type) {
    case OBJ_PEN:
    case OBJ_EXTPEN:
      return exchange(state.pen, std::static_pointer_cast<Pen>(object), handle);
    case OBJ_BRUSH:
      return exchange(state.brush, std::static_pointer_cast<Brush>(object), handle);
    case OBJ_FONT:
      return exchange(state.font, std::static_pointer_cast<Font>(object), handle);
    case OBJ_BITMAP: {
      // Read before select(), which replaces it. A refused bitmap yields a null handle.
      const HGDIOBJ old = state.bitmap.handle;
      return context->select({std::static_pointer_cast<Bitmap>(object), handle}) ? old : HGDIOBJ();
    }
    case OBJ_REGION:
      // Regions return SelectClipRgn's result code in the shape of a handle, not an earlier
      // object.
      return HGDIOBJ(SelectClipRgn(contextHandle, HRGN(handle)));
    default:
      return {};  // palettes have a call of their own
  }
}

HGDIOBJ GetCurrentObject(HDC handle, UINT type) {
  const auto context = findContext(handle);
  if (!context) return {};
  const ContextState& state = context->state;
  switch (type) {
    case OBJ_PEN:
    case OBJ_EXTPEN:
      return state.pen.handle;
    case OBJ_BRUSH:
      return state.brush.handle;
    case OBJ_FONT:
      return state.font.handle;
    case OBJ_PAL:
      return state.palette.handle;
    case OBJ_BITMAP:
      return state.bitmap.handle;
    default:
      return {};
  }
}

HPALETTE SelectPalette(HDC contextHandle, HPALETTE handle, BOOL) {
  const auto context = findContext(contextHandle);
  const auto palette = findGdiObject<Palette>(handle);
  if (!context || !palette) return invalidHandle(HPALETTE());
  return HPALETTE(exchange(context->state.palette, palette, handle));
}
