#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/system.h"
#include "platform/kernel/utf8.h"

namespace platform {

std::string toUtf8(const std::string& text) {
  std::string result;
  result.reserve(text.size());
  for (const char character : text) {
    const char16_t code = toUnicode(character);
    if (code < 0x80) {
      result += static_cast<char>(code);
    } else if (code < 0x800) {
      result += static_cast<char>(0xC0 | code >> 6);
      result += static_cast<char>(0x80 | (code & 0x3F));
    } else {
      result += static_cast<char>(0xE0 | code >> 12);
      result += static_cast<char>(0x80 | (code >> 6 & 0x3F));
      result += static_cast<char>(0x80 | (code & 0x3F));
    }
  }
  return result;
}

char32_t nextUtf8(std::string_view text, std::size_t& position) {
  const auto byteAt = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
  const unsigned char first = byteAt(position++);
  if (first < 0x80) return first;
  const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
  char32_t code = first & (0x3F >> more);
  bool valid = first >= 0xC2 && first <= 0xF4 && position + more <= text.size();
  for (int i = 0; valid && i < more; ++i) {
    valid = (byteAt(position + i) & 0xC0) == 0x80;
    code = code << 6 | (byteAt(position + i) & 0x3F);
  }
  static constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};
  valid = valid && code >= smallest[more] && code <= 0x10FFFF && (code < 0xD800 || code > 0xDFFF);
  if (!valid) return invalidUtf8 + first;
  position += more;
  return code;
}

std::string fromUtf8(const std::string& text) {
  std::string result;
  result.reserve(text.size());
  for (std::size_t position = 0; position < text.size();)
    result += fromUnicode(nextUtf8(text, position));
  return result;
}

namespace {

// One code point as UTF-16, one or two units.
void appendUtf16(std::u16string& text, char32_t code) {
  if (code >= 0x10000) {
    text += static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10));
    text += static_cast<char16_t>(0xDC00 + ((code - 0x10000) & 0x3FF));
  } else {
    text += static_cast<char16_t>(code);
  }
}

std::u16string ansiToUtf16(std::string_view text) {
  std::u16string result(text.size(), u'\0');
  std::transform(text.begin(), text.end(), result.begin(), toUnicode);
  return result;
}

bool utf8ToUtf16(std::string_view text, std::u16string& result) {
  bool valid = true;
  for (std::size_t position = 0; position < text.size();) {
    const char32_t code = nextUtf8(text, position);
    valid = valid && code < invalidUtf8;
    appendUtf16(result, code < invalidUtf8 ? code : 0xFFFD);
  }
  return valid;
}

char32_t nextUtf16(std::u16string_view text, std::size_t& position) {
  const char16_t first = text[position++];
  if (first >= 0xD800 && first < 0xDC00 && position < text.size() && text[position] >= 0xDC00 &&
      text[position] < 0xE000)
    return 0x10000 + ((first - 0xD800u) << 10) + (text[position++] - 0xDC00u);
  return first >= 0xD800 && first < 0xE000 ? 0xFFFD : first;
}

void appendUtf8(std::string& text, char32_t code) {
  if (code < 0x80) {
    text += static_cast<char>(code);
    return;
  }
  const int more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
  static constexpr unsigned char marks[] = {0, 0xC0, 0xE0, 0xF0};
  text += static_cast<char>(marks[more] | code >> (6 * more));
  for (int i = more - 1; i >= 0; --i) text += static_cast<char>(0x80 | (code >> (6 * i) & 0x3F));
}

template <class Character>
int deliver(const std::basic_string<Character>& text, Character* buffer, int size) {
  const int needed = static_cast<int>(text.size());
  if (size == 0) return needed;
  if (!buffer || size < needed) {
    SetLastError(ERROR_INSUFFICIENT_BUFFER);
    return 0;
  }
  std::copy(text.begin(), text.end(), buffer);
  return needed;
}

template <class Character>
std::basic_string_view<Character> withClosingZero(const Character* text, int length) {
  if (length >= 0) return {text, static_cast<std::size_t>(length)};
  return {text, std::char_traits<Character>::length(text) + 1};
}

bool isKnown(UINT codePage) {
  return codePage == CP_ACP || codePage == CP_OEMCP || codePage == 1252 || codePage == CP_UTF8;
}

