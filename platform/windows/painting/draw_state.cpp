// Pictures and texts in a state: disabled ones look engraved.
#include <cstring>

#include "platform/windows/painting/context.h"
#include "platform/windows/painting/icons.h"

using namespace platform::painting;

namespace {

// The arguments of one DrawState call. The kind decides whether `data` is a text, a bitmap, an
// icon or a value for the `draw` callback.
struct Content {
  HDC context;
  DRAWSTATEPROC draw;
  LPARAM data;
  WPARAM length;
  UINT flags;

  // The low four bits hold the kind; the state flags lie above them.
  UINT kind() const { return flags & 0xF; }
  bool isText() const { return kind() == DST_TEXT || kind() == DST_PREFIXTEXT; }
  LPCSTR text() const { return reinterpret_cast<LPCSTR>(data); }

  // Without a given size the content's own counts.
  SIZE size() const {
    if (isText()) {
      RECT rect{};
      DrawText(context, text(), length == 0 ? -1 : static_cast<int>(length), &rect,
               DT_CALCRECT | DT_SINGLELINE | prefix());
      return {rect.right, rect.bottom};
    }
    // Stays zero for content that a callback draws, so DrawState refuses such content when no size
    // is given.
    BITMAP bitmap{};
    if (kind() == DST_BITMAP) {
      GetObject(HBITMAP(data), sizeof bitmap, &bitmap);
    } else if (kind() == DST_ICON) {
      ICONINFO info{};
      if (!GetIconInfo(HICON(data), &info)) return {};
      GetObject(info.hbmMask, sizeof bitmap, &bitmap);
      // An icon without a colour bitmap keeps two masks one above the other: a mask 64 high
      // belongs to an icon 32 high.
      if (!info.hbmColor) bitmap.bmHeight /= 2;
      // GetIconInfo creates these bitmaps for its caller, who has to delete them.
      DeleteObject(info.hbmMask);
      DeleteObject(info.hbmColor);
    }
    return {bitmap.bmWidth, bitmap.bmHeight};
  }

  BOOL paint(HDC target, int x, int y, int width, int height) const {
    switch (kind()) {
      case DST_TEXT:
      case DST_PREFIXTEXT: {
        RECT rect{x, y, x + width, y + height};
        const UINT side = flags & DSS_RIGHT ? DT_RIGHT : DT_LEFT;
        return DrawText(target, text(), length == 0 ? -1 : static_cast<int>(length), &rect,
                        DT_SINGLELINE | DT_NOCLIP | side | prefix()) > 0;
      }
      case DST_ICON:
        return DrawIconEx(target, x, y, HICON(data), width, height, 0, {}, DI_NORMAL);
      case DST_BITMAP: {
        const HDC memory = CreateCompatibleDC(target);
        const bool selected(SelectObject(memory, HBITMAP(data)));
        if (selected) BitBlt(target, x, y, width, height, memory, 0, 0, SRCCOPY);
        DeleteDC(memory);
        return selected;
      }
      default: {
        if (!draw) return FALSE;
        // The callback draws as if its content began at 0, 0. Restoring the context also undoes
        // whatever it selected or set there.
        SaveDC(target);
        OffsetViewportOrgEx(target, x, y, nullptr);
        const BOOL drawn = draw(target, data, length, width, height);
        RestoreDC(target, -1);
        return drawn;
      }
    }
  }

 private:
  UINT prefix() const { return kind() == DST_TEXT ? UINT{DT_NOPREFIX} : 0; }
};

// The content as a shape: black where it has ink.
HBITMAP shapeOf(const Content& content, int width, int height) {
  const HDC memory = CreateCompatibleDC(content.context);
  const HBITMAP colored = CreateBitmap(width, height, 1, 32, nullptr);
  const HBITMAP shape = CreateBitmap(width, height, 1, 1, nullptr);
  SelectObject(memory, colored);
  // Pixels that the content doesn't touch must count as background below.
  PatBlt(memory, 0, 0, width, height, WHITENESS);
  // A new memory context has the default font, while the size was measured with the caller's.
  SelectObject(memory, GetCurrentObject(content.context, OBJ_FONT));
  content.paint(memory, 0, 0, width, height);
  // Light parts of a picture are background as well, so that its lines stay readable.
  const auto picture = findGdiObject<Bitmap>(colored)->copy();
  const auto mask = findGdiObject<Bitmap>(shape);
  const std::lock_guard guard(mask->lock);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const Pixel pixel = picture.at(x, y);
      const int sum = static_cast<int>((pixel >> 16 & 0xFF) + (pixel >> 8 & 0xFF) + (pixel & 0xFF));
      // The sum runs from 0 to 765. Light grey, 3 * 192 = 576, becomes background; middle grey, 3
      // * 128 = 384, becomes ink.
      const Pixel bit = sum > 550 ? white : black;
      mask->view().write(x, y, 1, &bit);
    }
  }
  // The context goes first, because a bitmap can't be deleted while it is selected. The shape is
  // left to the caller to delete.
  DeleteDC(memory);
  DeleteObject(colored);
  return shape;
}

