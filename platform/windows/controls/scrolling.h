// Where the message of a scroll bar (WM_HSCROLL, WM_VSCROLL) moves a view.
#pragma once

#include <optional>

#include "platform/messages/messages.h"

namespace platform {

struct ScrollSteps {
  int line = 1;
  int page = 1;
  int last = 0;
  int unit = 1;  // of the view in one of the bar
};
// The new position, not yet within its limits; none for a code that moves nothing.
std::optional<int> scrolledTo(HWND window, bool vertical, int code, int position,
                              const ScrollSteps& steps);

}  // namespace platform
