#include "suite/dockbar/links/record_text.h"

namespace {

constexpr char comma[] = "%2C";

// How long "%", "25" any number of times and "2C" are at this place; 0: something else stands here.
int lengthOfCode(const CString& text, int at) {
  if (text[at] != '%') return 0;
  int end = at + 1;
  while (text.Mid(end, 2) == "25") end += 2;
  return text.Mid(end, 2) == "2C" ? end + 2 - at : 0;
}

}  // namespace

CString encodeField(const CString& text) {
  CString result;
  for (int i = 0; i < text.GetLength(); ++i) {
    if (text[i] == ',') {
      result += comma;
    } else {
      result += text[i];
      if (lengthOfCode(text, i) > 0) result += "25";
    }
  }
  return result;
}

CString decodeField(const CString& text) {
  CString result;
  for (int i = 0; i < text.GetLength(); ++i) {
    const int length = lengthOfCode(text, i);
    if (length == 3) {
      result += ',';
      i += 2;
    } else {
      result += text[i];
      if (length > 3) i += 2;
    }
  }
  return result;
}
