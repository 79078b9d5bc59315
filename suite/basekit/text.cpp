/*
 * Splits a text at a separator and shortens texts to a number of bytes.
 */
#include "suite/basekit/text.h"

#include "platform/kernel/characters.h"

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

CString cutToSize(const CString& text, int size) {
  return CString(platform::cutToSize(text.view(), static_cast<std::size_t>(size)));
}

CString cutFromEnd(const CString& text, int size) {
  const std::string_view whole = text.view();
  const auto room = static_cast<std::size_t>(size);
  if (whole.size() <= room) return text;
  // The index asked about is the last byte that doesn't fit. Of 10 one-byte characters with room
  // for 4 it is 5, so the bytes 6 to 9 remain.
  return CString(whole.substr(platform::nextCharacter(whole, whole.size() - room - 1)));
}
