/*
 * Keeps one small text file for each program in the session's folder, named by its process id and
 * holding starting time, exit code and path. A program enters itself and leaves at its end; its
 * parent may enter it earlier and later collect an exit code too wide for the host. Process ids
 * are used again, so a record counts only if its starting time agrees with the one expected or the
 * one in /proc.
 */
#include "platform/kernel/modules/program_table.h"

#include <sys/stat.h>

#include <charconv>
#include <sstream>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/session.h"

namespace platform {
namespace {

// Exit codes are stored as unsigned values in 64 bits, so even 0xFFFFFFFF is written as 4294967295
// and can't be mistaken for this.
constexpr std::int64_t stillRunning = -1;

std::string tableFolder() { return sessionFile("run/programs"); }

std::string recordFile(DWORD processId) { return tableFolder() + "/" + std::to_string(processId); }

std::optional<ProgramRecord> readRecord(DWORD processId) {
  const auto content = readHostFile(recordFile(processId));
  if (!content) return {};
  ProgramRecord record;
  record.id = processId;
  std::istringstream in(*content);
  std::int64_t exitCode = stillRunning;
  // Exactly one blank is taken after the exit code, so the path begins right behind it, as
  // contentOf wrote it.
  if (!(in >> record.startTime >> exitCode) || in.get() != ' ') return {};
  if (exitCode != stillRunning) record.exitCode = static_cast<DWORD>(exitCode);
  // Reads up to a zero character, not a line's end, so a path with blanks or line breaks comes
  // back whole.
  std::getline(in, record.path, '\0');
  return record;
}

std::string contentOf(const ProgramRecord& record) {
  const std::int64_t exitCode = record.exitCode ? std::int64_t{*record.exitCode} : stillRunning;
  return std::to_string(record.startTime) + " " + std::to_string(exitCode) + " " + record.path;
}

bool writeRecord(const ProgramRecord& record) {
  return replaceHostFile(recordFile(record.id), contentOf(record), 0600);
}

ProgramRecord& ownRecord() {
  // Never destroyed, so that the program can still leave the table while static objects die.
  static ProgramRecord& record = *new ProgramRecord;
  return record;
}

}  // namespace

void enterProgramTable(const std::string& path) {
  ProgramRecord& own = ownRecord();
  own.id = static_cast<DWORD>(getpid());
  own.startTime = processStatus(own.id).value_or(ProcessStatus{}).startTime;
  own.path = path;
  mkdir(tableFolder().c_str(), 0700);
  writeRecord(own);
}

void enterChild(DWORD processId, const std::string& path) {
  const ULONGLONG startTime = processStatus(processId).value_or(ProcessStatus{}).startTime;
  mkdir(tableFolder().c_str(), 0700);
  // What the child itself has written counts more.
  createHostFile(recordFile(processId), contentOf({processId, startTime, path}), 0600);
}

void leaveProgramTable(DWORD exitCode) {
  ProgramRecord& own = ownRecord();
  // After a fork the child holds a copy of its parent's record; the differing id keeps it from
  // removing the parent's file. A program that never entered has id 0 and also stops here.
  if (own.id != static_cast<DWORD>(getpid())) return;
  // Exit code 3 reaches the parent through the host, so the file can go. 259 would arrive as 3
  // (259 modulo 256), so it is written down.
  if (exitCode <= 0xFF) {
    unlink(recordFile(own.id).c_str());
    return;
  }
  own.exitCode = exitCode;
  writeRecord(own);
}

std::vector<ProgramRecord> runningPrograms() {
  std::vector<ProgramRecord> programs;
  std::error_code error;
  for (const auto& entry : std::filesystem::directory_iterator(tableFolder(), error)) {
    const std::string name = entry.path().filename();
    DWORD id = 0;
    // The whole name must be a number; other files in the folder are passed over. A missing folder
    // gives an empty list.
    if (std::from_chars(name.data(), name.data() + name.size(), id).ptr !=
        name.data() + name.size())
      continue;
    const auto record = readRecord(id);
    const auto status = processStatus(id);
    if (record && status && !status->ended && status->startTime == record->startTime)
      programs.push_back(*record);
  }
  std::sort(programs.begin(), programs.end(), [](const ProgramRecord& a, const ProgramRecord& b) {
    // The id decides between programs that started in the same clock tick.
    return std::pair(a.startTime, a.id) < std::pair(b.startTime, b.id);
  });
  return programs;
}

std::optional<DWORD> takeExitCode(DWORD processId, ULONGLONG startTime) {
  const auto record = readRecord(processId);
  if (!record || record->startTime != startTime) return {};
  // The record is used up by this call, even if it holds no exit code. One with another starting
  // time belongs to a different process and is left alone.
  unlink(recordFile(processId).c_str());
  return record->exitCode;
}

std::optional<ProcessStatus> processStatus(DWORD processId) {
  const auto content = readHostFile("/proc/" + std::to_string(processId) + "/stat");
  if (!content) return {};
  // The program's name stands in brackets and may hold anything.
  std::istringstream in(content->substr(content->rfind(')') + 1));
  ProcessStatus status;
  std::string state, skipped;
  in >> state >> status.parent;
  // Counted as in the stat file: the state is field 3 and the parent field 4, so 17 fields are
  // skipped to reach the starting time in field 22.
  for (int field = 5; field < 22; ++field) in >> skipped;
  in >> status.startTime;
  if (!in) return {};
  // Z is a zombie that waits for its parent, X a dead process.
  status.ended = state == "Z" || state == "X";
  return status;
}

}  // namespace platform
