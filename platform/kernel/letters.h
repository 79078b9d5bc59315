// Letters and their case, in every script.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

namespace platform {

// Of a byte alone only ASCII is known.
constexpr char lowerCase(char character) {
  return character >= 'A' && character <= 'Z' ? static_cast<char>(character + 32) : character;
}
constexpr char upperCase(char character) {
  return character >= 'a' && character <= 'z' ? static_cast<char>(character - 32) : character;
}

char32_t lowerCase(char32_t code);
char32_t upperCase(char32_t code);
// Letters and the marks that stand on them.
bool isLetter(char32_t code);
bool isLetterOrDigit(char32_t code);

// Texts keep their size, so that places in the result are places in the text: a letter whose other
// case takes another number of bytes stays as it is.
std::string lowerCase(std::string_view text);
std::string upperCase(std::string_view text);
// One spelling for all that differ in case only: for keys and for finding.
std::string foldCase(std::string_view text);

// The rest of two texts from the first letter beyond ASCII on.
int compareLettersIgnoringCase(std::string_view first, std::string_view second);

// Below, at or above 0, without regard to letter case.
inline int compareIgnoringCase(std::string_view first, std::string_view second) {
  const std::size_t shared = std::min(first.size(), second.size());
  for (std::size_t i = 0; i < shared; ++i) {
    const char one = lowerCase(first[i]), other = lowerCase(second[i]);
    if ((one | other) & 0x80) return compareLettersIgnoringCase(first.substr(i), second.substr(i));
    if (one != other) return one < other ? -1 : 1;
  }
  return first.size() == second.size() ? 0 : first.size() < second.size() ? -1 : 1;
}

inline bool equalIgnoringCase(std::string_view first, std::string_view second) {
  return first.size() == second.size() && compareIgnoringCase(first, second) == 0;
}

inline bool beginsIgnoringCase(std::string_view text, std::string_view beginning) {
  return equalIgnoringCase(text.substr(0, beginning.size()), beginning);
}

struct IgnoringCase {
  bool operator()(std::string_view first, std::string_view second) const {
    return compareIgnoringCase(first, second) < 0;
  }
};

}  // namespace platform
