// Who is active: programs wish it for their windows, the host decides it for the whole screen. It
// takes its time to answer and may refuse; in the end its word holds. On the screen thread.
#pragma once

#include "platform/kernel/types.h"

namespace platform {

void watchHostActivation();
void viewActivated(HWND view);  // the host gave it the keyboard
void compareActivation();       // from any thread: soon look who is active in truth

}  // namespace platform
