// Library-internal: texts in buffers of the caller's.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/kernel/characters.h"

namespace pathkit {

inline std::string_view viewOf(const char* text) { return text ? text : ""; }

// Cuts what is too long. The text may be a part of the buffer itself.
inline char* fill(char* buffer, std::string_view text, std::size_t size = MAX_PATH) {
  const std::size_t length = platform::cutToSize(text, size - 1).size();
  if (length) std::memmove(buffer, text.data(), length);
  buffer[length] = '\0';
  return buffer;
}

}  // namespace pathkit
