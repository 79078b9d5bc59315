// Makes the classes "Button" and "Static" known, and what both share.
#pragma once

#include <string>

#include "platform/messages/messages.h"
#include "platform/windows/painting/gdi.h"

namespace platform {

void registerButton();
void registerStatic();

// The parent's brush and colours for a control (WM_CTLCOLORBTN, WM_CTLCOLORSTATIC).
HBRUSH askColors(HWND control, UINT message, HDC context);
void tellCommand(HWND control, int code);
void askToDraw(HWND control, UINT type, HDC context, UINT action, UINT state);

// Text of a control; a disabled one looks pressed into the ground.
void drawLabel(HDC context, const std::string& text, const RECT& area, UINT format, bool disabled);

// A bitmap or icon in the middle of the area or at its corner.
SIZE pictureSize(HANDLE picture, bool icon);
void drawPicture(HDC context, HANDLE picture, bool icon, POINT corner, bool disabled);

}  // namespace platform
