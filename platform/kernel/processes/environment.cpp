// Environment variables. They live in the host's environment, so that started programs inherit
// them; those that hold paths and mean something to the host as well have a name of their own
// there.
#include <stdlib.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <deque>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/paths.h"
#include "platform/kernel/files/standard_folders.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/kernel/system.h"

extern char** environ;

namespace platform {
namespace {

// Guards the changes made here and the lookups that must not meet them. It is not destroyed at
// exit, when other threads may still need it.
std::mutex& environmentLock() {
  static std::mutex& lock = *new std::mutex;
  return lock;
}

constexpr std::string_view namesOfBoth[] = {"PATH", "TEMP", "TMP", "TMPDIR", "HOME"};

// "path" becomes "QUORVANTA_PATH", in capitals whatever the caller wrote; a name outside the list
// keeps its spelling.
std::string hostName(std::string_view name) {
  for (const std::string_view both : namesOfBoth)
    if (equalIgnoringCase(name, both)) return "QUORVANTA_" + std::string(both);
  return std::string(name);
}

// The spelling under which the variable stands in the environment.
std::string spelledThere(const std::string& name) {
  for (char** entry = environ; entry && *entry; ++entry) {
    const std::string_view text = *entry;
    // Names on Windows ignore case while getenv doesn't, so the existing spelling has to be found
    // first. An entry without '=' counts as a name as a whole.
    const std::string_view there = text.substr(0, text.find('='));
    if (equalIgnoringCase(there, name)) return std::string(there);
  }
  return name;
}

// The list's last entry points into the text of `added`, so both have to live as long as somebody
// may read the list.
struct VariableList {
  std::string added;
  std::vector<char*> entries;
};

// A new name comes with a new list, and the old ones stay for those who are reading them.
void addVariable(std::string entry) {
  // A deque leaves its elements where they are when it grows. In a vector they would move, and a
  // short string takes its characters along, which would leave the published pointers dangling.
  static std::deque<VariableList>& lists = *new std::deque<VariableList>;
  VariableList& list = lists.emplace_back(VariableList{std::move(entry), {}});
  // Copies the pointers and not the texts: old and new list share the entries.
  for (char** there = environ; there && *there; ++there) list.entries.push_back(*there);
  list.entries.insert(list.entries.end(), {list.added.data(), nullptr});
  // The list is complete, with its closing null, before it is published. A reader gets either the
  // old one or the new one.
  std::atomic_ref(environ).store(list.entries.data());
}

bool putVariable(const std::string& name, const std::string& value) {
  // For a name that exists setenv exchanges the entry within the list. A new name would make it
  // replace the list itself, which addVariable does without freeing the old one. Callers hold
  // environmentLock.
  if (getenv(name.c_str())) return setenv(name.c_str(), value.c_str(), 1) == 0;
  addVariable(name + '=' + value);
  return true;
}

std::string textFrom(BOOL (*call)(LPSTR, LPDWORD)) {
  // The result of the call isn't looked at: if it writes nothing, the text is empty.
  char buffer[UNLEN + 1] = "";
  DWORD size = sizeof buffer;
  call(buffer, &size);
  return buffer;
}

// What every Windows sets, unless somebody has set it otherwise.
std::optional<std::string> standardValue(std::string_view name) {
  const std::string windows = windowsFolder;
  const std::string temporary = temporaryFolder;
  using Values = std::map<std::string_view, std::function<std::string()>, IgnoringCase>;
  // The table is built once, with the two folders as they were at the first call. Its functions
  // run at each lookup, so the names of computer and user are fetched when somebody asks for them.
  static const Values& values = *new Values{
      {"PATH", [=] { return windows + "\\System32;" + windows; }},
      {"TEMP", [=] { return temporary; }},
      {"TMP", [=] { return temporary; }},
      {"windir", [=] { return windows; }},
      {"SystemRoot", [=] { return windows; }},
      {"SystemDrive", [] { return "C:"; }},
      {"ProgramFiles", [] { return "C:\\Program Files"; }},
      {"CommonProgramFiles", [] { return "C:\\Program Files\\Common Files"; }},
      {"USERPROFILE", [] { return "C:\\Documents and Settings\\User"; }},
      {"ALLUSERSPROFILE", [] { return "C:\\Documents and Settings\\All Users"; }},
      {"APPDATA", [] { return "C:\\Documents and Settings\\User\\Application Data"; }},
      {"COMPUTERNAME", [] { return textFrom(GetComputerName); }},
      {"USERNAME", [] { return textFrom(GetUserName); }},
  };
  const auto found = values.find(name);
  return found == values.end() ? std::nullopt : std::optional(found->second());
}

std::optional<std::string> variable(std::string_view name) {
  {
    std::lock_guard guard(environmentLock());
    const char* value = getenv(spelledThere(hostName(name)).c_str());
    // The text is copied while the lock is held, since a later change may replace what getenv
    // points to. An empty value counts as set and hides the standard one.
    if (value) return value;
  }
  return standardValue(name);
}

std::string expanded(std::string_view text) {
  std::string result;
  while (!text.empty()) {
    const std::size_t begin = text.find('%');
    const std::size_t end = begin == std::string_view::npos ? begin : text.find('%', begin + 1);
    // A sign without a partner ends the search, and the remaining text is added unchanged.
    if (end == std::string_view::npos) break;
    result += text.substr(0, begin);
    const auto value = variable(text.substr(begin + 1, end - begin - 1));
    // An unknown name stays, and its second sign may begin the next one.
    result += value ? *value : std::string(text.substr(begin, end - begin));
    // With no variable "x", "5%x%TEMP%" first yields "5%x" and goes on at "%TEMP%", which is then
    // replaced. Inserted values go straight to the result, so signs within them aren't expanded.
    text.remove_prefix(value ? end + 1 : end);
  }
  return result + std::string(text);
}

}  // namespace

std::vector<std::string> hostEnvironment() {
  std::lock_guard guard(environmentLock());
  std::vector<std::string> variables;
  for (char** entry = environ; entry && *entry; ++entry) variables.emplace_back(*entry);
  return variables;
}

// Takes the host's own name, exactly as spelled: "PATH" here is the host's and not the one that
// Windows programs see.
bool setHostVariable(const std::string& name, const std::string& value) {
  std::lock_guard guard(environmentLock());
  return putVariable(name, value);
}

void removeHostVariable(const std::string& name) {
  std::lock_guard guard(environmentLock());
  unsetenv(name.c_str());
}

}  // namespace platform

