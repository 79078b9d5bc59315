#include "suite/sitedrop/items/wildcard.h"

#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"

bool matchesPattern(const CString& name, const CString& pattern) {
  if (pattern == "*.*") return true;
  const std::u32string text = platform::toUtf32(platform::foldCase(name.view()));
  const std::u32string wanted = platform::toUtf32(platform::foldCase(pattern.view()));
  constexpr std::size_t none = std::u32string::npos;
  std::size_t at = 0, in = 0, star = none, starAt = 0;
  while (at < text.size()) {
    if (in < wanted.size() && wanted[in] == '*') {
      star = in++;
      starAt = at;
    } else if (in < wanted.size() && (wanted[in] == '?' || wanted[in] == text[at])) {
      ++in, ++at;
    } else if (star != none) {
      in = star + 1;
      at = ++starAt;
    } else {
      return false;
    }
  }
  while (in < wanted.size() && wanted[in] == '*') ++in;
  return in == wanted.size();
}
