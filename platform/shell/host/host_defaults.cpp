// The programs that open web and mail addresses of other programs. When one of this desktop is
// chosen for it in the registry, the host's choice follows, and comes back when it isn't any more.
#include <algorithm>

#include "platform/kernel/ansi.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/initialization_text.h"
#include "platform/kernel/processes/processes.h"
#include "platform/kernel/processes/session.h"
#include "platform/shell/associations.h"
#include "platform/shell/host/host_entry.h"
#include "platform/shell/host/host_places.h"
#include "platform/windows/manager/host/screen.h"

namespace platform::shell {
namespace {

struct Kind {
  const char* scheme;  // as the registry has it
  const char* entry;   // of the program that opens it
  const char* title;
};
constexpr Kind kinds[] = {{"http", "quorvanta-web.desktop", "Quorvanta Browser"},
                          {"mailto", "quorvanta-mail.desktop", "Quorvanta MailBox"}};

// Where the host's desktops keep the choice.
struct Choice {
  const char* scheme;
  const char* file;
  const char* section;
  const char* key;
  bool onlyWhereUsed = false;  // by one of the desktops alone
};
constexpr Choice choices[] = {
    {"http", "mimeapps.list", "Default Applications", "x-scheme-handler/http"},
    {"http", "mimeapps.list", "Default Applications", "x-scheme-handler/https"},
    {"http", "kdeglobals", "General", "BrowserApplication", true},
    {"mailto", "mimeapps.list", "Default Applications", "x-scheme-handler/mailto"}};

// What was chosen before, for the way back: a section for each file.
std::string memoryFile() { return sessionFile("host-defaults.ini"); }

IniText readSettings(const std::string& file, const std::string& section) {
  const std::string text = readHostFile(file).value_or("");
  return IniText(text.empty() ? "[" + section + "]\n" : text);
}

void changeChoice(const Choice& choice, const std::string& entry, bool isOurs) {
  const std::string file = hostSettings(choice.file);
  IniText memory = readSettings(memoryFile(), choice.file);
  const auto before = memory.value(choice.file, choice.key);
  if (isOurs == before.has_value()) return;
  IniText settings = readSettings(file, choice.section);
  const std::string current = settings.value(choice.section, choice.key).value_or("");
  if (isOurs) {
    if (choice.onlyWhereUsed && current.empty()) return;
    memory.setValue(choice.file, choice.key, current);
    settings.setValue(choice.section, choice.key, entry);
  } else {
    memory.removeKey(choice.file, choice.key);
    // The person may have chosen another one since.
    if (current.starts_with(entry)) {
      if (before->empty())
        settings.removeKey(choice.section, choice.key);
      else
        settings.setValue(choice.section, choice.key, *before);
    }
  }
  std::error_code error;
  std::filesystem::create_directories(std::filesystem::path(file).parent_path(), error);
  if (replaceHostFile(file, settings.content(), 0644))
    replaceHostFile(memoryFile(), memory.content(), 0600);
}

// Nothing when the registry names no program of this desktop.
std::optional<HostEntry> entryFor(const Kind& kind) {
  const Command command = splitCommand(commandOf(kind.scheme, "open"));
  if (!lowerCase(command.program).ends_with(".exe")) return {};
  HostEntry entry;
  entry.name = kind.title;
  entry.command = splitCommandLine(command.arguments);
  std::replace_if(
      entry.command.begin(), entry.command.end(),
      [](const std::string& word) { return word == "%1" || lowerCase(word) == "%l"; }, addressWord);
  if (std::ranges::count(entry.command, addressWord) == 0) entry.command.push_back(addressWord);
  const std::string program = hostPath(command.program);
  entry.command.insert(entry.command.begin(), program);
  entry.icon = hostIcon(command.program, 0, std::string(kind.scheme));
  const std::string scheme = std::string("x-scheme-handler/") + kind.scheme;
  entry.more = {
      {"MimeType", scheme + (kind.scheme == std::string("http") ? ";" + scheme + "s;" : ";")},
      {"NoDisplay", "true"},
      {"StartupWMClass", hostClassOf(program)}};
  return entry;
}

}  // namespace

void fillHostDefaults() {
  for (const Kind& kind : kinds) {
    const std::string file = hostData(std::string("applications/") + kind.entry);
    const auto entry = entryFor(kind);
    std::error_code error;
    if (entry && readHostFile(file) != entry->text()) {
      std::filesystem::create_directories(hostData("applications"), error);
      replaceHostFile(file, entry->text(), 0644);
    }
    for (const Choice& choice : choices)
      if (std::string_view(choice.scheme) == kind.scheme)
        changeChoice(choice, kind.entry, entry.has_value());
    if (!entry) std::filesystem::remove(file, error);
  }
}

}  // namespace platform::shell
