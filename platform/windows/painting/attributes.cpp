// The colours, modes and coordinates of a context, and what the device answers about itself.
#include <atomic>
#include <utility>

#include "platform/windows/painting/context.h"
#include "platform/windows/painting/printer.h"

using namespace platform::painting;

namespace {

// These sizes hold until setScreenSize is called. They are atomic because the setter and
// GetDeviceCaps may run on different threads.
std::atomic<int> screenWidth = 1024;
std::atomic<int> screenHeight = 768;

// Lets the getters share one handle lookup by naming the state field through a member pointer. A
// handle without a context yields the caller's `otherwise`.
template <class Value>
Value read(HDC handle, Value ContextState::*member, Value otherwise) {
  const auto context = findContext(handle);
  return context ? context->state.*member : otherwise;
}

// Stores the new value and hands back the one it replaced. With an unknown handle nothing is
// stored and `otherwise` comes back.
template <class Value>
Value exchange(HDC handle, Value ContextState::*member, Value value, Value otherwise) {
  const auto context = findContext(handle);
  return context ? std::exchange(context->state.*member, value) : otherwise;
}

// Both bounds are allowed values. The ranges passed in here start at 1, so a result of 0 can stand
// for a refused value or an unknown handle and not be taken for an old mode.
int exchangeMode(HDC handle, int ContextState::*member, int value, int lowest, int highest) {
  if (value < lowest || value > highest) return 0;
  return exchange(handle, member, value, 0);
}

template <class Pair>
bool readPair(HDC handle, Pair Mapping::*member, Pair* result) {
  const auto context = findContext(handle);
  // Here `result` is required, unlike `old` in exchangePair, so callers with an optional pointer
  // must supply a substitute.
  if (!context || !result) return false;
  *result = context->state.mapping.*member;
  return true;
}

template <class Pair>
bool exchangePair(HDC handle, Pair Mapping::*member, Pair value, Pair* old) {
  const auto context = findContext(handle);
  if (!context) return false;
  // The old pair is held in a local until the new one is stored. `value` is already a copy, so
  // `old` may point at the variable it came from.
  const Pair before = std::exchange(context->state.mapping.*member, value);
  if (old) *old = before;
  return true;
}

// Reads the pair, adds the shift and stores it through exchangePair, so `old` receives the pair
// from before the shift. An origin of (10, 5) moved by (3, -2) becomes (13, 3), and `old` gets
// (10, 5).
bool offsetPair(HDC handle, POINT Mapping::*member, int x, int y, LPPOINT old) {
  POINT now{};
  if (!readPair(handle, member, &now)) return false;
  return exchangePair(handle, member, POINT{now.x + x, now.y + y}, old);
}

// Only the two modes without fixed units let a program choose extents.
bool setExtent(HDC handle, SIZE Mapping::*member, SIZE value, LPSIZE old) {
  const auto context = findContext(handle);
  if (!context) return false;
  const int mode = context->state.mapping.mode;
  const bool free = mode == MM_ISOTROPIC || mode == MM_ANISOTROPIC;
  // In the fixed modes the call succeeds without changing anything and still reports the current
  // extent. The parameter `value` serves as a throwaway target when the caller passed no `old`,
  // because readPair refuses null.
  if (!free) return readPair(handle, member, old ? old : &value);
  // Extents are divisors in the scales below, so a zero is refused before it can be stored.
  if (value.cx == 0 || value.cy == 0) return false;
  exchangePair(handle, member, value, old);
  // Both axes must end with the same scale. With a window of 100 x 100 and a viewport of 300 x 200
  // the scales are 3 and 2, so the viewport width becomes 300 * 2 / 3 = 200. The scales are
  // absolute values, so the signs, and with them the axis directions, stay. It is the viewport
  // that shrinks even when the window extent was set, so a viewport set first is fitted to the old
  // window extent.
  if (mode == MM_ISOTROPIC) {  // the larger scale gives way
    Mapping& mapping = context->state.mapping;
    const double x = std::abs(double(mapping.viewportExtent.cx) / mapping.windowExtent.cx);
    const double y = std::abs(double(mapping.viewportExtent.cy) / mapping.windowExtent.cy);
    if (x > y) {
      mapping.viewportExtent.cx = static_cast<LONG>(mapping.viewportExtent.cx * y / x);
    } else if (y > x) {
      mapping.viewportExtent.cy = static_cast<LONG>(mapping.viewportExtent.cy * x / y);
    }
  }
  return true;
}

// Units of each mode in an inch.
int unitsPerInch(int mode) {
  switch (mode) {
    // An inch is 25.4 mm, which makes 254 tenths of a millimetre here and 2540 hundredths in the
    // next mode.
    case MM_LOMETRIC:
      return 254;
    case MM_HIMETRIC:
      return 2540;
    case MM_LOENGLISH:
      return 100;
    case MM_HIENGLISH:
      return 1000;
    case MM_TWIPS:
      return 1440;
    // Covers MM_TEXT and the two modes with free extents. SetMapMode handles those itself and does
    // not ask here.
    default:
      return 0;
  }
}

// Width and height are in pixels, and resolution is in pixels per inch.
struct DeviceSize {
  int width, height, resolution;
};

// A printer with a surface reports the size of its page image, read under the surface's lock. Any
// other context gets the screen's size, whatever it draws on.
DeviceSize sizeOf(const DeviceContext& context) {
  const platform::DrawingTarget target = context.target();
  if (target.printer && target.surface) {
    const std::lock_guard guard(target.surface->lock);
    return {target.surface->image.width(), target.surface->image.height(), target.resolution};
  }
  return {screenWidth, screenHeight, target.resolution};
}

}  // namespace

