// Command lines as programs get them: one text, cut into arguments by each program itself.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace platform {

// The program's own name at the start of a command line and what follows it.
struct CommandParts {
  std::string program;  // without quotes
  std::string rest;     // without the blanks before it
};
CommandParts splitProgram(const std::string& commandLine);

// One argument as splitCommandLine gives it back.
std::string quoteArgument(const std::string& argument);

// What CreateProcess is asked to start. `path` is the program's full path, `commandLine` what the
// child sees.
struct ProgramCall {
  std::string path;
  std::string commandLine;
};
// Nothing with the error set when there is no such program. Either text may be null.
std::optional<ProgramCall> findProgram(const char* application, const char* commandLine);

}  // namespace platform
