// Ending a send or receive because the person leaves, hangs up or changes the profile.
#pragma once

#include "platform/kernel/types.h"

bool AskStopMailCheck();  // False: one runs, and the person wants it to go on
void stopTransfer();      // waits for its end while the windows stay alive
