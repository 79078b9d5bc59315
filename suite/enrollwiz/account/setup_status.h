// How far the wizard has come, kept so that it goes on after a restart of the computer: the steps
// that are done and the dialing location that it made.
#pragma once

#include "platform/classlib/classlib.h"

class CSetupStatus {
 public:
  // Begins a run. False when the last one never came to its end; what it had noted is gone.
  static bool Begin();
  static void End(bool keep);
  // After "back to the main menu": no step is done any more, the location stays.
  static void Restart();

  static bool IsDone(const char* step);
  static void SetDone(const char* step, bool done);

  static CString GetLocation();
  static bool IsNewLocation();  // made by the wizard: goes when the wizard is cancelled
  static void SetLocation(const char* name, bool isNew);
};
