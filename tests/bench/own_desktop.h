// A desktop for the length of a measurement. Made first of all in main.
#pragma once

#include <stdlib.h>

#include "tests/support/scratch_folder.h"

class OwnDesktop {
 public:
  OwnDesktop() { setenv("QUORVANTA_DESKTOP", folder_.path().c_str(), 1); }

 private:
  const ScratchFolder folder_{"bench"};
};
