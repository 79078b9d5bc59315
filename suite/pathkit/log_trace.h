// The suite's log of what its components did.
#pragma once

#include "platform/classlib/classlib.h"

// One file for all programs, "Quorvanta.log" in the temporary folder. Off unless the registry
// switches it on ("Write To Log", "Log Priority"). No secrets, please.
class EXPORTED CLogTrace {
 public:
  static void Trace(int priority, const char* text);
  template <class... Arguments>
  static void sTrace(int priority, const char* format, const Arguments&... arguments) {
    if (!IsWanted(priority)) return;
    CString text;
    text.Format(format, arguments...);
    Trace(priority, text);
  }
  // Leaves about the last `keep` bytes of a log longer than `limit`: from the first marker in them
  // on, or else from the first whole line. TRUE when it cut.
  static BOOL TruncateLog(DWORD limit, DWORD keep, const char* marker);

 private:
  static bool IsWanted(int priority);
};

// Logs that a function is entered and, whichever way, left.
class CLogTraceCall {
 public:
  explicit CLogTraceCall(const char* function) : m_pFunction(function) {
    CLogTrace::sTrace(1, "Entering %s", function);
  }
  ~CLogTraceCall() { CLogTrace::sTrace(1, "Leaving %s", m_pFunction); }
  CLogTraceCall(const CLogTraceCall&) = delete;
  CLogTraceCall& operator=(const CLogTraceCall&) = delete;

 private:
  const char* const m_pFunction;
};
