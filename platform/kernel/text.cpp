/*
 * Converts between 8-bit text and UTF-16, and copies, compares and classifies 8-bit text; MulDiv
 * stands apart from these. Both conversions check their arguments, settle the source's length with
 * withClosingZero, convert the whole text in memory and leave the caller's buffer to deliver. They
 * report failure as 0 with the reason in SetLastError.
 */
#include "platform/kernel/characters.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/system.h"
#include "platform/kernel/unicode.h"
#include "platform/kernel/windows1252.h"

namespace platform {
namespace {

constexpr UINT windows1252 = 1252;

// Sizes count characters of the target type, not bytes. Size 0 only asks for the length and leaves
// the buffer alone; a buffer that is too small gets nothing at all. No closing zero is added here:
// it is there only if the text brought it along.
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

// Any negative length takes in the closing zero: "ab" gives 3 characters with -1, but 2 with
// length 2, and then the result has no zero either.
template <class Character>
std::basic_string_view<Character> withClosingZero(const Character* text, int length) {
  if (length >= 0) return {text, static_cast<std::size_t>(length)};
  return {text, std::char_traits<Character>::length(text) + 1};
}

bool isUnicode(UINT codePage) {
  return codePage == CP_ACP || codePage == CP_OEMCP || codePage == CP_UTF8;
}

bool isKnown(UINT codePage) { return isUnicode(codePage) || codePage == windows1252; }

// Of a letter beyond ASCII a single byte tells only that it is part of one.
bool isPartOfLetter(char byte) {
  return lowerCase(byte) != upperCase(byte) || static_cast<unsigned char>(byte) >= 0x80;
}

}  // namespace
}  // namespace platform

using namespace platform;

UINT GetACP() { return CP_UTF8; }

int MultiByteToWideChar(UINT codePage, DWORD flags, LPCSTR text, int length, LPWSTR buffer,
                        int size) {
  if (!text || length == 0 || size < 0 || !isKnown(codePage)) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return 0;
  }
  const std::string_view source = withClosingZero(text, length);
  // Returns ahead of the flag check, so MB_ERR_INVALID_CHARS matters only for the Unicode code
  // pages.
  if (codePage == windows1252) return deliver(toUtf16(fromWindows1252(source)), buffer, size);
  if ((flags & MB_ERR_INVALID_CHARS) && !isUtf8(source)) {
    SetLastError(ERROR_NO_UNICODE_TRANSLATION);
    return 0;
  }
  return deliver(toUtf16(source), buffer, size);
}

int WideCharToMultiByte(UINT codePage, DWORD, LPCWSTR text, int length, LPSTR buffer, int size,
                        LPCSTR replacement, LPBOOL replaced) {
  if (!text || length == 0 || size < 0 || !isKnown(codePage)) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return 0;
  }
  if (replaced) *replaced = FALSE;
  const std::string unicode = fromUtf16(withClosingZero(text, length));
  // UTF-8 can hold every letter, so `replacement` isn't used and `replaced` stays FALSE.
  if (isUnicode(codePage)) return deliver(unicode, buffer, size);
  std::string result;
  for (std::size_t position = 0; position < unicode.size();) {
    const char32_t code = nextCode(unicode, position);
    const char character = toWindows1252(code);
    // A question mark stands for a letter that 1252 lacks, unless the source itself had one.
    const bool lost = character == '?' && code != '?';
    if (lost && replaced) *replaced = TRUE;
    // Only the first byte of `replacement` is used.
    result += lost && replacement ? *replacement : character;
  }
  return deliver(result, buffer, size);
}

int lstrlen(LPCSTR text) { return text ? static_cast<int>(std::strlen(text)) : 0; }

LPSTR lstrcpyn(LPSTR target, LPCSTR source, int size) {
  if (!target || !source || size <= 0) return nullptr;
  // One byte is kept back for the zero. The search stops at that limit, so a longer source needs
  // no zero of its own.
  std::size_t length = strnlen(source, static_cast<std::size_t>(size) - 1);
  // Tells the bytes that continue a UTF-8 letter. For "aé" (61 C3 A9) and size 3 the length is 2,
  // which ends on C3 while A9 still follows: the cut would split the letter. cutToSize then gets
  // up to three bytes more, enough for the longest letter, and settles the length.
  const auto isPart = [&](std::size_t at) { return (source[at] & 0xC0) == 0x80; };
  // Callers cut a part out of an unfinished buffer as well: look on only where a letter does.
  if (length > 0 && source[length - 1] & 0x80 && isPart(length))
    length = cutToSize({source, length + strnlen(source + length, 3)}, length).size();
  // Source and target may overlap.
  std::memmove(target, source, length);
  target[length] = '\0';
  return target;
}

// Null sorts before any text, and two nulls are equal.
int lstrcmpi(LPCSTR first, LPCSTR second) {
  if (!first || !second) return (first ? 1 : 0) - (second ? 1 : 0);
  return compareIgnoringCase(first, second);
}

int _stricmp(const char* first, const char* second) { return strcasecmp(first, second); }

namespace {

template <class Change>
LPSTR changeCase(LPSTR text, Change change) {
  if (IS_INTRESOURCE(text)) {
    const char character = static_cast<char>(reinterpret_cast<std::uintptr_t>(text));
    return reinterpret_cast<LPSTR>(
        static_cast<std::uintptr_t>(static_cast<unsigned char>(change(character))));
  }
  const std::string changed = change(std::string_view(text));
  changed.copy(text, changed.size());
  return text;
}

}  // namespace

// Writes back at most `length` bytes and adds no zero; zeros inside the text don't end it.
DWORD CharUpperBuff(LPSTR text, DWORD length) {
  upperCase(std::string_view(text, length)).copy(text, length);
  return length;
}
DWORD CharLowerBuff(LPSTR text, DWORD length) {
  lowerCase(std::string_view(text, length)).copy(text, length);
  return length;
}

BOOL IsCharAlpha(CHAR character) { return isPartOfLetter(character); }
BOOL IsCharAlphaNumeric(CHAR character) {
  return isPartOfLetter(character) || (character >= '0' && character <= '9');
}

int MulDiv(int number, int numerator, int denominator) {
  if (denominator == 0) return -1;
  // Two 32-bit factors reach at most 2^62, so the product fits. Magnitudes are divided and the
  // sign is put back at the end.
  const std::int64_t product = std::int64_t{number} * numerator;
  const std::uint64_t size = static_cast<std::uint64_t>(product < 0 ? -product : product);
  const std::uint64_t divisor = static_cast<std::uint64_t>(std::abs(std::int64_t{denominator}));
  // Half the divisor is added before the division: 5 * 1 / 2 gives (5 + 1) / 2 = 3, and -5 gives
  // -3.
  const std::uint64_t result = (size + divisor / 2) / divisor;
  // The same limit holds for negative results, so -2147483648 comes out as -1 too.
  if (result > 0x7FFFFFFF) return -1;
  return (product < 0) != (denominator < 0) ? -static_cast<int>(result) : static_cast<int>(result);
}
