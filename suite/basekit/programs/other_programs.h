// The other programs of the suite: which of them run, and how they are asked to end.
#pragma once

#include "platform/desktop/objects.h"
#include "platform/messages/messages.h"
#include "suite/basekit/programs/programs.h"
#include "suite/basekit/programs/waiting.h"

namespace basekit {

// Each program holds a mutex of its own as long as it runs.
inline bool isHeld(LPCSTR mutexName) {
  const HANDLE mutex = OpenMutex(MUTEX_ALL_ACCESS, FALSE, mutexName);
  if (!mutex) return false;
  CloseHandle(mutex);
  return true;
}

// In four rounds, each more urgent than the one before. False: one of them refuses or hangs.
inline bool askProgramsToEnd(LPARAM reason = 0) {
  constexpr WPARAM rounds = 4;
  const UINT message = RegisterWindowMessage("OHExitNow");
  for (WPARAM round = 1; round <= rounds; ++round)
    if (BroadcastSystemMessage(BSF_QUERY | BSF_IGNORECURRENTTASK | BSF_NOTIMEOUTIFNOTHUNG, nullptr,
                               message, round, reason) < 1)
      return false;
  return true;
}

// They agree first and end a little later; until then their files are in use.
inline void waitForProgramsToEnd() {
  constexpr int checks = 100;
  constexpr DWORD pause = 100;
  const auto anyRuns = [] {
    for (const LPCSTR program :
         {"browser.exe", "dialhub.exe", "dockbar.exe", "patchtray.exe", "Quorvanta.exe"})
      if (IsProcessRunning(program)) return true;
    return false;
  };
  for (int check = 0; check < checks && anyRuns(); ++check) SleepAndDispatch(pause);
}

}  // namespace basekit
