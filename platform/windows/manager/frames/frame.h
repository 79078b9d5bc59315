// The default non-client area: borders, caption with its buttons, menu bar, scroll bars.
#pragma once

#include "platform/messages/window.h"
#include "platform/windows/painting/gdi.h"

namespace platform {

struct FrameWidths {
  int x = 0;
  int y = 0;
};
FrameWidths borderWidths(DWORD style, DWORD exStyle);  // without a client edge
int captionHeight(DWORD style, DWORD exStyle);         // 0: there is no caption

// Where the parts of a frame lie, in window coordinates. Absent parts are empty.
struct FrameParts {
  FrameWidths border;
  RECT caption{};
  RECT icon{};
  RECT closeButton{};
  RECT maximizeButton{};
  RECT minimizeButton{};
  RECT helpButton{};
  RECT menuBar{};
  RECT horizontalBar{};
  RECT verticalBar{};
  RECT corner{};  // between two scroll bars
  RECT client{};
};
FrameParts frameParts(const Window& window, const RECT& area);  // `area`: its size counts

void paintFrame(const WindowPointer& window, HRGN region);  // null: all of it
void paintCaption(const WindowPointer& window);
LRESULT frameHitTest(const WindowPointer& window, POINT screen);

// Default handling of presses on the frame.
void pressFrame(const WindowPointer& window, int code, POINT screen);
void doubleClickFrame(const WindowPointer& window, int code, POINT screen);

// The loops of SC_MOVE and SC_SIZE, until the button is released or, begun from the keyboard,
// until Enter. `edge` is WMSZ_*.
void moveOrSize(const WindowPointer& window, bool sizing, int edge, POINT start, bool byKeyboard);
// The person has dragged the window, or its edge, so far from where it was.
void finishDrag(const WindowPointer& window, int edge, const RECT& from, POINT by);

// ICON_SMALL or ICON_BIG: the window's, its class's or the program's.
HICON iconOf(const Window& window, int size);

}  // namespace platform
