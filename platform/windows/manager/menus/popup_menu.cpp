/*
 * Lays out, shows, paints and scrolls one open popup menu in a window of its own. layOut comes
 * first, because it fetches the items and computes the places and the extent that show needs for
 * the window's size. show stores the object's address in the window, and the window procedure uses
 * it to turn paint and timer messages into draw and scrollOn. Item places are kept unscrolled;
 * drawing, hit testing and revealing go through placeOf, which adds the scroll offset.
 */
#include "platform/windows/manager/menus/popup_menu.h"

#include <algorithm>
#include <utility>

#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/menus/menu_art.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/icons.h"
#include "platform/windows/painting/shaded_box.h"

namespace platform {

namespace {

constexpr int separatorHeight = 9;
constexpr int leftSpace = 18;   // the check mark's column
constexpr int rightSpace = 18;  // the arrow's column
constexpr int shortcutGap = 14;
constexpr int arrowHeight = 13;
// At one step every 60 ms this makes about 283 pixels a second.
constexpr int scrollStep = 17;   // about one item
constexpr UINT scrollPace = 60;  // milliseconds
constexpr UINT_PTR scrollTimer = 1;

// Splits at the first tab: "Open\tCtrl+O" gives "Ctrl+O", and a text without a tab gives an empty
// string.
std::string shortcutOf(const std::string& text) {
  const size_t tab = text.find('\t');
  return tab == std::string::npos ? std::string() : text.substr(tab + 1);
}

// In the colours of the item's text.
void drawMark(HDC context, const RECT& area, UINT mark, const MenuItem& item, bool chosen) {
  // Disabled is tested first, so a disabled item keeps its grey mark even when it is chosen.
  const int color = item.isDisabled() ? COLOR_GRAYTEXT
                    : chosen          ? COLOR_HIGHLIGHTTEXT
                                      : COLOR_MENUTEXT;
  painting::drawMenuSign(context, area, mark, GetSysColor(color));
}

LRESULT CALLBACK popupProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  // Null before show has stored the pointer and after close has cleared it, so messages sent
  // during creation and destruction must find their way without a popup.
  auto* const popup = reinterpret_cast<OpenPopup*>(GetWindowLongPtr(window, GWLP_USERDATA));
  switch (message) {
    case WM_PAINT: {
      PAINTSTRUCT paint;
      // BeginPaint and EndPaint run even without a popup, since otherwise the update region would
      // stay and WM_PAINT would come again and again.
      BeginPaint(window, &paint);
      if (popup) popup->draw(paint.hdc);
      EndPaint(window, &paint);
      return 0;
    }
    case WM_ERASEBKGND:
      // Claims the background is erased; draw fills the whole popup itself, so erasing first would
      // only flicker.
      return 1;
    case WM_TIMER:
      if (popup) popup->scrollOn();
      return 0;
    case WM_MOUSEACTIVATE:
      // A click must not activate the popup, or the owner would lose the activation.
      return MA_NOACTIVATE;
    default:
      return DefWindowProc(window, message, wParam, lParam);
  }
}

}  // namespace

void registerPopupMenu() {
  WNDCLASS popup{};
  popup.style = CS_GLOBALCLASS | CS_SAVEBITS;
  popup.lpfnWndProc = popupProcedure;
  popup.hCursor = LoadCursor(nullptr, IDC_ARROW);
  popup.lpszClassName = popupMenuClass;
  RegisterClass(&popup);
}