using namespace platform;

DWORD GetEnvironmentVariable(LPCSTR name, LPSTR buffer, DWORD size) {
  const auto value = name && *name ? variable(name) : std::nullopt;
  if (!value) {
    SetLastError(ERROR_ENVVAR_NOT_FOUND);
    return 0;
  }
  SetLastError(ERROR_SUCCESS);  // an empty value has length 0 too
  return deliverText(*value, buffer, size);
}

BOOL SetEnvironmentVariable(LPCSTR name, LPCSTR value) {
  // An entry is cut at its first '=': the name "A=B" with the value "C" would read back as "A"
  // with "B=C".
  if (!name || !*name || std::strchr(name, '=')) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return FALSE;
  }
  std::lock_guard guard(environmentLock());
  // Writes to the spelling that is there, so that "Temp" and "TEMP" don't become two variables.
  const std::string there = spelledThere(hostName(name));
  if (!value) {
    unsetenv(there.c_str());
    return TRUE;
  }
  if (putVariable(there, value)) return TRUE;
  SetLastError(ERROR_NOT_ENOUGH_MEMORY);
  return FALSE;
}

DWORD ExpandEnvironmentStrings(LPCSTR text, LPSTR buffer, DWORD size) {
  const std::string result = expanded(text ? text : "");
  // Counts the closing zero: "abc" needs 4. A smaller buffer stays untouched, and the caller
  // learns the size from the result.
  const DWORD needed = static_cast<DWORD>(result.size()) + 1;
  if (buffer && needed <= size) std::memcpy(buffer, result.c_str(), needed);
  return needed;
}
