// Between 16-bit and 8-bit text.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/com/com.h"

class EXPORTED CStringConvert {
 public:
  // The caller frees it with `::operator delete(text)`. Null for null.
  static char* ToMBS(const WCHAR* text);
  // The caller frees it with SysFreeString. Null for null.
  static BSTR ToBSTR(const char* text);
};
