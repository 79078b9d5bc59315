/*
 * Measures and draws single menu items, whether they are text, a bitmap or left to the owner
 * window. Measuring selects the menu font itself, while drawMenuText() uses whatever font the
 * caller has selected; the two must agree or the text won't fit its place.
 */
#include "platform/windows/manager/menus/menu_art.h"

#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/system.h"

namespace platform {

namespace {

HFONT makeFont(int weight) {
  NONCLIENTMETRICS metrics{};
  // The call needs the size of the structure set beforehand.
  metrics.cbSize = sizeof metrics;
  SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
  metrics.lfMenuFont.lfWeight = weight;
  return CreateFontIndirect(&metrics.lfMenuFont);
}

SIZE textSize(const std::string& text, HFONT font) {
  const HDC context = CreateCompatibleDC(nullptr);
  const HGDIOBJ old = SelectObject(context, font);
  SIZE size{};
  GetTextExtentPoint32(context, text.data(), static_cast<int>(text.size()), &size);
  // The font must be out of the context before that is deleted.
  SelectObject(context, old);
  DeleteDC(context);
  return size;
}

}  // namespace

// Made at first use and then shared by all callers, who must not delete it. Later changes of the
// system's menu font don't reach it.
HFONT menuFont() {
  static const HFONT font = makeFont(FW_NORMAL);
  return font;
}
HFONT menuFontBold() {
  static const HFONT font = makeFont(FW_BOLD);
  return font;
}

int menuTextWidth(const std::string& text, bool bold) {
  return textSize(text, bold ? menuFontBold() : menuFont()).cx;
}

SIZE measureMenuItem(HWND owner, const MenuItem& item) {
  if (item.isOwnerDrawn()) {
    // The height starts at the system's menu size and the width at 0; these stay if the owner
    // doesn't fill them in.
    MEASUREITEMSTRUCT measure{
        ODT_MENU, 0, item.id, 0, static_cast<UINT>(GetSystemMetrics(SM_CYMENUSIZE)), item.data};
    SendMessage(owner, WM_MEASUREITEM, 0, reinterpret_cast<LPARAM>(&measure));
    return {static_cast<LONG>(measure.itemWidth), static_cast<LONG>(measure.itemHeight)};
  }
  if (item.picture) {
    BITMAP bitmap{};
    GetObject(item.picture, sizeof bitmap, &bitmap);
    return {bitmap.bmWidth, bitmap.bmHeight};
  }
  return textSize(withoutPrefix(item.text), item.state & MFS_DEFAULT ? menuFontBold() : menuFont());
}

void drawMenuText(HDC context, RECT area, const std::string& text, MenuTextLook look, UINT align) {
  const int color = look == MenuTextLook::normal     ? COLOR_MENUTEXT
                    : look == MenuTextLook::selected ? COLOR_HIGHLIGHTTEXT
                                                     : COLOR_GRAYTEXT;
  // Keeps the background that was drawn under the text, such as the shading of an open item.
  SetBkMode(context, TRANSPARENT);
  SetTextColor(context, GetSysColor(color));
  DrawText(context, text.data(), static_cast<int>(text.size()), &area,
           align | DT_SINGLELINE | DT_VCENTER | DT_NOCLIP);
}

void askOwnerToDraw(HWND owner, HMENU menu, const MenuItem& item, HDC context, const RECT& area,
                    bool selected) {
  DRAWITEMSTRUCT draw{};
  draw.CtlType = ODT_MENU;
  draw.itemID = item.id;
  draw.itemAction = ODA_DRAWENTIRE;
  draw.itemState = (selected ? ODS_SELECTED : 0) | (item.state & MFS_CHECKED ? ODS_CHECKED : 0) |
                   (item.isDisabled() ? ODS_GRAYED | ODS_DISABLED : 0) |
                   (item.state & MFS_DEFAULT ? ODS_DEFAULT : 0);
  draw.hwndItem = HWND(menu.number());
  draw.hDC = context;
  draw.rcItem = area;
  draw.itemData = item.data;
  // The owner may change fonts, colours or clipping while it draws; RestoreDC() undoes all that
  // for the next item.
  const int saved = SaveDC(context);
  SelectObject(context, menuFont());
  SendMessage(owner, WM_DRAWITEM, 0, reinterpret_cast<LPARAM>(&draw));
  RestoreDC(context, saved);
}

void drawMenuPicture(HDC context, const RECT& area, HBITMAP picture, UINT align) {
  BITMAP size{};
  GetObject(picture, sizeof size, &size);
  // The space left over: a bitmap 40 wide in an area of 100 leaves 60 and starts 30 from the left.
  // For a wider bitmap it is negative, and the picture sticks out on both sides.
  const int spare = align == DT_CENTER ? area.right - area.left - size.bmWidth : 0;
  const HDC memory = CreateCompatibleDC(context);
  const HGDIOBJ old = SelectObject(memory, picture);
  BitBlt(context, area.left + spare / 2, (area.top + area.bottom - size.bmHeight) / 2, size.bmWidth,
         size.bmHeight, memory, 0, 0, SRCCOPY);
  SelectObject(memory, old);
  DeleteDC(memory);
}

}  // namespace platform
