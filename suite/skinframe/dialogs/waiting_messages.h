// For long work: the calling thread's windows go on living.
#pragma once

#include "platform/windows/framework/framework.h"

// Handles what waits now. A request to end is left to the thread's own loop. An animation that a
// slow computer never has done with gets half of the time, so the work gets on, too.
inline void dispatchWaitingMessages() {
  constexpr DWORD longest = 50, longestPause = 200;  // milliseconds
  static thread_local DWORD painted = 0, pause = 0;
  const DWORD begin = GetTickCount();
  bool paints = begin - painted >= pause;
  for (MSG message; PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE);) {
    if (message.message == WM_QUIT) return;
    if (message.message != WM_PAINT) {
      AfxPumpMessage();
    } else if (paints) {
      AfxPumpMessage();
      painted = GetTickCount();
      paints = painted - begin < longest;
      pause = paints ? 0 : std::min(painted - begin, longestPause);
    } else {  // only timers come after pictures
      if (!PeekMessage(&message, nullptr, WM_TIMER, WM_TIMER, PM_REMOVE)) return;
      DispatchMessage(&message);
    }
  }
}