// Changes what later GetDeviceCaps calls answer for contexts that are not measured by a printer
// surface. No existing context is touched.
void platform::setScreenSize(int width, int height) {
  screenWidth = width;
  screenHeight = height;
}

int GetDeviceCaps(HDC handle, int index) {
  const auto context = findContext(handle);
  if (!context) return 0;
  const DeviceSize size = sizeOf(*context);
  const bool printer = context->target().printer;
  // Screens have no unprintable border, so with a margin of 0 their physical size equals the
  // drawable size and both offsets are 0.
  const int margin = printer ? platform::printerMargin : 0;
  switch (index) {
    case DRIVERVERSION:
      return 0x4000;
    case TECHNOLOGY:
      return printer ? DT_RASPRINTER : DT_RASDISPLAY;
    case HORZSIZE:
      // Millimetres from pixels, with 25.4 written as 254 / 10 to stay in integers. At 96 pixels
      // per inch, 1024 pixels give 260096 / 960 = 270, with the fraction dropped.
      return size.width * 254 / (size.resolution * 10);
    case VERTSIZE:
      return size.height * 254 / (size.resolution * 10);
    case HORZRES:
      return size.width;
    case VERTRES:
      return size.height;
    case PHYSICALWIDTH:
      // The image covers the area inside the margins, so the whole sheet is one margin larger on
      // each side.
      return size.width + 2 * margin;
    case PHYSICALHEIGHT:
      return size.height + 2 * margin;
    case PHYSICALOFFSETX:
    case PHYSICALOFFSETY:
      return margin;
    case BITSPIXEL:
      return 32;
    case PLANES:
      return 1;
    case NUMBRUSHES:
    case NUMPENS:
    case NUMCOLORS:
      return -1;
    case CURVECAPS:
      return 0x1FF;
    case LINECAPS:
      return 0xFE;
    case POLYGONALCAPS:
      return 0xFF;
    case TEXTCAPS:
      return 0x7807;
    case CLIPCAPS:
      return 1;
    case RASTERCAPS:
      return 0x7E99;  // every kind of copy; no palette
    case ASPECTX:
    case ASPECTY:
      return 36;
    case ASPECTXY:
      // The diagonal of the two values above: the square root of 36 * 36 + 36 * 36 is about 50.9.
      return 51;
    case LOGPIXELSX:
    case LOGPIXELSY:
      return size.resolution;
    case COLORRES:
      // Of the 32 bits of a pixel, 24 carry colour.
      return 24;
    default:
      return 0;
  }
}

