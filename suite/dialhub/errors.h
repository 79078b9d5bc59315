// What goes wrong inside the connection manager, on its way to whoever called.
#pragma once

#include "platform/classlib/classlib.h"

// Thrown by value; carries the result that the caller gets.
class CCMException : public CException {
 public:
  static constexpr int silent = -1;

  CCMException(HRESULT callersResult, int textId, DWORD dialUpError = 0)
      : CException(FALSE), result(callersResult), stringId(textId), rasError(dialUpError) {}
  CCMException(HRESULT callersResult, const CString& message, DWORD dialUpError = 0)
      : CException(FALSE), result(callersResult), rasError(dialUpError), text(message) {}

  HRESULT result;
  int stringId = 0;  // 0: the text
  DWORD rasError;    // 0: none
  CString text;
};

// Traces the error under the source; with `showBox` the user sees it too.
void report(const CCMException& error, bool showBox, const char* source);
CString messageOf(const CCMException& error);
