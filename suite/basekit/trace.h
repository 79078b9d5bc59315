// Trace lines for those who look for a fault. No secrets, please: others can read them.
#pragma once

#include "platform/classlib/classlib.h"

// Opens the way to the connection manager's diagnostic window; every call needs its Destroy.
// The result is the main thread's number, 0 when the program has none yet.
EXPORTED UINT InitTraceTodialhubWindow();
EXPORTED void DestroyTraceTodialhubWindow();

namespace basekit {

EXPORTED void traceLine(const CString& text);
EXPORTED void traceToFile(DWORD level, const CString& text);

}  // namespace basekit

// One line in that window; nothing when it isn't there.
template <class... Arguments>
void _TRACE(const char* format, const Arguments&... arguments) {
  CString text;
  text.Format(format, arguments...);
  basekit::traceLine(text);
}

// Appends to OHTRACE.LOG beside the program when the debug level is at least `level`.
template <class... Arguments>
void OHTrace(DWORD level, const char* format, const Arguments&... arguments) {
  CString text;
  text.Format(format, arguments...);
  basekit::traceToFile(level, text);
}
