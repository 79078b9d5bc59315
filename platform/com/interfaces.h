// The interfaces that modules of this program have described, see wire.h.
#pragma once

#include "platform/com/wire.h"

namespace platform {

// Null: unknown, so it can't leave its thread.
const InterfaceDescription* findInterface(REFIID iid);

}  // namespace platform