bool isLetter(char character) {
  // Letters without another case: sharp s, the ordinal signs, and the florin sign.
  static constexpr std::string_view caseless = "\xDF\xAA\xBA\x83\xB5";
  return lowerCase(character) != upperCase(character) ||
         caseless.find(character) != std::string_view::npos;
}

}  // namespace
}  // namespace platform

using namespace platform;

int MultiByteToWideChar(UINT codePage, DWORD flags, LPCSTR text, int length, LPWSTR buffer,
                        int size) {
  if (!text || length == 0 || size < 0 || !isKnown(codePage)) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return 0;
  }
  const std::string_view source = withClosingZero(text, length);
  if (codePage != CP_UTF8) return deliver(ansiToUtf16(source), buffer, size);
  std::u16string result;
  if (!utf8ToUtf16(source, result) && (flags & MB_ERR_INVALID_CHARS)) {
    SetLastError(ERROR_NO_UNICODE_TRANSLATION);
    return 0;
  }
  return deliver(result, buffer, size);
}

int WideCharToMultiByte(UINT codePage, DWORD, LPCWSTR text, int length, LPSTR buffer, int size,
                        LPCSTR replacement, LPBOOL replaced) {
  if (!text || length == 0 || size < 0 || !isKnown(codePage)) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return 0;
  }
  if (replaced) *replaced = FALSE;
  const std::u16string_view source = withClosingZero(text, length);
  std::string result;
  for (std::size_t position = 0; position < source.size();) {
    const char32_t code = nextUtf16(source, position);
    if (codePage == CP_UTF8) {
      appendUtf8(result, code);
      continue;
    }
    const char character = fromUnicode(code);
    const bool lost = character == '?' && code != '?';
    if (lost && replaced) *replaced = TRUE;
    result += lost && replacement ? *replacement : character;
  }
  return deliver(result, buffer, size);
}

int lstrlen(LPCSTR text) { return text ? static_cast<int>(std::strlen(text)) : 0; }

LPSTR lstrcpyn(LPSTR target, LPCSTR source, int size) {
  if (!target || !source || size <= 0) return nullptr;
  const std::size_t length = strnlen(source, static_cast<std::size_t>(size) - 1);
  std::memmove(target, source, length);
  target[length] = '\0';
  return target;
}

int lstrcmpi(LPCSTR first, LPCSTR second) {
  if (!first || !second) return (first ? 1 : 0) - (second ? 1 : 0);
  return compareIgnoringCase(first, second);
}

int _stricmp(const char* first, const char* second) { return strcasecmp(first, second); }
int _mbsicmp(const unsigned char* first, const unsigned char* second) {
  return compareIgnoringCase(reinterpret_cast<const char*>(first),
                             reinterpret_cast<const char*>(second));
}

namespace {

template <class Change>
LPSTR changeCase(LPSTR text, Change change) {
  if (IS_INTRESOURCE(text)) {
    const char character = static_cast<char>(reinterpret_cast<std::uintptr_t>(text));
    return reinterpret_cast<LPSTR>(
        static_cast<std::uintptr_t>(static_cast<unsigned char>(change(character))));
  }
  for (LPSTR position = text; *position; ++position) *position = change(*position);
  return text;
}

}  // namespace

LPSTR CharUpper(LPSTR text) {
  return changeCase(text, [](char character) { return upperCase(character); });
}
LPSTR CharLower(LPSTR text) {
  return changeCase(text, [](char character) { return lowerCase(character); });
}
DWORD CharUpperBuff(LPSTR text, DWORD length) {
  std::transform(text, text + length, text, [](char character) { return upperCase(character); });
  return length;
}
DWORD CharLowerBuff(LPSTR text, DWORD length) {
  std::transform(text, text + length, text, [](char character) { return lowerCase(character); });
  return length;
}

BOOL IsCharAlpha(CHAR character) { return isLetter(character); }
BOOL IsCharAlphaNumeric(CHAR character) {
  return isLetter(character) || (character >= '0' && character <= '9');
}

int MulDiv(int number, int numerator, int denominator) {
  if (denominator == 0) return -1;
  const std::int64_t product = std::int64_t{number} * numerator;
  const std::uint64_t size = static_cast<std::uint64_t>(product < 0 ? -product : product);
  const std::uint64_t divisor = static_cast<std::uint64_t>(std::abs(std::int64_t{denominator}));
  const std::uint64_t result = (size + divisor / 2) / divisor;
  if (result > 0x7FFFFFFF) return -1;
  return (product < 0) != (denominator < 0) ? -static_cast<int>(result) : static_cast<int>(result);
}
