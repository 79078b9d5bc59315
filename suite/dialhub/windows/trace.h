// Trace lines of the connection manager itself. They show in its own diagnostic window.
#pragma once

#include "platform/classlib/classlib.h"

// An empty source adds none.
void traceLine(const char* source, const CString& text);

template <class... Arguments>
void Trace(const char* source, const char* format, const Arguments&... arguments) {
  CString text;
  text.Format(format, arguments...);
  traceLine(source, text);
}
