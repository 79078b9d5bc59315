// Text of the layer is Windows-1252, one byte a character: letter case, and the way to and from
// Unicode.
#pragma once

#include <algorithm>
#include <array>
#include <string>
#include <string_view>

namespace platform {

constexpr char lowerCase(char character) {
  const auto byte = static_cast<unsigned char>(character);
  if (byte >= 'A' && byte <= 'Z') return static_cast<char>(byte + 32);
  if (byte < 0x80) return character;
  // 0xC4 becomes 0xE4. 0xD7 lies among the capitals but is the multiplication sign, so it stays.
  if (byte >= 0xC0 && byte <= 0xDE && byte != 0xD7) return static_cast<char>(byte + 32);
  // These three lie 16 below their small letters: 0x8A becomes 0x9A.
  if (byte == 0x8A || byte == 0x8C || byte == 0x8E) return static_cast<char>(byte + 16);
  return byte == 0x9F ? '\xFF' : character;
}

// The way back from lowerCase. 0xDF stays as it is, having no capital in the code page, and so
// does the division sign 0xF7.
constexpr char upperCase(char character) {
  const auto byte = static_cast<unsigned char>(character);
  if (byte >= 'a' && byte <= 'z') return static_cast<char>(byte - 32);
  if (byte < 0x80) return character;
  if (byte >= 0xE0 && byte <= 0xFE && byte != 0xF7) return static_cast<char>(byte - 32);
  if (byte == 0x9A || byte == 0x9C || byte == 0x9E) return static_cast<char>(byte - 16);
  return byte == 0xFF ? '\x9F' : character;
}

// One byte becomes one byte, so lengths and positions found in the result fit the original text
// too.
inline std::string lowerCase(std::string_view text) {
  std::string result(text);
  for (char& character : result) character = lowerCase(character);
  return result;
}

inline std::string upperCase(std::string_view text) {
  std::string result(text);
  for (char& character : result) character = upperCase(character);
  return result;
}

// Below, at or above 0, without regard to letter case.
constexpr int compareIgnoringCase(std::string_view first, std::string_view second) {
  const std::size_t shared = std::min(first.size(), second.size());
  for (std::size_t i = 0; i < shared; ++i) {
    // Compared as unsigned, or letters from 0x80 up would come before ASCII where char is signed.
    const auto one = static_cast<unsigned char>(lowerCase(first[i]));
    const auto other = static_cast<unsigned char>(lowerCase(second[i]));
    if (one != other) return one < other ? -1 : 1;
  }
  // With equal beginnings the shorter text comes first: "ab" before "ABC".
  return first.size() == second.size() ? 0 : first.size() < second.size() ? -1 : 1;
}

constexpr bool equalIgnoringCase(std::string_view first, std::string_view second) {
  // Different lengths answer at once, without a look at the letters.
  return first.size() == second.size() && compareIgnoringCase(first, second) == 0;
}

// An order for sorted containers; keys that differ only in letter case count as one, so "Path"
// finds "PATH".
struct IgnoringCase {
  bool operator()(std::string_view first, std::string_view second) const {
    return compareIgnoringCase(first, second) < 0;
  }
};

// The characters 0x80 to 0x9F; the five that the code page leaves out map to themselves.
inline constexpr std::array<char16_t, 32> ansiSpecials = {
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

constexpr char16_t toUnicode(char character) {
  const auto byte = static_cast<unsigned char>(character);
  // Outside 0x80 to 0x9F the code page has Unicode's own numbers. 0x80 itself gives 0x20AC, the
  // first entry.
  return byte >= 0x80 && byte < 0xA0 ? ansiSpecials[byte - 0x80u] : byte;
}

// What the code page can't say becomes "?".
constexpr char fromUnicode(char32_t character) {
  if (character < 0x80 || (character >= 0xA0 && character <= 0xFF))
    return static_cast<char>(character);
  // Goes from value to index: 0x20AC at index 0 gives 0x80. 0x0081 is in the table and maps to
  // itself, but 0x0080 isn't and becomes "?".
  for (std::size_t i = 0; i < ansiSpecials.size(); ++i)
    if (ansiSpecials[i] == character) return static_cast<char>(0x80 + i);
  return '?';
}

}  // namespace platform
