// The code page of files, servers and formats that know no Unicode: one byte a letter.
#pragma once

#include <array>
#include <string>
#include <string_view>

namespace platform {

// The bytes 0x80 to 0x9F; the five that the code page leaves out stand for themselves.
inline constexpr std::array<char16_t, 32> windows1252Specials = {
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

constexpr char16_t fromWindows1252(char character) {
  const auto byte = static_cast<unsigned char>(character);
  return byte >= 0x80 && byte < 0xA0 ? windows1252Specials[byte - 0x80u] : byte;
}

// What the code page can't say becomes "?".
constexpr char toWindows1252(char32_t code) {
  if (code < 0x80 || (code >= 0xA0 && code <= 0xFF)) return static_cast<char>(code);
  for (std::size_t i = 0; i < windows1252Specials.size(); ++i)
    if (windows1252Specials[i] == code) return static_cast<char>(0x80 + i);
  return '?';
}

// Whole texts, between the code page and the layer's own UTF-8.
std::string fromWindows1252(std::string_view bytes);
std::string toWindows1252(std::string_view text);
bool fitsWindows1252(std::string_view text);

}  // namespace platform
