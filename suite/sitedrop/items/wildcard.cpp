#include "suite/sitedrop/items/wildcard.h"

bool MatchesPattern(const CString& name, const CString& pattern) {
  if (pattern == "*.*") return true;
  CString text = name, wanted = pattern;
  text.MakeLower();
  wanted.MakeLower();
  int at = 0, in = 0, star = -1, starAt = 0;
  while (at < text.GetLength()) {
    if (in < wanted.GetLength() && wanted[in] == '*') {
      star = in++;
      starAt = at;
    } else if (in < wanted.GetLength() && (wanted[in] == '?' || wanted[in] == text[at])) {
      ++in, ++at;
    } else if (star >= 0) {
      in = star + 1;
      at = ++starAt;
    } else {
      return false;
    }
  }
  while (in < wanted.GetLength() && wanted[in] == '*') ++in;
  return in == wanted.GetLength();
}
