// The end of the session for this program alone. Not for a thread that owns windows.
#pragma once

namespace platform {

// False: one of this program's windows wants to go on.
bool askOwnWindows();
// The windows are told that the session ends, then their threads get WM_QUIT. Nobody can refuse.
void endOwnProgram();

}  // namespace platform
