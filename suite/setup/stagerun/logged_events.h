// What the install log of a script tells of its earlier runs.
#pragma once

#include <vector>

#include "suite/basekit/basekit.h"

struct LoggedEvent {
  DWORD code = 0;
  CString text;
  ULONGLONG place = 0;  // of its line in the log
};

// False without a log.
bool readLoggedEvents(const char* log, std::vector<LoggedEvent>& events);
// In one go. False, and the log as it was, when that can't be done.
bool rewriteLoggedEvents(const char* log, const std::vector<LoggedEvent>& events);

// For a new installation over an earlier one: what is still there of it stays in the log, since
// files that needn't be copied again aren't logged again.
void forgetWhatIsGone(const char* log);
