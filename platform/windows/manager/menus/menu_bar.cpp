/*
 * Lays out and draws the menu bar of a window, wrapping its items into as many lines as the width
 * demands. Height and drawing both rest on menuBarItems(), so they agree only when given the same
 * width. Its places are relative to the bar's corner; drawing moves them to where the bar is.
 */
#include "platform/windows/manager/menus/menu_bar.h"

#include <algorithm>

#include "platform/windows/manager/frames/frame.h"
#include "platform/windows/manager/menus/menu_art.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/shaded_box.h"

namespace platform {

namespace {
constexpr int sideSpace = 7;
}  // namespace

std::vector<RECT> menuBarItems(HWND window, HMENU menu, int width) {
  std::vector<RECT> places;
  // One pixel of SM_CYMENU belongs to the bar as a whole, and menuBarHeight() adds it back once.
  // With a metric of 20, two lines take 2 * 19 + 1 = 39.
  const int line = GetSystemMetrics(SM_CYMENU) - 1;
  int x = 0, y = 0;
  const std::vector<MenuItem> items = itemsOf(menu);
  for (size_t i = 0; i < items.size(); ++i) {
    const SIZE size = measureMenuItem(window, items[i]);
    const int needed = size.cx + (items[i].picture ? 0 : 2 * sideSpace);
    // Requiring x > 0 keeps an item wider than the bar from leaving an empty line before it.
    if (x > 0 && (x + needed > width || (items[i].type & (MFT_MENUBREAK | MFT_MENUBARBREAK)))) {
      x = 0;
      y += line;
    }
    places.push_back({x, y, x + needed, y + line});
    x += needed;
  }
  // From the first item on that wants it, the last line ends at the right edge.
  const auto right = std::ranges::find_if(
      items, [](const MenuItem& item) { return (item.type & MFT_RIGHTJUSTIFY) != 0; });
  // `y` is still that of the last line, so earlier lines stay in place. If its items end at 240 of
  // 300, they move by 60; without a right-justified item the loop doesn't run.
  for (auto i = static_cast<size_t>(right - items.begin()); i < places.size(); ++i)
    if (places[i].top == y) OffsetRect(&places[i], std::max(width - x, 0), 0);
  return places;
}

int menuBarHeight(HWND window, HMENU menu, int width) {
  const std::vector<RECT> places = menuBarItems(window, menu, width);
  // A bar without items is still one line high.
  return (places.empty() ? GetSystemMetrics(SM_CYMENU) - 1 : places.back().bottom) + 1;
}

void drawMenuBar(HWND window, HMENU menu, HDC context, const RECT& area) {
  FillRect(context, &area, GetSysColorBrush(COLOR_MENU));
  const std::vector<MenuItem> items = itemsOf(menu);
  const std::vector<RECT> places = menuBarItems(window, menu, area.right - area.left);
  const HGDIOBJ oldFont = SelectObject(context, menuFont());
  for (size_t i = 0; i < places.size(); ++i) {
    RECT place = places[i];
    OffsetRect(&place, area.left, area.top);
    const bool open = items[i].state & MF_HILITE;
    if (items[i].isOwnerDrawn()) {
      askOwnerToDraw(window, menu, items[i], context, place, open);
      // The owner draws the open state too, so the shading below is skipped.
      continue;
    }
    if (open) painting::drawShadedBox(context, place, painting::barButtonFace(true));
    if (items[i].picture) {
      drawMenuPicture(context, place, items[i].picture, DT_LEFT);
      continue;
    }
    drawMenuText(context, place, items[i].text,
                 items[i].isDisabled() ? MenuTextLook::disabled : MenuTextLook::normal, DT_CENTER);
  }
  SelectObject(context, oldFont);
}

RECT menuBarPlace(HWND window) {
  const WindowPointer record = findWindow(window);
  if (!record) return {};
  std::lock_guard guard(windowLock());
  RECT bar = frameParts(*record, record->window).menuBar;
  // An empty place is not moved, so a window without a bar yields an empty rectangle.
  if (!IsRectEmpty(&bar)) OffsetRect(&bar, record->window.left, record->window.top);
  return bar;
}

}  // namespace platform

using namespace platform;
