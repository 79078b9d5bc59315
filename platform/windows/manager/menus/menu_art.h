// How items of menu bars and popups are measured and drawn.
#pragma once

#include "platform/windows/manager/menus/menu_data.h"

namespace platform {

enum class MenuTextLook { normal, selected, disabled };
// One line, with the "&" letter underlined.
void drawMenuText(HDC context, RECT area, const std::string& text, MenuTextLook look, UINT align);

// Without the space around it. Owner-drawn items are asked from the window.
SIZE measureMenuItem(HWND owner, const MenuItem& item);
int menuTextWidth(const std::string& text, bool bold);
void askOwnerToDraw(HWND owner, HMENU menu, const MenuItem& item, HDC context, const RECT& area,
                    bool selected);
// In the middle of the area's height; `align`: DT_LEFT or DT_CENTER.
void drawMenuPicture(HDC context, const RECT& area, HBITMAP picture, UINT align);

}  // namespace platform
