// How often a loop that has nothing to do turns. The first turns follow at once; a handler that
// always wants another one gets it every ten milliseconds, so waiting for something costs nothing.
#pragma once

#include "platform/messages/messages.h"

namespace platform {

class IdleTurns {
 public:
  void begin() {
    wanted_ = true;
    count_ = 0;
  }
  bool wanted() const { return wanted_; }
  LONG count() const { return count_; }
  void done(bool more) {
    wanted_ = more;
    ++count_;
    if (more && count_ > eager) MsgWaitForMultipleObjects(0, nullptr, FALSE, pause, QS_ALLINPUT);
  }

 private:
  static constexpr LONG eager = 8;
  static constexpr DWORD pause = 10;
  bool wanted_ = true;
  LONG count_ = 0;
};

// Painting, timers of the caret and the mouse that stands still change nothing that idle work
// looks at.
inline bool startsIdle(const MSG& message) {
  return message.message != WM_PAINT && message.message != 0x118;
}

}  // namespace platform
