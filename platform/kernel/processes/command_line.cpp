/*
 * Cuts command lines into arguments, quotes arguments so that they survive the cut, and finds the
 * program that a call means. findProgram trusts the application's name if there is one; otherwise
 * it reads the name from the start of the command line and lets findFile look for it. What isn't
 * found ends in notFound, which sets the error. splitCommandLine and quoteArgument follow the same
 * rules for backslashes and quotes, so a change to one needs the other.
 */
#include "platform/kernel/processes/command_line.h"

#include <cstring>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/modules/module_object.h"
#include "platform/kernel/processes/processes.h"

namespace platform {
namespace {

constexpr const char* blanks = " \t";

// Programs of the host have no extension, so the name as it stands comes second.
std::string findFile(std::string name) {
  std::replace(name.begin(), name.end(), '/', '\\');
  std::vector<std::string> names = {name};
  // "tool" is tried as "tool.exe" and then as "tool"; "tool.com" has a dot and is tried as it
  // stands.
  if (fileNameOf(name).find('.') == std::string::npos) names.insert(names.begin(), name + ".exe");
  for (const std::string& candidate : names) {
    // A bare name is searched for; one with a folder or drive means a single place.
    if (candidate.find_first_of("\\:") == std::string::npos) {
      if (const std::string found = searchFile(candidate); !found.empty()) return found;
    } else if (std::string path = fileAt(fullPathOf(candidate)); !path.empty()) {
      return path;
    }
  }
  return {};
}

std::optional<ProgramCall> notFound(const std::string& name) {
  const std::string folder = folderOf(name);
  const bool folderMissing =
      !folder.empty() && GetFileAttributes((folder + "\\").c_str()) == INVALID_FILE_ATTRIBUTES;
  SetLastError(folderMissing ? ERROR_PATH_NOT_FOUND : ERROR_FILE_NOT_FOUND);
  return {};
}

}  // namespace

std::vector<std::string> splitCommandLine(const std::string& text) {
  std::vector<std::string> arguments;
  std::size_t place = 0;
  while ((place = text.find_first_not_of(blanks, place)) != std::string::npos) {
    std::string argument;
    bool quoted = false;
    while (place < text.size() && (quoted || (text[place] != ' ' && text[place] != '\t'))) {
      // Backslashes count by halves before a quote and in full elsewhere. Three and a quote give
      // one backslash and a literal quote; two and a quote give one backslash, and the quote opens
      // or closes.
      const std::size_t run = std::min(text.find_first_not_of('\\', place), text.size()) - place;
      const bool quoteFollows = place + run < text.size() && text[place + run] == '"';
      place += run;
      argument.append(quoteFollows ? run / 2 : run, '\\');
      if (!quoteFollows) {
        // After backslashes the loop goes round again without taking a character, so that a blank
        // behind them still ends the argument.
        if (run == 0) argument += text[place++];
      } else if (run % 2 == 1) {
        argument += text[place++];
      } else if (quoted && text.compare(place, 2, "\"\"") == 0) {
        argument += '"';  // two of them inside quotes are one that counts
        place += 2;
      } else {
        quoted = !quoted;
        ++place;
      }
    }
    // Reached for a pair of quotes with nothing inside too, which gives an empty argument.
    arguments.push_back(std::move(argument));
  }
  return arguments;
}

CommandParts splitProgram(const std::string& commandLine) {
  const std::size_t start = commandLine.find_first_not_of(blanks);
  if (start == std::string::npos) return {};
  const bool quoted = commandLine[start] == '"';
  const std::size_t nameStart = start + quoted;
  const std::size_t end =
      std::min(commandLine.find_first_of(quoted ? "\"" : blanks, nameStart), commandLine.size());
  // Without a closing quote the search starts beyond the end and finds nothing; the size then
  // makes the rest empty.
  const std::size_t rest =
      std::min(commandLine.find_first_not_of(blanks, end + quoted), commandLine.size());
  return {commandLine.substr(nameStart, end - nameStart), commandLine.substr(rest)};
}

std::string quoteArgument(const std::string& argument) {
  // An empty argument needs quotes, or it would vanish from the line.
  if (!argument.empty() && argument.find_first_of(" \t\"") == std::string::npos) return argument;
  std::string quoted = "\"";
  std::size_t backslashes = 0;
  for (const char character : argument) {
    // The backslashes before the quote are already written: one gets two more, and the resulting
    // three read back as one and a literal quote.
    if (character == '"') quoted.append(backslashes + 1, '\\');
    backslashes = character == '\\' ? backslashes + 1 : 0;
    quoted += character;
  }
  // Doubled, or the last backslash would turn the closing quote into a literal one.
  return quoted.append(backslashes, '\\') + '"';
}

std::optional<ProgramCall> findProgram(const char* application, const char* commandLine) {
  if (application) {
    const bool hasFolder = std::strpbrk(application, "\\/:") != nullptr;
    const std::string path = hasFolder ? fileAt(fullPathOf(application)) : searchFile(application);
    if (path.empty()) return notFound(application);
    return ProgramCall{path, commandLine ? commandLine : quoteArgument(application)};
  }
  const std::string text = commandLine ? commandLine : "";
  const auto [first, rest] = splitProgram(text);
  // A null or blank line ends here, so the start below is a real position.
  if (first.empty()) return notFound(first);
  const std::size_t start = text.find_first_not_of(blanks);
  if (text[start] == '"') {
    const std::string path = findFile(first);
    return path.empty() ? notFound(first) : ProgramCall{path, text};
  }
  // An unquoted path may hold blanks: the shortest text that is a program wins.
  for (std::size_t end = start; end < text.size();) {
    end = std::min(text.find_first_of(blanks, end + 1), text.size());
    const std::string name = text.substr(start, end - start);
    // With several blanks in a row the text would end in one; that attempt is skipped.
    const std::string path = name.find_last_of(blanks) == name.size() - 1 ? "" : findFile(name);
    if (path.empty()) continue;
    // "C:\My Tools\run.exe /x" fails as "C:\My", then succeeds up to ".exe". Quotes around the
    // name let the child cut it at the same place.
    return ProgramCall{path, quoteArgument(name) + text.substr(end)};
  }
  return notFound(first);
}

}  // namespace platform
