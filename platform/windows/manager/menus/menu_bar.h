// The menu bar of a window: layout, drawing, and how menus open from it.
#pragma once

#include "platform/windows/manager/menus/menu_data.h"

namespace platform {

int menuBarHeight(HWND window, HMENU menu, int width);
// Rectangles of the items, counted from the bar's corner.
std::vector<RECT> menuBarItems(HWND window, HMENU menu, int width);
void drawMenuBar(HWND window, HMENU menu, HDC context, const RECT& area);
RECT menuBarPlace(HWND window);  // on the screen; empty without a bar

// Modal: each ends when a command was chosen or the menu was left.
void trackMenuBar(HWND window, POINT screen);
void openMenuByKey(HWND window, char key);  // 0: just the first item; ' ': the system menu
void openSystemMenu(HWND window);
void openSystemMenuAt(HWND window, POINT screen);

}  // namespace platform
