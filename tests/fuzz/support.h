// What the fuzz targets share: a desktop of their own, which stays for the whole run.
#pragma once

#include <stdlib.h>

#include "platform/kernel/processes/processes.h"
#include "tests/support/scratch_folder.h"

// Call it once, before anything else of the suite.
inline void startOnOwnDesktop() {
  static const ScratchFolder folder("fuzz");
  setenv("QUORVANTA_DESKTOP", folder.path().c_str(), 1);
  platform::enterProgram();
}
