// Scroll bars, as parts of a window and as controls: how they are divided, drawn and worked.
#pragma once

#include "platform/windows/manager/state.h"
#include "platform/windows/painting/gdi.h"

namespace platform {

enum class ScrollPart { none, lineUp, pageUp, thumb, pageDown, lineDown };

// A bar along one direction: arrow, space, thumb, space, arrow.
struct ScrollShape {
  RECT area{};
  bool vertical = false;
  int arrow = 0;       // length of an arrow button
  int thumbStart = 0;  // from the beginning of the bar; no thumb: both 0
  int thumbEnd = 0;
  RECT part(ScrollPart which) const;
  ScrollPart at(POINT point) const;
  // The position for a thumb that begins here.
  int positionFor(int start, const ScrollState& state) const;
};
ScrollShape scrollShape(const RECT& area, bool vertical, const ScrollState& state);
int lastPosition(const ScrollState& state);

void drawScrollBar(HDC context, const RECT& area, bool vertical, const ScrollState& state,
                   ScrollPart pressed, bool disabled);

// The part of a window's bar (SB_HORZ, SB_VERT, SB_CTL) that is held down.
ScrollPart pressedScrollPart(HWND window, int bar);

// Works a bar from a press to the release, sending WM_HSCROLL or WM_VSCROLL.
void trackScrollBar(HWND window, int bar, POINT screen);

void registerScrollBar();

}  // namespace platform
