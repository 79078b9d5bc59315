/*
 * Converts whole texts between Windows-1252 and UTF-8, one character at a time, on top of the
 * header's overloads for single characters.
 */
#include "platform/kernel/windows1252.h"

#include "platform/kernel/unicode.h"

namespace platform {

std::string fromWindows1252(std::string_view bytes) {
  std::string result;
  result.reserve(bytes.size());
  for (const char byte : bytes) appendCode(result, fromWindows1252(byte));
  return result;
}

std::string toWindows1252(std::string_view text) {
  std::string result;
  result.reserve(text.size());
  for (std::size_t position = 0; position < text.size();)
    result += toWindows1252(nextCode(text, position));
  return result;
}

bool fitsWindows1252(std::string_view text) {
  for (std::size_t position = 0; position < text.size();) {
    const char32_t code = nextCode(text, position);
    // "?" is also the answer for what doesn't fit, so a real "?" in the text has to pass first.
    if (code != U'?' && toWindows1252(code) == '?') return false;
  }
  return true;
}

}  // namespace platform