// Paints the brush where the shape is black.
void paintShape(HDC context, HBITMAP shape, int x, int y, int width, int height, HBRUSH brush) {
  constexpr DWORD brushWhereBlack = 0x00B8074A;
  const HDC memory = CreateCompatibleDC(context);
  SelectObject(memory, shape);
  SaveDC(context);
  SelectObject(context, brush);
  // A one-bit source takes its colours from the target context: black becomes the text colour and
  // white the background colour. Plain black and white keep the caller's colours out of the raster
  // operation.
  SetTextColor(context, RGB(0, 0, 0));
  SetBkColor(context, RGB(255, 255, 255));
  BitBlt(context, x, y, width, height, memory, 0, 0, brushWhereBlack);
  RestoreDC(context, -1);
  DeleteDC(memory);
}

}  // namespace

BOOL DrawState(HDC context, HBRUSH brush, DRAWSTATEPROC draw, LPARAM data, WPARAM length, int x,
               int y, int width, int height, UINT flags) {
  if (!findContext(context)) return FALSE;
  const Content content{context, draw, data, length, flags};
  if (width <= 0 || height <= 0) {
    const SIZE own = content.size();
    // A size given in one direction is kept; just the other is measured.
    if (width <= 0) width = own.cx;
    if (height <= 0) height = own.cy;
  }
  if (width <= 0 || height <= 0) return FALSE;
  if (!(flags & (DSS_DISABLED | DSS_MONO | DSS_UNION))) {
    if (!content.isText()) return content.paint(context, x, y, width, height);
    // Plain text leaves the background between its letters alone, and the caller's mode is put
    // back afterwards.
    const int old = SetBkMode(context, TRANSPARENT);
    const BOOL drawn = content.paint(context, x, y, width, height);
    SetBkMode(context, old);
    return drawn;
  }
  const HBITMAP shape = shapeOf(content, width, height);
  if (flags & DSS_DISABLED) {
    // The light copy lies one pixel to the right and below. The dark one must come second, as it
    // covers the light one where they overlap.
    paintShape(context, shape, x + 1, y + 1, width, height, GetSysColorBrush(COLOR_BTNHIGHLIGHT));
    paintShape(context, shape, x, y, width, height, GetSysColorBrush(COLOR_BTNSHADOW));
  } else {
    const HBRUSH grey = GetSysColorBrush(COLOR_GRAYTEXT);
    // The caller's brush counts with DSS_MONO alone; DSS_UNION without it is painted grey.
    paintShape(context, shape, x, y, width, height, brush && (flags & DSS_MONO) ? brush : grey);
  }
  DeleteObject(shape);
  return TRUE;
}

BOOL GrayString(HDC context, HBRUSH brush, GRAYSTRINGPROC draw, LPARAM data, int length, int x,
                int y, int width, int height) {
  if (!findContext(context)) return FALSE;
  // Without a callback `data` is a text, and length 0 means that it ends with a zero byte.
  if (length == 0 && !draw) length = static_cast<int>(std::strlen(reinterpret_cast<LPCSTR>(data)));
  SIZE size{width, height};
  if (width <= 0 || height <= 0) {
    // What a callback will draw can't be measured, so it needs a given size.
    if (draw) return FALSE;
    GetTextExtentPoint32(context, reinterpret_cast<LPCSTR>(data), length, &size);
  }
  SaveDC(context);
  // Text and callback both draw from 0, 0, clipped to the size. RestoreDC takes back origin,
  // clipping and text colour together.
  OffsetViewportOrgEx(context, x, y, nullptr);
  IntersectClipRect(context, 0, 0, size.cx, size.cy);
  const auto ink = findBrush(brush);
  SetTextColor(context, ink ? colorOf(pixelOf(*ink)) : GetSysColor(COLOR_GRAYTEXT));
  const BOOL drawn = draw ? draw(context, data, length)
                          : TextOut(context, 0, 0, reinterpret_cast<LPCSTR>(data), length);
  RestoreDC(context, -1);
  return drawn;
}
