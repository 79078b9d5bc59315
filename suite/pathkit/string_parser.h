// Small changes to texts.
#pragma once

#include "platform/classlib/classlib.h"

class EXPORTED CStringParser {
 public:
  // What a command such as [open("http://example.org/")] opens. 0 and an empty text for others.
  static BOOL GetDDEOpenCommand(const char* command, char* out, int size);
  // One character at most.
  static void TrimLeft(CString& text, char c);
  static void TrimRight(CString& text, char c);
  // Each gives the number of places. The buffer must hold the result.
  static int ReplaceToken(char* text, const char* token, const char* replacement);
  static int ReplaceToken(CString& text, const char* token, const char* replacement);
  static int RemoveToken(char* text, const char* token);
};
