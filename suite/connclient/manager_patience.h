// While it lives, this thread takes a connection manager that doesn't answer for one that isn't
// there. For windows, which would hang with it.
#pragma once

#include "platform/com/com.h"

class CManagerPatience : platform::CallPatience {
 public:
  CManagerPatience() : CallPatience(30'000) {}
};