// Stacks items downward from the border and starts a new column at a menu break. Two items of
// height 17 get the tops 3 and 20, so bottom is 37 and contentHeight_ 40. A column with text 60
// wide and shortcuts 40 wide takes 18 + 60 + (14 + 40) + 18 = 150.
void OpenPopup::layOut(int mostHeight) {
  items = itemsOf(menu);
  places_.clear();
  int left = border, top = border, bottom = border;
  size_t first = 0;
  int textWidth = 0, shortcutWidth = 0;
  // Left and right can be set only when the column is complete, because its widest text and
  // shortcut decide them. Until then the places hold zeros there.
  const auto endColumn = [&] {
    const int width =
        leftSpace + textWidth + (shortcutWidth ? shortcutGap + shortcutWidth : 0) + rightSpace;
    for (size_t i = first; i < places_.size(); ++i) {
      places_[i].left = left;
      places_[i].right = left + width;
    }
    left += width;
    first = places_.size();
    textWidth = shortcutWidth = 0;
    top = border;
  };
  for (const MenuItem& item : items) {
    int height = separatorHeight;
    int width = 0;
    // A plain separator keeps the fixed height and adds no width; an owner-drawn one is measured
    // like other items.
    if (!item.isSeparator() || item.isOwnerDrawn()) {
      const SIZE size = measureMenuItem(owner, item);
      width = size.cx;
      height = item.isOwnerDrawn() ? size.cy : std::max(size.cy + 4, 17);
    }
    // The size check keeps a break on a column's first item from closing an empty column.
    if ((item.type & (MFT_MENUBREAK | MFT_MENUBARBREAK)) && places_.size() > first) endColumn();
    textWidth = std::max(textWidth, width);
    const std::string shortcut = shortcutOf(item.text);
    if (!shortcut.empty()) shortcutWidth = std::max(shortcutWidth, menuTextWidth(shortcut, false));
    // One place per item, separators included, so that items and places_ share their indexes.
    places_.push_back({0, top, 0, top + height});
    top += height;
    bottom = std::max(bottom, top);
  }
  endColumn();
  contentHeight_ = bottom + border;
  // The height is capped while contentHeight_ is not; scrolls() compares the two to decide whether
  // arrows are needed.
  extent = {left + border, std::min(contentHeight_, mostHeight)};
}

// With arrows the edge is 3 + 13 = 16, so a popup 200 high shows items from 16 to 184.
RECT OpenPopup::view() const {
  const int edge = border + (scrolls() ? arrowHeight : 0);
  return {border, edge, extent.cx - border, extent.cy - edge};
}

RECT OpenPopup::placeOf(size_t index) const {
  RECT place = places_[index];
  // Places start at the border, so this adds the arrow's height, if there is one, and takes off
  // the scrolling: a top of 3 scrolled by 17 becomes 3 + 13 - 17 = -1.
  OffsetRect(&place, 0, view().top - border - scrolled_);
  return place;
}

// The strip between border and view, above for -1 and below for 1. It has no height when the popup
// doesn't scroll.
RECT OpenPopup::arrowArea(int direction) const {
  const RECT seen = view();
  return direction < 0 ? RECT{seen.left, border, seen.right, seen.top}
                       : RECT{seen.left, seen.bottom, seen.right, extent.cy - border};
}

int OpenPopup::at(POINT screen) const {
  RECT area;
  if (!GetWindowRect(window, &area)) return noMenuItem;
  const POINT point{screen.x - area.left, screen.y - area.top};
  const RECT seen = view();
  // Items scrolled out of view still have places under the arrows or beyond, so a point outside
  // the view must be turned away before the search.
  if (!PtInRect(&seen, point)) return noMenuItem;
  for (size_t i = 0; i < places_.size(); ++i) {
    const RECT place = placeOf(i);
    // Separators count as no item, but disabled items are reported.
    if (PtInRect(&place, point)) return items[i].isSeparator() ? noMenuItem : static_cast<int>(i);
  }
  return noMenuItem;
}

RECT OpenPopup::placeOnScreen(size_t index) const {
  RECT area{};
  GetWindowRect(window, &area);
  RECT place = placeOf(index);
  OffsetRect(&place, area.left, area.top);
  return place;
}

bool OpenPopup::hasSubmenuSelected() const {
  // The first test also keeps -1 from being converted into a huge index.
  return selected != noMenuItem && items[static_cast<size_t>(selected)].popup;
}

