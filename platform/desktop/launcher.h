// Brings a program to its desktop, and starts the desktop program where none runs.
#pragma once

#include "platform/desktop/channel.h"
#include "platform/kernel/files/host_file.h"

namespace platform {

struct DesktopConnection {
  Descriptor socket;  // none: no desktop can be reached
  ProgramNumber ownNumber = 0;
};
// Several programs may do this at once; one desktop comes of it.
DesktopConnection connectToDesktop();

}  // namespace platform
