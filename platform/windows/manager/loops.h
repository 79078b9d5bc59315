// The step of every modal loop inside the manager.
#pragma once

#include "platform/messages/messages.h"

namespace platform {

// False when the thread is to end; the loop outside then finds the WM_QUIT again.
inline bool takeMessage(MSG& message) {
  if (GetMessage(&message, nullptr, 0, 0) > 0) return true;
  PostQuitMessage(static_cast<int>(message.wParam));
  return false;
}

}  // namespace platform
