// Texts in files of other programs: UTF-8 where they can be read as that, else Windows-1252.
#pragma once

#include <string>

#include "platform/classlib/classlib.h"
#include "platform/kernel/characters.h"
#include "platform/kernel/unicode.h"
#include "platform/kernel/windows1252.h"

inline std::string foreignText(std::string text) {
  if (!platform::isUtf8(text)) return platform::fromWindows1252(text);
  if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
  return text;
}

// One value of a record, no longer than anybody writes it. Without line ends, which would begin a
// header line in somebody's mail.
inline CString fieldText(std::string_view text) {
  constexpr std::size_t longest = 4000;
  std::string line(platform::cutToSize(foreignText(std::string(text)), longest));
  for (char& character : line)
    if (static_cast<unsigned char>(character) < ' ') character = ' ';
  return CString(line).Trim();
}
