// Texts in files of other programs: Windows-1252, or UTF-8 where they can be read as that.
#pragma once

#include <string>

#include "platform/kernel/files/files.h"
#include "platform/kernel/utf8.h"

inline std::string AnsiText(std::string text) {
  for (std::size_t at = 0; at < text.size();)
    if (platform::nextUtf8(text, at) >= platform::invalidUtf8) return text;
  if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
  return platform::fromUtf8(text);
}
