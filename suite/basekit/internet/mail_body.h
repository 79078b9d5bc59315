// A mail body as a plain text file, and its cutting into lines that every mail server takes.
#pragma once

#include "platform/classlib/classlib.h"

// The body's lines, each of at most 60 characters and the line end.
class EXPORTED CMailBody {
 public:
  CStringArray& GetMailBody() { return m_lines; }
  void BrakeMailStream(const char* text);
  // Adds the lines to the end of `out`.
  void MakeMailStream(CString& out) const;

 private:
  void WrapLine(const CString& line);

  CStringArray m_lines;
};

// 0, the cause of a failed open, 13 for an empty file, or the system error of a failed read.
EXPORTED LONG ReadMailBody(const char* path, CString& text);
// 0 or a system error. A read-only file is made writable.
[[nodiscard]] EXPORTED LONG WriteMailBody(const char* path, const CString& text);
