// What the fuzz targets share: a desktop of their own, which stays for the whole run.
#pragma once

#include <stdlib.h>

#include "platform/kernel/processes/host_environment.h"
#include "platform/kernel/processes/processes.h"
#include "tests/support/scratch_folder.h"

// Call it once, before anything else of the suite.
inline void startOnOwnDesktop() {
  static const ScratchFolder folder("fuzz");
  platform::setHostVariable("QUORVANTA_DESKTOP", folder.path());
  platform::enterProgram();
}
