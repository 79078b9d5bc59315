// Library-internal: numbers as scripts write them.
#pragma once

#include "platform/classlib/classlib.h"

namespace installdata {

// The number that the text begins with, 0 without one.
inline int numberOf(const CString& text) {
  return static_cast<int>(std::strtoll(text, nullptr, 10));
}

}  // namespace installdata
