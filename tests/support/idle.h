// What happens in a program of the class library between two actions of a person.
#pragma once

#include "platform/windows/framework/framework.h"

inline void idle(CWinThread& program) {
  // As the program's own loop does, so that frames see their keys first.
  const auto takeAll = [] {
    MSG next;
    while (PeekMessage(&next, nullptr, 0, 0, PM_NOREMOVE) && AfxPumpMessage()) {
    }
  };
  takeAll();
  for (LONG count = 0; program.OnIdle(count); ++count) {
  }
  takeAll();
}
