// Which programs run on this desktop: a small file for each in the session's folder. One that a
// killed program left behind is known by the process's starting time and ignored.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/kernel/types.h"

namespace platform {

struct ProgramRecord {
  DWORD id = 0;
  ULONGLONG startTime = 0;  // tells apart two processes that got the same number
  std::string path;         // in Windows form
  std::optional<DWORD> exitCode = {};
};

void enterProgramTable(const std::string& path);
// The parent's word for a child that hasn't come so far yet.
void enterChild(DWORD processId, const std::string& path);
// The host keeps 8 bits of an exit code. A wider one stays in the table for the parent.
void leaveProgramTable(DWORD exitCode);
std::vector<ProgramRecord> runningPrograms();
std::optional<DWORD> takeExitCode(DWORD processId, ULONGLONG startTime);

struct ProcessStatus {
  DWORD parent = 0;
  ULONGLONG startTime = 0;
  bool ended = false;  // only its parent still has to hear of it
};
// Nothing: there is no such process.
std::optional<ProcessStatus> processStatus(DWORD processId);

}  // namespace platform
