/*
 * Turns a scroll code into a new position by adding or taking off the caller's steps, and leaves
 * it to the caller to bring the result within limits.
 */
#include "platform/windows/controls/scrolling.h"

#include "platform/windows/manager/paint.h"

namespace platform {

std::optional<int> scrolledTo(HWND window, bool vertical, int code, int position,
                              const ScrollSteps& steps) {
  switch (code) {
    case SB_LINEUP:
      return position - steps.line;
    case SB_LINEDOWN:
      return position + steps.line;
    case SB_PAGEUP:
      return position - steps.page;
    case SB_PAGEDOWN:
      return position + steps.page;
    case SB_TOP:
      return 0;
    case SB_BOTTOM:
      return steps.last;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION: {
      // Asks the bar itself, since the message carries only 16 bits of the thumb's position.
      SCROLLINFO bar{sizeof bar, SIF_TRACKPOS, 0, 0, 0, 0, 0};
      GetScrollInfo(window, vertical ? SB_VERT : SB_HORZ, &bar);
      return bar.nTrackPos * steps.unit;
    }
    default:
      return std::nullopt;
  }
}

}  // namespace platform
