// The program's connection to the host's session manager.
#pragma once

namespace platform {

// Its file, to be watched, or -1. A broken one no longer ends the program by itself.
int sessionConnection();

}  // namespace platform
