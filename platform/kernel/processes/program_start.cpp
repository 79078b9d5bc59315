/*
 * Takes a program from its start to its end. StartNote finds the command line in the environment
 * or rebuilds it from the host's arguments; runProgram checks the session, enters the program
 * table, attaches the modules and calls WinMain, through the runner if one is set. When WinMain
 * returns or exit() is called, the jobs of atProgramEnd run once and the table gets the exit code;
 * endProcessNow skips the jobs. Runner and fault teller must be set before runProgram to have an
 * effect. The shared objects are never destroyed, as code that runs at exit still uses them.
 */
#include "platform/kernel/processes/program_start.h"

#include <stdlib.h>
#include <unistd.h>

#include <cstdio>

#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/modules/module_object.h"
#include "platform/kernel/modules/program_table.h"
#include "platform/kernel/percent_codes.h"
#include "platform/kernel/processes/command_line.h"
#include "platform/kernel/processes/ending_programs.h"
#include "platform/kernel/processes/processes.h"
#include "platform/kernel/processes/session_fault.h"

namespace platform {
namespace {

constexpr std::string_view commandLineVariable = "QUORVANTA_COMMAND_LINE=";
constexpr std::string_view showVariable = "QUORVANTA_SHOW=";
constexpr int showNormal = 1;
constexpr int showDefault = 10;
constexpr int refusedExitCode = 0x42;
constexpr int unfitExitCode = 0x43;  // known to tools/start

struct ProgramEnd {
  std::mutex lock;
  std::vector<std::function<void()>> jobs;
  bool begun = false;