// The colour is kept as the program gave it, so GetTextColor returns the same value. CLR_INVALID
// signals an unknown handle.
COLORREF SetTextColor(HDC context, COLORREF color) {
  return exchange(context, &ContextState::textColor, color, CLR_INVALID);
}
COLORREF GetTextColor(HDC context) { return read(context, &ContextState::textColor, CLR_INVALID); }
COLORREF SetBkColor(HDC context, COLORREF color) {
  return exchange(context, &ContextState::backColor, color, CLR_INVALID);
}
COLORREF GetBkColor(HDC context) { return read(context, &ContextState::backColor, CLR_INVALID); }
int SetBkMode(HDC context, int mode) {
  return exchangeMode(context, &ContextState::backMode, mode, TRANSPARENT, OPAQUE);
}
int GetBkMode(HDC context) { return read(context, &ContextState::backMode, 0); }
int SetROP2(HDC context, int operation) {
  return exchangeMode(context, &ContextState::penOperation, operation, R2_BLACK, R2_WHITE);
}
int GetROP2(HDC context) { return read(context, &ContextState::penOperation, 0); }
int SetStretchBltMode(HDC context, int mode) {
  return exchangeMode(context, &ContextState::stretchMode, mode, BLACKONWHITE, HALFTONE);
}
// Alignment is a set of flags, so there is no range to check. Zero is a valid combination, which
// is why failure is reported with all bits set.
UINT SetTextAlign(HDC context, UINT align) {
  return exchange(context, &ContextState::textAlign, align, 0xFFFFFFFFu);
}

BOOL SetBrushOrgEx(HDC handle, int x, int y, LPPOINT old) {
  const auto context = findContext(handle);
  if (!context) return FALSE;
  if (old) *old = context->state.brushOrigin;
  context->state.brushOrigin = {x, y};
  return TRUE;
}

// Changes the mode and the extents that belong to it but leaves both origins alone. Returns the
// previous mode, or 0 for an unknown handle or mode.
int SetMapMode(HDC handle, int mode) {
  const auto context = findContext(handle);
  if (!context || mode < MM_TEXT || mode > MM_ANISOTROPIC) return 0;
  Mapping& mapping = context->state.mapping;
  const int old = std::exchange(mapping.mode, mode);
  // Equal extents of 1 make one logical unit one pixel, with y growing downwards.
  if (mode == MM_TEXT) {
    mapping.windowExtent = mapping.viewportExtent = {1, 1};
  } else if (mode != MM_ANISOTROPIC) {
    const int resolution = context->target().resolution;
    // MM_ISOTROPIC starts with the scale of MM_LOMETRIC until the program sets its own extents.
    const int units = mode == MM_ISOTROPIC ? 254 : unitsPerInch(mode);
    mapping.windowExtent = {units, units};
    // The negative height makes y grow upwards. In MM_LOENGLISH at 96 pixels per inch the extents
    // are 100 and 96, so 100 units go 96 pixels to the right or 96 pixels up.
    mapping.viewportExtent = {resolution, -resolution};
  }
  return old;
}

BOOL SetWindowOrgEx(HDC context, int x, int y, LPPOINT old) {
  return exchangePair(context, &Mapping::windowOrigin, POINT{x, y}, old);
}
BOOL OffsetWindowOrgEx(HDC context, int x, int y, LPPOINT old) {
  return offsetPair(context, &Mapping::windowOrigin, x, y, old);
}
BOOL SetViewportOrgEx(HDC context, int x, int y, LPPOINT old) {
  return exchangePair(context, &Mapping::viewportOrigin, POINT{x, y}, old);
}
BOOL OffsetViewportOrgEx(HDC context, int x, int y, LPPOINT old) {
  return offsetPair(context, &Mapping::viewportOrigin, x, y, old);
}
BOOL SetWindowExtEx(HDC context, int x, int y, LPSIZE old) {
  return setExtent(context, &Mapping::windowExtent, {x, y}, old);
}
BOOL SetViewportExtEx(HDC context, int x, int y, LPSIZE old) {
  return setExtent(context, &Mapping::viewportExtent, {x, y}, old);
}

// Converts the points in place with the context's current mapping. A count of 0 changes nothing
// and still succeeds.
BOOL LPtoDP(HDC handle, LPPOINT points, int count) {
  const auto context = findContext(handle);
  if (!context) return FALSE;
  const Mapping& mapping = context->state.mapping;
  for (int i = 0; i < count; ++i) {
    points[i] = {mapping.deviceX(points[i].x), mapping.deviceY(points[i].y)};
  }
  return TRUE;
}

// The reverse of LPtoDP, also in place and with the mapping in force at the time of the call.
BOOL DPtoLP(HDC handle, LPPOINT points, int count) {
  const auto context = findContext(handle);
  if (!context) return FALSE;
  const Mapping& mapping = context->state.mapping;
  for (int i = 0; i < count; ++i) {
    points[i] = {mapping.logicalX(points[i].x), mapping.logicalY(points[i].y)};
  }
  return TRUE;
}
