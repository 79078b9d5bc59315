// Texts in files of other programs: Windows-1252, or UTF-8 where they can be read as that.
#pragma once

#include <string>

#include "platform/classlib/classlib.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/utf8.h"

inline std::string AnsiText(std::string text) {
  for (std::size_t at = 0; at < text.size();)
    if (platform::nextUtf8(text, at) >= platform::invalidUtf8) return text;
  if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
  return platform::fromUtf8(text);
}

// One value of a record. Without line ends, which would begin a header line in somebody's mail.
inline CString FieldText(std::string_view text) {
  std::string line = AnsiText(std::string(text));
  for (char& character : line)
    if (static_cast<unsigned char>(character) < ' ') character = ' ';
  return CString(line).Trim();
}