void OpenPopup::select(int item) {
  // selected must change before the drawing, because drawItem compares each index with it: the old
  // item then loses its highlight and the new one gains it.
  const int before = std::exchange(selected, item);
  const HDC context = GetDC(window);
  const RECT seen = view();
  // Without this clip a half-scrolled item would paint over the arrows and the border.
  IntersectClipRect(context, seen.left, seen.top, seen.right, seen.bottom);
  for (const int each : {before, item})
    if (each != noMenuItem) drawItem(context, static_cast<size_t>(each));
  ReleaseDC(window, context);
}

// Scrolls just far enough. With a view of 16 to 184, an item at 180 to 197 scrolls by 13. An item
// taller than the view is aligned at its top.
void OpenPopup::reveal(size_t index) {
  const RECT place = placeOf(index), seen = view();
  if (place.top < seen.top || heightOf(place) > heightOf(seen))
    scrollBy(place.top - seen.top);
  else if (place.bottom > seen.bottom)
    scrollBy(place.bottom - seen.bottom);
}

void OpenPopup::scrollBy(int distance) {
  // The furthest scroll puts the last item at the view's lower edge: content 400 high in a popup
  // of 200 gives 400 - 6 - 168 = 226.
  const int most = contentHeight_ - 2 * border - heightOf(view());
  const int next = std::clamp(scrolled_ + distance, 0, std::max(most, 0));
  // At either end nothing changes, so timer beats there cause no repainting.
  if (next == scrolled_) return;
  scrolled_ = next;
  InvalidateRect(window, nullptr, FALSE);
  UpdateWindow(window);
}

void OpenPopup::pointerAt(POINT screen) {
  if (!scrolls()) return;
  int direction = 0;
  for (const int each : {-1, 1}) {
    RECT arrow = arrowArea(each), area{};
    GetWindowRect(window, &area);
    OffsetRect(&arrow, area.left, area.top);
    if (PtInRect(&arrow, screen)) direction = each;
  }
  // The timer is touched only when the direction changes; restarting it at each mouse move would
  // keep putting off the next beat.
  if (direction == std::exchange(scrolling_, direction)) return;
  if (direction)
    SetTimer(window, scrollTimer, scrollPace, nullptr);
  else
    KillTimer(window, scrollTimer);
}

// Direction zero gives distance zero, so a beat that arrives after the pointer has left does
// nothing.
void OpenPopup::scrollOn() { scrollBy(scrolling_ * scrollStep); }

