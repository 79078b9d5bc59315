/*
 * Reads from the registry how a file or address is opened and turns it into a program and its
 * arguments. fileClassOf leads from an extension to a class, commandOf from a class and a verb to
 * a command line, splitCommand cuts that line in two, and argumentsFor puts the file into the
 * second part. The functions share no state here, and what isn't found comes back as an empty
 * string or false.
 */
#include "platform/shell/associations.h"

#include <algorithm>

#include "platform/kernel/files/files.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/modules/module_object.h"
#include "platform/shell/opening.h"
#include "platform/shell/registry_text.h"

namespace platform::shell {
namespace {

bool isSchemeCharacter(char character) {
  const char lower = lowerCase(character);
  return (lower >= 'a' && lower <= 'z') || (lower >= '0' && lower <= '9') || lower == '+' ||
         lower == '-' || lower == '.';
}

bool hasFolder(const std::string& name) { return name.find_first_of("\\:") != std::string::npos; }

// A blank may belong to an unquoted path: the first text that is a file is the program.
std::size_t endOfProgram(const std::string& command) {
  for (std::size_t end = 0; end < command.size();) {
    // Each round extends the text to the next blank: for C:\My Tools\a.exe /x it tries C:\My, then
    // C:\My Tools\a.exe. A bare name is not tried; it ends at the first blank and is left for
    // findProgramFile to search.
    end = std::min(command.find(' ', end + 1), command.size());
    const std::string name = command.substr(0, end);
    if (hasFolder(name) && isFile(name)) return end;
  }
  return std::min(command.find(' '), command.size());
}

}  // namespace

std::string schemeOf(const std::string& file) {
  const std::size_t colon = file.find(':');
  // The colon of C:\a.txt is at 1 and so yields no scheme, while that of http: is at 4.
  if (colon == std::string::npos || colon < 2) return {};
  const std::string scheme = file.substr(0, colon);
  return std::all_of(scheme.begin(), scheme.end(), isSchemeCharacter) ? lowerCase(scheme)
                                                                      : std::string();
}

bool isScheme(const std::string& className) {
  return hasRegistryValue(HKEY_CLASSES_ROOT, className, "URL Protocol");
}

std::string commandOf(const std::string& className, const std::string& verb) {
  if (className.empty()) return {};
  // Without a verb the class's shell key names the default one, and open stands in when it names
  // none. A verb that was given has no such fallback.
  std::string name = verb.empty() ? registryText(HKEY_CLASSES_ROOT, className + "\\shell") : verb;
  if (name.empty()) name = "open";
  return registryText(HKEY_CLASSES_ROOT, className + "\\shell\\" + name + "\\command");
}

Command splitCommand(const std::string& command) {
  const bool quoted = command.starts_with('"');
  const std::size_t end =
      quoted ? std::min(command.find('"', 1), command.size()) : endOfProgram(command);
  // quoted counts as 0 or 1 here, to step over the opening quote and, below, the closing one. When
  // the closing quote is missing, end is the size already, and the limit on rest keeps substr from
  // throwing.
  const std::string name = command.substr(quoted, end - quoted);
  const std::size_t rest = std::min(end + quoted, command.size());
  return {findProgramFile(name, ""), command.substr(rest)};
}

std::string argumentsFor(const std::string& arguments, const std::string& file) {
  std::string value = file;
  // A quote would end the argument early. Searching from the start again comes to an end, as the
  // replacement holds no quote.
  for (std::size_t quote = value.find('"'); quote != std::string::npos; quote = value.find('"'))
    value.replace(quote, 1, "%22");
  std::erase_if(value, [](char character) { return static_cast<unsigned char>(character) < ' '; });
  // Backslashes before the closing quote would take it in, unless there are twice as many.
  const std::string tail(value.size() - (value.find_last_not_of('\\') + 1), '\\');
  const std::string asOne = '"' + value + tail + '"';

  std::string result;
  bool placed = false, insideQuotes = false;
  for (std::size_t i = 0; i < arguments.size(); ++i) {
    const char next = i + 1 < arguments.size() ? lowerCase(arguments[i + 1]) : '\0';
    if (arguments[i] == '"') insideQuotes = !insideQuotes;
    if (arguments[i] != '%' || (next != '1' && next != 'l')) {
      result += arguments[i];
      continue;
    }
    const bool needsQuotes = !insideQuotes && value.find_first_of(" \t") != std::string::npos;
    result += needsQuotes ? asOne : value;
    if (insideQuotes && i + 2 < arguments.size() && arguments[i + 2] == '"') result += tail;
    placed = true;
    ++i;
  }
  return placed ? result : result + " " + asOne;
}

std::string findProgramFile(const std::string& name, const std::string& folder) {
  if (name.empty()) return {};
  // Programs of the host have none, so the name as it stands comes second.
  const std::string withExtension =
      fileNameOf(name).find('.') == std::string::npos ? name + ".exe" : name;
  if (hasFolder(name)) {
    const std::string found = fileAt(withExtension);
    return found.empty() ? fileAt(name) : found;
  }
  // A bare name is looked for in the given folder first, then by searchFile, then under App Paths,
  // whose entry counts only if its file exists.
  if (!folder.empty() && isFile(folder + "\\" + withExtension))
    return folder + "\\" + withExtension;
  if (const std::string found = searchFile(withExtension); !found.empty()) return found;
  std::string registered =
      registryText(HKEY_LOCAL_MACHINE,
                   "Software\\Microsoft\\Windows\\CurrentVersion\\App Paths\\" + withExtension);
  std::erase(registered, '"');
  return isFile(registered) ? registered : std::string();
}

}  // namespace platform::shell

namespace platform {

using namespace shell;

std::string fileClassOf(const std::string& file) {
  const std::string name = fileNameOf(file);
  const std::size_t dot = name.rfind('.');
  if (dot == std::string::npos) return {};
  return registryText(HKEY_CLASSES_ROOT, name.substr(dot));
}

bool classIcon(const std::string& file, std::string& iconFile, int& index) {
  const std::string className = fileClassOf(file);
  if (className.empty()) return false;
  std::string icon = registryText(HKEY_CLASSES_ROOT, className + "\\DefaultIcon");
  std::erase(icon, '"');
  if (icon.empty()) return false;
  // The last comma separates the index: C:\a,b\c.dll,3 is cut into C:\a,b\c.dll and 3. Without a
  // comma the whole text is the file and the index is 0.
  const std::size_t comma = icon.rfind(',');
  index = comma == std::string::npos ? 0 : std::atoi(icon.c_str() + comma + 1);
  iconFile = icon.substr(0, comma);
  if (iconFile == "%1") iconFile = file;  // each file brings its own
  return true;
}

}  // namespace platform
