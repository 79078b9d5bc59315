// What frames and standard controls are made of, in the system's colours.
#pragma once

#include "platform/windows/painting/gdi.h"

namespace platform::painting {

COLORREF mixed(COLORREF first, COLORREF second, int percentOfSecond);

// An outline with round corners around a soft shade.
struct ShadedBox {
  COLORREF line;
  COLORREF top;
  COLORREF bottom;
};
void drawShadedBox(HDC context, const RECT& rect, const ShadedBox& box);
// Of buttons on bars, under the mouse or down. At rest they have none.
ShadedBox barButtonFace(bool down);

// By which a bar is moved: dots along the middle of the longer side.
void drawGripper(HDC context, const RECT& rect);
// A mark or arrow of menus (DFCS_MENU...) in the middle.
void drawMenuSign(HDC context, const RECT& rect, UINT kind, COLORREF color);

// `state` is DFCS_*; `active` tells of the window.
void drawCaptionButton(HDC context, const RECT& rect, UINT state, bool active);

}  // namespace platform::painting