void OpenPopup::show(POINT corner) {
  window = CreateWindowEx(WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_NOACTIVATE, popupMenuClass, "",
                          WS_POPUP, corner.x, corner.y, extent.cx, extent.cy, owner, nullptr,
                          nullptr, nullptr);
  // The window now refers to this object by address, so it must not be moved or destroyed before
  // close.
  SetWindowLongPtr(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
  grabMouse(window);  // before the person sees the menu and clicks beside it
  ShowWindow(window, SW_SHOWNA);
  UpdateWindow(window);
}

void OpenPopup::close() {
  // Cleared first, so that messages sent while the window is destroyed no longer reach this
  // object.
  SetWindowLongPtr(window, GWLP_USERDATA, 0);
  DestroyWindow(window);
}

void OpenPopup::drawItem(HDC context, size_t index) const {
  const MenuItem& item = items[index];
  const RECT place = placeOf(index);
  const bool chosen = static_cast<int>(index) == selected;
  if (item.isOwnerDrawn()) {
    askOwnerToDraw(owner, menu, item, context, place, chosen);
    drawArrow(context, place, item, chosen);  // over whatever the owner has drawn
    return;
  }
  // A disabled item is only outlined, and stays grey.
  const bool isFilled = chosen && !item.isDisabled();
  FillRect(context, &place, GetSysColorBrush(isFilled ? COLOR_HIGHLIGHT : COLOR_MENU));
  if (chosen && !isFilled) FrameRect(context, &place, GetSysColorBrush(COLOR_HIGHLIGHT));
  if (item.isSeparator()) {
    // For a place from 20 to 29 the middle is 24 - 1 = 23, and the line takes 23 to 25.
    const int middle = (place.top + place.bottom) / 2 - 1;
    RECT line{place.left + 1, middle, place.right - 1, middle + 2};
    DrawEdge(context, &line, EDGE_ETCHED, BF_TOP);
    return;
  }
  drawCheck(context, place, item, isFilled);
  drawWords(context, place, item, isFilled);
  drawArrow(context, place, item, isFilled);
}

void OpenPopup::drawCheck(HDC context, const RECT& place, const MenuItem& item, bool chosen) const {
  const RECT mark{place.left, place.top, place.left + leftSpace, place.bottom};
  const bool checked = item.state & MFS_CHECKED;
  // An item's own picture for its state replaces the standard sign; without one an unchecked item
  // shows nothing.
  if (const HBITMAP own = checked ? item.checked : item.unchecked)
    drawMenuPicture(context, mark, own, DT_CENTER);
  else if (checked)
    drawMark(context, mark, item.type & MFT_RADIOCHECK ? DFCS_MENUBULLET : DFCS_MENUCHECK, item,
             chosen);
}

void OpenPopup::drawArrow(HDC context, const RECT& place, const MenuItem& item, bool chosen) const {
  if (item.popup)
    drawMark(context, {place.right - rightSpace, place.top, place.right, place.bottom},
             DFCS_MENUARROW, item, chosen);
}

void OpenPopup::drawWords(HDC context, const RECT& place, const MenuItem& item, bool chosen) const {
  const RECT words{place.left + leftSpace, place.top, place.right - rightSpace, place.bottom};
  // A picture takes the place of the whole text, shortcut included.
  if (item.picture) {
    drawMenuPicture(context, words, item.picture, DT_LEFT);
    return;
  }
  const MenuTextLook look = item.isDisabled() ? MenuTextLook::disabled
                            : chosen          ? MenuTextLook::selected
                                              : MenuTextLook::normal;
  const HGDIOBJ old = SelectObject(context, item.state & MFS_DEFAULT ? menuFontBold() : menuFont());
  // Without a tab find returns npos, and substr then yields the whole text.
  drawMenuText(context, words, item.text.substr(0, item.text.find('\t')), look, DT_LEFT);
  if (const std::string shortcut = shortcutOf(item.text); !shortcut.empty())
    drawMenuText(context, words, shortcut, look, DT_RIGHT | DT_NOPREFIX);
  SelectObject(context, old);
}

void OpenPopup::draw(HDC context) const {
  RECT area{0, 0, extent.cx, extent.cy};
  FillRect(context, &area, GetSysColorBrush(COLOR_MENU));
  DrawEdge(context, &area, EDGE_RAISED, BF_RECT);
  const RECT seen = view();
  // The arrows lie outside the view, so they are drawn before the clip is narrowed to it.
  if (scrolls())
    for (const int direction : {-1, 1}) drawScrollArrow(context, direction);
  const int saved = SaveDC(context);
  IntersectClipRect(context, seen.left, seen.top, seen.right, seen.bottom);
  for (size_t i = 0; i < items.size(); ++i) {
    RECT visible;
    const RECT place = placeOf(i);
    if (IntersectRect(&visible, &place, &seen)) drawItem(context, i);
  }
  RestoreDC(context, saved);
}

// Grey when there is nothing more on that side.
void OpenPopup::drawScrollArrow(HDC context, int direction) const {
  // The same limit as in scrollBy, so an arrow turns grey exactly where scrolling stops.
  const int most = contentHeight_ - 2 * border - heightOf(view());
  const bool more = direction < 0 ? scrolled_ > 0 : scrolled_ < most;
  painting::drawMenuSign(context, arrowArea(direction),
                         direction < 0 ? DFCS_MENUARROWUP : DFCS_MENUARROWDOWN,
                         GetSysColor(more ? COLOR_MENUTEXT : COLOR_GRAYTEXT));
}

}  // namespace platform
