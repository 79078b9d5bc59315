// Text of the layer is UTF-8. Bytes that belong to no character can still come in (an old file, a
// server): they stay as they are and are read as Windows-1252.
#pragma once

#include <string>
#include <string_view>

namespace platform {

// Reads one code and moves `position` behind it.
char32_t nextCode(std::string_view text, std::size_t& position);
void appendCode(std::string& text, char32_t code);

// For those who must know: a byte that belongs to no character comes with this added to it.
inline constexpr char32_t invalidUtf8 = 0x110000;
char32_t nextUtf8(std::string_view text, std::size_t& position);
bool isAscii(std::string_view text);
bool isUtf8(std::string_view text);

// The same text for readers who take nothing but UTF-8.
std::string cleanUtf8(std::string_view text);

// With this in place of each line end: also of those, such as U+2028, that only some programs know.
// Where one sees a single line, the next may see two.
std::string withLineEnds(std::string_view text, std::string_view end);

std::u16string toUtf16(std::string_view text);
std::u32string toUtf32(std::string_view text);
std::string fromUtf16(std::u16string_view text);

}  // namespace platform
