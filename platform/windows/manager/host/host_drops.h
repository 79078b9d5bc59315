// What is dragged over one of our top-level windows: from the host's programs, or out of a page of
// ours. A window that takes drags itself gets them, the others get the files. Lives on the screen
// thread.
#pragma once

#include "platform/kernel/types.h"

class QDragEnterEvent;
class QDragMoveEvent;
class QDropEvent;

namespace platform {

class HostDrops {
 public:
  explicit HostDrops(HWND topLevel) : topLevel_(topLevel) {}

  void enter(QDragEnterEvent& event) const;
  void move(QDragMoveEvent& event, POINT screen);
  void leave();
  void drop(QDropEvent& event, POINT screen);

 private:
  const HWND topLevel_;
  HWND taker_;  // that has the drag
};

}  // namespace platform
