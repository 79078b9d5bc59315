// Dialogs that a test writes by hand.
#pragma once

#include "platform/windows/manager/dialogs/dialogs.h"

// Adds the two styles that every control of these dialogs needs, so the lists name only what sets
// a control apart.
inline platform::DialogItem item(const char* kind, const char* text, int id, DWORD style, int x,
                                 int y, int width, int height) {
  platform::DialogItem made;
  made.className = kind;
  made.text = text;
  made.id = id;
  made.style = style | WS_CHILD | WS_VISIBLE;
  made.x = x;
  made.y = y;
  made.width = width;
  made.height = height;
  return made;
}
