// For long work: the calling thread's windows go on living.
#pragma once

#include "platform/windows/framework/framework.h"

// Handles what waits now. A request to end is left to the thread's own loop.
inline void dispatchWaitingMessages() {
  MSG message;
  while (PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE)) {
    if (message.message == WM_QUIT) return;
    AfxPumpMessage();
  }
}
