// The end of the session for this program alone.
#pragma once

namespace platform {

// The host's session ends: this program's windows are asked and told as at the end of Windows,
// then their threads get WM_QUIT. Nobody can refuse. Not for a thread that owns windows.
void endOwnProgram();

}  // namespace platform
