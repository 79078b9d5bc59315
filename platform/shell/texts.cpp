/*
 * Turns a count of bytes into a short text with its unit and copies it into the caller's buffer,
 * narrow or wide.
 */
#include "platform/shell/texts.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string>

namespace {

std::string byteSize(LONGLONG bytes) {
  if (bytes < 1024) return std::to_string(bytes) + " bytes";
  static constexpr const char* units[] = {"KB", "MB", "GB", "TB", "PB", "EB"};
  const char* const* unit = units;
  // Stops below 1024 * 1024, so that the last division by 1024 still has a remainder for the
  // digits behind the point: 1300 gives 1 and 276 * 100 / 1024 = 26, thus "1.26 KB".
  while (bytes >= 1024 * 1024) {
    bytes /= 1024;
    ++unit;
  }
  const int whole = static_cast<int>(bytes / 1024);
  const int hundredths = static_cast<int>(bytes % 1024 * 100 / 1024);
  char text[32];
  if (whole >= 100) {
    std::snprintf(text, sizeof text, "%d %s", whole, *unit);
  } else if (whole >= 10) {
    std::snprintf(text, sizeof text, "%d.%d %s", whole, hundredths / 10, *unit);
  } else {
    std::snprintf(text, sizeof text, "%d.%02d %s", whole, hundredths, *unit);
  }
  return text;
}

template <class Character>
Character* deliver(const std::string& text, Character* buffer, UINT size) {
  if (!buffer || size == 0) return buffer;
  // One place is kept for the terminator; a longer text is cut.
  const std::size_t length = std::min<std::size_t>(text.size(), size - 1);
  std::copy_n(text.begin(), length, buffer);
  buffer[length] = 0;
  return buffer;
}

}  // namespace

LPSTR StrFormatByteSizeA(DWORD bytes, LPSTR buffer, UINT size) {
  return deliver(byteSize(bytes), buffer, size);
}

LPWSTR StrFormatByteSizeW(LONGLONG bytes, LPWSTR buffer, UINT size) {
  return deliver(byteSize(bytes), buffer, size);
}
