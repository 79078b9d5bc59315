/*
 * Plays through a Windows start and logon in one call and reports how it went. nextStart() fixes
 * the order; runCommands() handles one registry list for the machine and then the user, and
 * openStartupFolder() opens the shortcuts of one folder. They all add to the same NextStart, so
 * its lists show the order in which things were tried.
 */
#include "tools/nextstart/next_start.h"

#include "platform/kernel/kernel.h"
#include "platform/messages/messages.h"
#include "platform/registry/registry.h"
#include "platform/shell/shell.h"

namespace platform {
namespace {

constexpr const char* currentVersion = "Software\\Microsoft\\Windows\\CurrentVersion\\";

struct Command {
  std::string name;
  std::string line;
};

// The first call only asks for the length, which includes the final zero; returning c_str() cuts
// that zero off again.
std::string expanded(const std::string& text) {
  std::string result(ExpandEnvironmentStrings(text.c_str(), nullptr, 0), '\0');
  ExpandEnvironmentStrings(text.c_str(), result.data(), static_cast<DWORD>(result.size()));
  return result.c_str();
}

// Reads the whole list before anything is started or deleted, since deleting a value during the
// enumeration would shift the indices and skip entries.
std::vector<Command> readCommands(HKEY key) {
  std::vector<Command> commands;
  for (DWORD index = 0;; ++index) {
    char name[256];
    char line[4096] = "";
    // One byte less than the buffer, which is zeroed in each round, so data stored without a final
    // zero still ends.
    DWORD nameSize = sizeof name, lineSize = sizeof line - 1, type = 0;
    const LONG result = RegEnumValue(key, index, name, &nameSize, nullptr, &type,
                                     reinterpret_cast<LPBYTE>(line), &lineSize);
    // An entry too long for the buffers is passed over; the index still moves on, so the loop
    // ends.
    if (result == ERROR_MORE_DATA) continue;
    if (result != ERROR_SUCCESS) return commands;
    if (*line && (type == REG_SZ || type == REG_EXPAND_SZ))
      commands.push_back({name, type == REG_EXPAND_SZ ? expanded(line) : line});
  }
}

void start(const std::string& commandLine, bool wait, NextStart& report) {
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process{};
  if (!CreateProcess(nullptr, commandLine.c_str(), nullptr, nullptr, FALSE, 0, nullptr, nullptr,
                     &startup, &process)) {
    report.failed.push_back(commandLine);
    return;
  }
  report.started.push_back(commandLine);
  if (wait) WaitForSingleObject(process.hProcess, INFINITE);
  CloseHandle(process.hThread);
  CloseHandle(process.hProcess);
}

void runCommands(const char* list, bool once, NextStart& report) {
  for (const HKEY root : {HKEY_LOCAL_MACHINE, HKEY_CURRENT_USER}) {
    HKEY key;
    // Deleting values needs more than read access. A list that doesn't exist is no failure.
    if (RegOpenKeyEx(root, (std::string(currentVersion) + list).c_str(), 0, KEY_ALL_ACCESS, &key) !=
        ERROR_SUCCESS)
      continue;
    // What a command puts on the list is for the start after this one.
    for (const Command& command : readCommands(key))
      if (!once || RegDeleteValue(key, command.name.c_str()) == ERROR_SUCCESS)
        start(command.line, once, report);
    RegCloseKey(key);
  }
}

void openStartupFolder(int place, NextStart& report) {
  char folder[MAX_PATH];
  if (!SHGetSpecialFolderPath(nullptr, folder, place, FALSE)) return;
  WIN32_FIND_DATA found;
  const HANDLE search = FindFirstFile((std::string(folder) + "\\*.lnk").c_str(), &found);
  if (search == INVALID_HANDLE_VALUE) return;
  do {
    // ShellExecute reports success with a number above 32.
    const std::string link = std::string(folder) + "\\" + found.cFileName;
    // The person has opened none of them, and may be writing already.
    const HINSTANCE result = ShellExecute(nullptr, nullptr, link.c_str(), "", "", SW_SHOWDEFAULT);
    (result.number() > 32 ? report.started : report.failed).push_back(link);
  } while (FindNextFile(search, &found));
  FindClose(search);
}

}  // namespace

NextStart nextStart() {
  NextStart report;
  beginSystemStart();
  restartTickCount();
  report.renamesLeft = runPendingRenames();
  // Only the 9x family has this list. It comes before RunOnce, and as its commands are waited for,
  // they have ended by then.
  if (isWindows9x()) runCommands("RunServicesOnce", true, report);
  runCommands("RunOnce", true, report);
  endSystemStart();
  runCommands("Run", false, report);
  openStartupFolder(CSIDL_COMMON_STARTUP, report);
  openStartupFolder(CSIDL_STARTUP, report);
  return report;
}

}  // namespace platform