  static ProgramEnd& instance() {
    static ProgramEnd& end = *new ProgramEnd;
    return end;
  }
};

void endProgram(DWORD exitCode) {
  ProgramEnd& end = ProgramEnd::instance();
  std::vector<std::function<void()>> jobs;
  {
    std::lock_guard guard(end.lock);
    // runProgram ends the program itself, and the on_exit handler comes here again later. The
    // first call and its exit code count.
    if (std::exchange(end.begun, true)) return;
    jobs = end.jobs;
  }
  // Run on a copy without the lock, so that a job may call atProgramEnd without blocking; what it
  // adds is not run any more.
  for (auto job = jobs.rbegin(); job != jobs.rend(); ++job) (*job)();
  leaveProgramTable(exitCode);
}

std::vector<std::string> ownArguments() {
  const std::string all = readHostFile("/proc/self/cmdline").value_or("");
  std::vector<std::string> arguments;
  // The host ends each argument with a zero byte: "app", "-a" and "" give "-a" and "" once the
  // program's name is removed. Empty arguments are kept.
  for (std::size_t start = 0, end; (end = all.find('\0', start)) != all.npos; start = end + 1)
    arguments.push_back(all.substr(start, end - start));
  if (!arguments.empty()) arguments.erase(arguments.begin());
  return arguments;
}

// The host's desktops name a file by its path or its address: "file:///home/anna/my%20page.html".
std::string ownNameOf(const std::string& argument) {
  constexpr std::string_view fileAddress = "file:///";
  const std::string file =
      argument.starts_with(fileAddress)
          ? withoutPercentCodes(std::string_view(argument).substr(fileAddress.size() - 1))
          : argument;
  // A second slash is needed: "/home/x" may be a path, "/s" is a switch. What doesn't exist or
  // can't be reached on a drive is passed on unchanged.
  const bool isPath = file.starts_with('/') && file.find('/', 1) != file.npos;  // and no switch
  const std::string own = isPath && ::access(file.c_str(), F_OK) == 0 ? reachHostFile(file) : "";
  return own.empty() ? argument : own;
}

// A note may have been passed on by a program of the host: it counts only when it fits.
StartNote readNote() {
  StartNote note;
  const std::vector<std::string> arguments = ownArguments();
  const auto valueOf = [](std::string_view variable) {
    // The constants end in "=", which getenv doesn't want in a name.
    return getenv(std::string(variable.substr(0, variable.size() - 1)).c_str());
  };
  if (const char* const text = valueOf(commandLineVariable)) note.commandLine = text;
  // If a program was started with "a" and a host script in between starts another with "b", the
  // inherited note still says "a". The arguments differ, so the note is ignored.
  if (!note.commandLine.empty() &&
      splitCommandLine(splitProgram(note.commandLine).rest) == arguments) {
    if (const char* const show = valueOf(showVariable)) note.showCommand = std::atoi(show);
    return note;
  }
  note.isFromHost = true;
  note.commandLine = quoteArgument(programModule()->path());
  // Quoted one by one, so that blanks within an argument don't cut it when the line is split
  // again.
  for (const std::string& argument : arguments)
    note.commandLine += ' ' + quoteArgument(ownNameOf(argument));
  return note;
}

}  // namespace

std::vector<std::string> StartNote::variables() const {
  std::vector<std::string> result = {std::string(commandLineVariable) + commandLine};
  // Left out when unknown, so that the child can tell "none given" from 0.
  if (showCommand) result.push_back(std::string(showVariable) + std::to_string(*showCommand));
  return result;
}

bool StartNote::isPartOf(const std::string& variable) {
  return variable.starts_with(commandLineVariable) || variable.starts_with(showVariable);
}

const StartNote& StartNote::own() {
  static const StartNote& note = *new StartNote(readNote());
  return note;
}

void atProgramEnd(std::function<void()> job) {
  ProgramEnd& end = ProgramEnd::instance();
  std::lock_guard guard(end.lock);
  end.jobs.push_back(std::move(job));
}

void endProcessNow(DWORD exitCode) {
  // Must come first, as _exit doesn't return. The table gets the full code, while the host keeps
  // the low 8 bits: 259 leaves as 3.
  leaveProgramTable(exitCode);
  // Unlike exit(), it runs no exit handlers, so neither endProgram nor its jobs are reached.
  _exit(static_cast<int>(exitCode & 0xFF));
}

namespace {

void announceProgram() {
  // enterProgram and runProgram may both be called in one process; the entry is made once.
  static std::once_flag once;
  std::call_once(once, [] { enterProgramTable(programModule()->path()); });
}

bool attachLinkedModules() {
  if (const auto refused = attachNewModules()) {
    std::fprintf(stderr, "%s could not be initialised\n", refused->fileName().c_str());
    return false;
  }
  // Registered now, it runs before the modules are detached.
  static std::once_flag once;
  std::call_once(once, [] {
    // on_exit hands over the exit code, which atexit can't. This catches programs that call exit()
    // inside WinMain or have no WinMain.
    on_exit([](int code, void*) { endProgram(static_cast<DWORD>(code)); }, nullptr);
  });
  return true;
}

}  // namespace

namespace {
std::function<void(const std::string&)>& faultTeller() {
  static auto& tell = *new std::function<void(const std::string&)>;
  return tell;
}

// Else each call would wait for a lock that nobody can give. A program that the person has started
// and that can't show it leaves it to those that it starts.
void needSession(bool isForPerson) {
  if (isForPerson && !faultTeller()) return;
  const std::string fault = sessionFault();
  if (fault.empty()) return;
  std::fprintf(stderr, "quorvanta: %s\n", fault.c_str());
  if (isForPerson) faultTeller()(fault);
  // Both callers come here before announceProgram, so they have made no table entry that would
  // have to be taken back.
  _exit(unfitExitCode);
}
}  // namespace

void setFaultTeller(std::function<void(const std::string&)> tell) {
  faultTeller() = std::move(tell);
}

void enterProgram() {
  needSession(false);
  announceProgram();
  if (!attachLinkedModules()) std::exit(refusedExitCode);
}

namespace {
ProgramRunner& programRunner() {
  static ProgramRunner& runner = *new ProgramRunner;
  return runner;
}
}  // namespace

void setProgramRunner(ProgramRunner runner) { programRunner() = std::move(runner); }

int runProgram(WinMainFunction winMain) {
  needSession(true);
  if (StartNote::own().isFromHost) waitForEndingPrograms();
  announceProgram();
  const auto program = [winMain] {
    // On the program's own thread, as a module may show a message already.
    if (!attachLinkedModules()) return refusedExitCode;
    // WinMain gets writable text without the program's name; this copy lives until it returns.
    std::string arguments = splitProgram(GetCommandLine()).rest;
    const StartNote& note = StartNote::own();
    // Without a show command in the note, a start from the host shows the window normally (1), and
    // one by another program passes the default (10).
    return winMain(programModule()->handle, nullptr, arguments.data(),
                   note.showCommand.value_or(note.isFromHost ? showNormal : showDefault));
  };
  const int exitCode = programRunner() ? programRunner()(program) : program();
  // Jobs run now, before the caller goes on; the handler at exit then finds the end already begun.
  endProgram(static_cast<DWORD>(exitCode));
  return exitCode;
}

}  // namespace platform

using namespace platform;

LPSTR GetCommandLine() {
  // A copy, as callers may write into it; StartNote::own() stays as it was. Each call returns the
  // same text.
  static std::string& commandLine = *new std::string(StartNote::own().commandLine);
  return commandLine.data();
}
