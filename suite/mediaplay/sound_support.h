// Whether this computer can play the suite's sounds.
#pragma once

#include "platform/messages/messages.h"

// Installs what is missing; the answer holds for the life of the program.
bool hasSoundSupport();
// Whether the clip of a media window can begin now.
bool canPlay(HWND mediaWindow);
