/*
 * Reads and writes UTF-8 and converts it to and from UTF-16 and UTF-32. The loops rest on
 * nextUtf8, which takes one code and moves the position on; a bad byte comes back as invalidUtf8
 * plus that byte. nextCode reads such a byte as Windows-1252, so damaged text turns into letters
 * and not into an error, while isUtf8 reports it. appendCode is the way back to bytes.
 */
#include "platform/kernel/unicode.h"

#include <algorithm>

#include "platform/kernel/windows1252.h"

namespace platform {

// `position` must lie inside the text. It moves past the whole letter, or past a single byte if
// that is bad, so loops always get on.
char32_t nextUtf8(std::string_view text, std::size_t& position) {
  const auto byteAt = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
  const unsigned char first = byteAt(position++);
  if (first < 0x80) return first;
  const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
  // Strips the length mark from the first byte. E2 82 AC has two more bytes: 0x2, then 0x82, then
  // 0x20AC.
  char32_t code = first & (0x3F >> more);
  // C0 and C1 could only begin needlessly long forms, and bytes above F4 lead past 0x10FFFF. The
  // size check keeps the loop inside the text.
  bool valid = first >= 0xC2 && first <= 0xF4 && position + more <= text.size();
  for (int i = 0; valid && i < more; ++i) {
    valid = (byteAt(position + i) & 0xC0) == 0x80;
    code = code << 6 | (byteAt(position + i) & 0x3F);
  }
  // The smallest code for each count of further bytes: E0 80 80 decodes to 0, below 0x800, and is
  // refused. So are halves of UTF-16 pairs.
  static constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};
  valid = valid && code >= smallest[more] && code <= 0x10FFFF && (code < 0xD800 || code > 0xDFFF);
  if (!valid) return invalidUtf8 + first;
  position += more;
  return code;
}

char32_t nextCode(std::string_view text, std::size_t& position) {
  const char32_t code = nextUtf8(text, position);
  return code < invalidUtf8 ? code : fromWindows1252(static_cast<char>(code - invalidUtf8));
}

void appendCode(std::string& text, char32_t code) {
  if (code < 0x80) {
    text += static_cast<char>(code);
    return;
  }
  // What UTF-8 can't hold, such as half a UTF-16 pair, becomes the replacement character.
  if (code > 0x10FFFF || (code >= 0xD800 && code < 0xE000)) code = 0xFFFD;
  const int more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
  static constexpr unsigned char marks[] = {0, 0xC0, 0xE0, 0xF0};
  // 0xE9 needs one more byte: C0 | 3 gives C3, then 80 | 29 gives A9.
  text += static_cast<char>(marks[more] | code >> (6 * more));
  for (int i = more - 1; i >= 0; --i) text += static_cast<char>(0x80 | (code >> (6 * i) & 0x3F));
}

bool isAscii(std::string_view text) {
  return std::all_of(text.begin(), text.end(),
                     [](char byte) { return static_cast<unsigned char>(byte) < 0x80; });
}

bool isUtf8(std::string_view text) {
  for (std::size_t position = 0; position < text.size();)
    if (nextUtf8(text, position) >= invalidUtf8) return false;
  return true;
}

std::string cleanUtf8(std::string_view text) {
  if (isUtf8(text)) return std::string(text);
  std::string result;
  for (std::size_t position = 0; position < text.size();)
    appendCode(result, nextCode(text, position));
  return result;
}

std::string withLineEnds(std::string_view text, std::string_view end) {
  // The longer ones first.
  static constexpr std::string_view ends[] = {"\r\n", "\r",     "\n",     "\v",
                                              "\f",   "\u0085", "\u2028", "\u2029"};
  // A quick test of the first byte. C2 and E2 begin the three line ends beyond ASCII but other
  // letters too, so a hit is compared in full below.
  const auto mayEndLine = [](unsigned char byte) {
    return (byte >= '\n' && byte <= '\r') || byte == 0xC2 || byte == 0xE2;
  };
  std::string result;
  result.reserve(text.size());
  for (auto place = text.begin();;) {
    const auto next = std::find_if(place, text.end(), mayEndLine);
    result.append(place, next);
    if (next == text.end()) return result;
    const std::string_view rest(next, text.end());
    const auto* const found =
        std::ranges::find_if(ends, [&](std::string_view each) { return rest.starts_with(each); });
    const bool isEnd = found != std::end(ends);
    result += isEnd ? end : rest.substr(0, 1);
    // A "\r\n" is passed over as a whole and gives one line end, not two. After a false hit only
    // one byte is copied, and the search goes on behind it.
    place = next + (isEnd ? std::ssize(*found) : 1);
  }
}

std::u16string toUtf16(std::string_view text) {
  std::u16string result;
  result.reserve(text.size());
  for (std::size_t position = 0; position < text.size();) {
    const char32_t code = nextCode(text, position);
    // 0x1F600 less 0x10000 is 0xF600: its upper ten bits give D83D, its lower ten DE00.
    if (code >= 0x10000) {
      result += static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10));
      result += static_cast<char16_t>(0xDC00 + ((code - 0x10000) & 0x3FF));
    } else {
      result += static_cast<char16_t>(code);
    }
  }
  return result;
}

std::u32string toUtf32(std::string_view text) {
  std::u32string result;
  result.reserve(text.size());
  for (std::size_t position = 0; position < text.size();) result += nextCode(text, position);
  return result;
}

std::string fromUtf16(std::u16string_view text) {
  std::string result;
  result.reserve(text.size());
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char32_t first = text[i];
    // At the end a zero stands in, which never completes a pair; appendCode then replaces the lone
    // half.
    const char32_t second = i + 1 < text.size() ? text[i + 1] : u'\0';
    const bool isPair = first >= 0xD800 && first < 0xDC00 && second >= 0xDC00 && second < 0xE000;
    appendCode(result, isPair ? 0x10000 + ((first - 0xD800) << 10) + (second - 0xDC00) : first);
    i += isPair;
  }
  return result;
}

}  // namespace platform
