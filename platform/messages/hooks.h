// Hooks of the program's threads: procedures that see messages, input and windows first.
#pragma once

#include "platform/messages/send.h"

namespace platform {

// The keyboard or mouse hook took the message away.
bool inputRefused(const MSG& message, bool removed);

}  // namespace platform
