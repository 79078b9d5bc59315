/*
 * Keeps icons and cursors in a table of handles, and makes, copies, inspects and draws them. The
 * creating calls build an Icon, and addIcon moves it into the table and gives back its handle; the
 * other calls look it up with findIcon, which sets the last error when there is none. An Icon has
 * a crisp masked picture and perhaps drawings with soft edges, and drawing chooses between the
 * two. Found icons are held by shared pointers, so one that is destroyed meanwhile lasts until its
 * users are done.
 */
#include "platform/windows/painting/icons.h"

#include <cstdlib>

#include "platform/windows/painting/icon_objects.h"
#include "platform/windows/painting/surface.h"

namespace platform::painting {

HandleTable<Icon>& icons() {
  // The table is not deleted at exit, so it still works for code that runs while static objects
  // are being destroyed.
  static auto* table = new HandleTable<Icon>;
  return *table;
}

std::shared_ptr<const Icon> findIcon(HICON handle) {
  auto icon = icons().find(handle.number());
  if (!icon) SetLastError(ERROR_INVALID_HANDLE);
  return icon;
}

QImage Icon::drawing(int width, int height) const {
  const QImage* best = nullptr;
  for (const QImage& each : drawings) {
    const bool isLarger = best && each.width() > best->width();
    // While the best is too narrow, a wider one replaces it; once it is wide enough, one that is
    // no wider but still sufficient does. From 16, 32 and 48 a width of 24 gets 32, and 64 gets
    // 48. Heights are not compared.
    if (!best || (best->width() < width ? isLarger : !isLarger && each.width() >= width))
      best = &each;
  }
  // A drawing of the exact size is returned untouched, as scaling would blur it.
  if (!best || best->size() == QSize(width, height)) return best ? *best : QImage();
  return best->scaled(width, height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
      .convertToFormat(QImage::Format_ARGB32);
}

MaskedPicture Icon::fitting(int width, int height) const {
  // Without drawings the crisp picture is all there is to scale; when it already has the size, the
  // drawings need not be converted again.
  if (drawings.empty() || (picture.width() == width && picture.height() == height))
    return picture.scaled(width, height);
  MaskedPicture result = withoutSoftEdges(drawing(width, height));
  // On screens with several dots per pixel the result carries a second, finer picture. At 2 dots,
  // 32 x 32 also gets one made from the drawing at 64 x 64.
  if (const int dots = dotsPerPixel(); dots > 1)
    result.setFine(withoutSoftEdges(drawing(width * dots, height * dots)));
  return result;
}

HICON addIcon(Icon icon) {
  // An icon without a picture gets no handle, so the callers can pass on what they built without
  // checking it.
  if (icon.picture.empty()) return {};
  return HICON(icons().add(std::make_shared<Icon>(std::move(icon))));
}

}  // namespace platform::painting

using namespace platform::painting;

namespace platform {

QImage imageOf(HICON handle, int size) {
  const auto icon = findIcon(handle);
  if (!icon) return {};
  const int width = size > 0 ? size : icon->picture.width();
  const int height = size > 0 ? size : icon->picture.height();
  // An icon without drawings comes in its own size, whatever size was asked for.
  return icon->drawings.empty() ? toImage(icon->picture) : icon->drawing(width, height);
}

POINT hotspotOf(HCURSOR cursor) {
  const auto icon = findIcon(cursor);
  return icon ? icon->hotspot : POINT{};
}

int systemCursorOf(HCURSOR cursor) {
  const auto icon = findIcon(cursor);
  return icon ? icon->systemCursor : 0;
}

}  // namespace platform

HICON CreateIcon(HINSTANCE, int width, int height, BYTE planes, BYTE bitsPixel, const BYTE* mask,
                 const BYTE* picture) {
  ICONINFO info{};
  info.fIcon = TRUE;
  info.xHotspot = static_cast<DWORD>(width / 2);
  info.yHotspot = static_cast<DWORD>(height / 2);
  info.hbmMask = CreateBitmap(width, height, 1, 1, mask);
  info.hbmColor = CreateBitmap(width, height, planes, bitsPixel, picture);
  // The pixels are copied into the icon, so both bitmaps can be deleted right after.
  const HICON icon = CreateIconIndirect(&info);
  DeleteObject(info.hbmMask);
  DeleteObject(info.hbmColor);
  return icon;
}

// The mask is required, the colour bitmap is not. The caller keeps its bitmaps, as the icon works
// on copies.
HICON CreateIconIndirect(const ICONINFO* info) {
  const auto mask = info ? findGdiObject<Bitmap>(info->hbmMask) : nullptr;
  if (!mask) return invalidHandle(HICON());
  Icon icon;
  icon.isCursor = !info->fIcon;
  icon.picture.mask = mask->copy();
  if (const auto color = findGdiObject<Bitmap>(info->hbmColor)) {
    icon.picture.picture = color->copy();
    // Picture and mask are walked with the same coordinates later, so the mask takes on the
    // picture's size.
    icon.picture.mask = scaled(icon.picture.mask, color->width(), color->height());
  } else {  // two pictures in one: the mask above, the black and white picture below
    // A mask of 32 x 64 gives a 32 x 32 icon: rows 0 to 31 are the mask, rows 32 to 63 the
    // picture. An odd last row is dropped, and a height of 1 leaves nothing to make an icon from.
    PixelBlock both = std::move(icon.picture.mask);
    const int height = both.height / 2;
    if (height == 0) return {};
    const auto middle = both.pixels.begin() + std::ptrdiff_t{both.width} * height;
    icon.picture.mask = PixelBlock(both.width, height);
    icon.picture.picture = PixelBlock(both.width, height);
    std::copy(both.pixels.begin(), middle, icon.picture.mask.pixels.begin());
    std::copy_n(middle, icon.picture.picture.pixels.size(), icon.picture.picture.pixels.begin());
  }
  // Both parts count as colour pictures inside an icon; GetIconInfo marks the mask as monochrome
  // again in the copy it hands out.
  icon.picture.picture.monochrome = icon.picture.mask.monochrome = false;
  icon.hotspot = icon.isCursor
                     ? POINT{static_cast<LONG>(info->xHotspot), static_cast<LONG>(info->yHotspot)}
                     : POINT{icon.picture.width() / 2, icon.picture.height() / 2};
  return addIcon(std::move(icon));
}

HICON CopyIcon(HICON handle) {
  const auto icon = findIcon(handle);
  if (!icon) return {};
  Icon copy = *icon;
  // The copy belongs to the caller, and DestroyIcon would not remove it while it was marked as
  // shared.
  copy.shared = false;
  return addIcon(std::move(copy));
}

BOOL DestroyIcon(HICON handle) {
  const auto icon = findIcon(handle);
  if (!icon) return FALSE;
  // Destroying a shared icon reports success but leaves it in the table, since others may have the
  // same handle.
  if (!icon->shared) icons().remove(handle.number());
  return TRUE;
}

BOOL GetIconInfo(HICON handle, ICONINFO* info) {
  const auto icon = findIcon(handle);
  if (!icon || !info) return FALSE;
  // The mark is set on a copy, because the icon in the table may be in use elsewhere. Two new
  // bitmaps are made per call, also for a cursor that came from a single one.
  PixelBlock mask = icon->picture.mask;
  mask.monochrome = true;
  *info = {!icon->isCursor, static_cast<DWORD>(icon->hotspot.x),
           static_cast<DWORD>(icon->hotspot.y), HBITMAP(addGdiObject(Bitmap::create(mask))),
           HBITMAP(addGdiObject(Bitmap::create(icon->picture.picture)))};
  return TRUE;
}

namespace {

Mask stampOf(const QImage& drawing) {
  Mask mask{drawing.width(), drawing.height(), {}, {}};
  for (int y = 0; y < drawing.height(); ++y)
    for (int x = 0; x < drawing.width(); ++x) {
      const QRgb pixel = drawing.pixel(x, y);
      // Alpha becomes the strength of the pixel and is cut from its colour; both lists run row by
      // row in the same order.
      mask.bits.push_back(static_cast<BYTE>(qAlpha(pixel)));
      mask.colors.push_back(pixel & 0xFFFFFF);
    }
  return mask;
}

void drawSoftly(const DeviceContext& context, const QRect& to, const Icon& icon) {
  Canvas canvas(context);
  // A fine canvas gets two stamps, one in dots and one in pixels. At 2 dots, a 32 x 32 icon at
  // (10, 5) is stamped as 64 x 64 at (20, 10) as well.
  if (const int dots = platform::dotsPerPixel(); canvas.isFine())
    canvas.stampFine(stampOf(icon.drawing(to.width() * dots, to.height() * dots)), to.x() * dots,
                     to.y() * dots, black, to);
  canvas.stamp(stampOf(icon.drawing(to.width(), to.height())), to.x(), to.y(), black, to);
}

}  // namespace

BOOL DrawIcon(HDC context, int x, int y, HICON icon) {
  return DrawIconEx(context, x, y, icon, 0, 0, 0, {}, DI_NORMAL);
}

BOOL DrawIconEx(HDC handle, int x, int y, HICON iconHandle, int width, int height, UINT,
                HBRUSH background, UINT flags) {
  const auto context = findContext(handle);
  const auto icon = findIcon(iconHandle);
  if (!context || !icon) return FALSE;
  constexpr int usual = 32;
  const bool standard = flags & DI_DEFAULTSIZE;
  if (width == 0) width = standard ? usual : icon->picture.width();
  if (height == 0) height = standard ? usual : icon->picture.height();
  // The background goes first, so that it shows through the icon's holes.
  if (background) {
    const RECT rect{x, y, x + width, y + height};
    FillRect(handle, &rect, background);
  }
  const UINT parts = flags & DI_NORMAL;
  // Flags that name neither part draw both, just as DI_NORMAL does.
  const Show show = parts == DI_MASK ? Show::mask : parts == DI_IMAGE ? Show::picture : Show::both;
  const QRect area = context->deviceRect(x, y, x + width, y + height);
  // Soft edges need picture and mask together, so drawing one part alone uses the crisp picture.
  if (show == Show::both && platform::isTextSmooth() && !icon->drawings.empty())
    drawSoftly(*context, area, *icon);
  else
    drawMasked(*context, area, icon->fitting(width, height), show);
  return TRUE;
}
