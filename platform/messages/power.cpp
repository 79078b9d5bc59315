// Suspend and resume of the computer reach every top-level window of the program.
#include "platform/desktop/power.h"

#include "platform/messages/messages.h"
#include "platform/messages/window.h"

namespace platform {
namespace {

const bool listening = [] {
  onPowerEvent([](UINT event) {
    for (const WindowPointer& window : topLevelWindows()) {
      PostMessage(window->handle, WM_POWERBROADCAST, event, 0);
    }
  });
  return true;
}();

}  // namespace
}  // namespace platform
