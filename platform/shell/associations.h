// Layer-internal: what the registry says about opening a kind of file or address.
#pragma once

#include <string>

namespace platform::shell {

// "http" of a web address; a drive's letter is none.
std::string schemeOf(const std::string& file);
// Kinds of files stand among the classes, too: no address leads to those.
bool isScheme(const std::string& className);
// The command for a verb, or for the default one; empty when the class has none.
std::string commandOf(const std::string& className, const std::string& verb);
// The program that a command names, as a path, and the rest of the command. Without a path: it
// isn't there.
struct Command {
  std::string program;
  std::string arguments;
};
Command splitCommand(const std::string& command);
// Puts the file in the place that the command has for it, as one argument whatever it holds.
std::string argumentsFor(const std::string& arguments, const std::string& file);
// Finds a program by its path, on the search path, or where App Paths says.
std::string findProgramFile(const std::string& name, const std::string& folder);

}  // namespace platform::shell
