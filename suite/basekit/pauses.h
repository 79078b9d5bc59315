// For what comes again after a while: tips, reminders, renewals.
#pragma once

#include "platform/classlib/time.h"

namespace basekit {

// Also when that time is still to come: a clock that was wrong then puts nothing off for years.
inline bool hasPassed(CTimeSpan pause, CTime since) {
  const CTime now = CTime::GetCurrentTime();
  return since > now || now - since >= pause;
}

}  // namespace basekit
