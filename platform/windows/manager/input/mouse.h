// Turns queued input into the messages that a thread reads.
#pragma once

#include "platform/messages/window.h"

namespace platform {

struct Hit {
  WindowPointer window;
  int code = HTNOWHERE;
};
// The window of this thread under a point, asking WM_NCHITTEST. A child of another thread is
// answered without asking it.
Hit hitTest(const WindowPointer& top, POINT screen);

bool translateMouse(const InputEvent& event, MSG& message);
bool translateKeyEvent(const InputEvent& event, MSG& message);
bool postCharacters(const MSG& message);  // TranslateMessage

}  // namespace platform
