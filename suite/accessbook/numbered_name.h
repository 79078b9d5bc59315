// Library-internal: registry names that are counted: "Phone0", "Phone1" …
#pragma once

#include "platform/classlib/classlib.h"

namespace accessbook {

inline CString numbered(const char* name, int number) {
  return name + CString(std::to_string(number));
}

}  // namespace accessbook
