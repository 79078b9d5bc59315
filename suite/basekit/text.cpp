#include "suite/basekit/text.h"

int StringToStringArray(const CString& text, CStringArray& pieces, char separator) {
  if (text.IsEmpty()) return 0;
  int start = 0;
  for (int end = text.Find(separator); end >= 0; end = text.Find(separator, start)) {
    pieces.Add(text.Mid(start, end - start));
    start = end + 1;
  }
  pieces.Add(text.Mid(start));
  return static_cast<int>(pieces.GetSize());
}
