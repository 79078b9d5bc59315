// Library-internal, also for the journal: rows of text whose fields lie between separators.
#pragma once

#include <string_view>

#include "platform/classlib/classlib.h"

namespace accessbook {

// Takes the next field off the row. False when none is left; an empty last one counts.
class RowReader {
 public:
  RowReader(std::string_view row, char separator) : m_rest(row), m_separator(separator) {}
  bool next(std::string_view& field) {
    if (m_ended) return false;
    const std::size_t end = m_rest.find(m_separator);
    field = m_rest.substr(0, end);
    m_ended = end == std::string_view::npos;
    if (!m_ended) m_rest.remove_prefix(end + 1);
    return true;
  }

 private:
  std::string_view m_rest;
  char m_separator;
  bool m_ended = false;
};

// The number that the text begins with, 0 without one.
inline LONG numberOf(std::string_view text) {
  return static_cast<LONG>(std::strtoll(std::string(text).c_str(), nullptr, 10));
}

// A text that can't be taken for several fields or rows.
inline CString asField(const CString& text, char separator) {
  CString field = text;
  for (const char character : {separator, '\r', '\n'}) field.Replace(character, ' ');
  return field;
}

}  // namespace accessbook
