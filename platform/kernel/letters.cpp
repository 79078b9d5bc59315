/*
 * Changes and compares letters of UTF-8 texts by ICU's rules for single characters. The three text
 * functions share `changed`, which rewrites a copy in place and so lets a letter change only
 * within its number of bytes. nextFolded applies the same rule to comparing, so that foldCase and
 * compareLettersIgnoringCase agree on which texts are the same.
 */
#include "platform/kernel/letters.h"

#include <unicode/uchar.h>

#include "platform/kernel/unicode.h"

namespace platform {
namespace {

UChar32 asIcu(char32_t code) { return static_cast<UChar32>(code); }
char32_t foldCase(char32_t code) {
  return static_cast<char32_t>(u_foldCase(asIcu(code), U_FOLD_CASE_DEFAULT));
}

int sizeOf(char32_t code) { return code < 0x80 ? 1 : code < 0x800 ? 2 : code < 0x10000 ? 3 : 4; }

// Nearly all that is searched is ASCII, and there may be megabytes of it.
template <class Change>
std::string changed(std::string_view text, char (*changeAscii)(char), const Change& change) {
  std::string result(text);
  for (std::size_t position = 0; position < text.size();) {
    if (!(text[position] & 0x80)) {
      result[position] = changeAscii(text[position]);
      ++position;
      continue;
    }
    const std::size_t start = position;
    const char32_t code = nextUtf8(text, position);
    // Codes from invalidUtf8 on are not given to ICU and stay as they are.
    const char32_t other = code < invalidUtf8 ? change(code) : code;
    // "é" and "É" both take two bytes, so one can replace the other; "ı" takes two and its capital
    // "I" one, so it stays.
    if (other == code || sizeOf(other) != sizeOf(code)) continue;
    std::string letter;
    appendCode(letter, other);
    letter.copy(&result[start], letter.size());
  }
  return result;
}

char32_t nextFolded(std::string_view text, std::size_t& position) {
  const char32_t code = nextUtf8(text, position);
  const char32_t folded = code < invalidUtf8 ? foldCase(code) : code;
  return sizeOf(folded) == sizeOf(code) ? folded : code;
}

}  // namespace

char32_t lowerCase(char32_t code) { return static_cast<char32_t>(u_tolower(asIcu(code))); }
char32_t upperCase(char32_t code) { return static_cast<char32_t>(u_toupper(asIcu(code))); }

bool isLetter(char32_t code) { return U_GET_GC_MASK(asIcu(code)) & (U_GC_L_MASK | U_GC_M_MASK); }
bool isLetterOrDigit(char32_t code) { return isLetter(code) || u_isdigit(asIcu(code)); }

std::string lowerCase(std::string_view text) {
  // The forms for a byte and for a code share a name; the lambda settles which one is meant.
  return changed(text, lowerCase, [](char32_t code) { return lowerCase(code); });
}
std::string upperCase(std::string_view text) {
  return changed(text, upperCase, [](char32_t code) { return upperCase(code); });
}
std::string foldCase(std::string_view text) {
  return changed(text, lowerCase, [](char32_t code) { return foldCase(code); });
}

int compareLettersIgnoringCase(std::string_view first, std::string_view second) {
  std::size_t here = 0, there = 0;
  while (here < first.size() && there < second.size()) {
    const char32_t one = nextFolded(first, here), other = nextFolded(second, there);
    if (one != other) return one < other ? -1 : 1;
  }
  // At least one text has ended here: 1 if only the first has letters left, -1 if only the second,
  // 0 if neither.
  return (here < first.size()) - (there < second.size());
}

}  // namespace platform
