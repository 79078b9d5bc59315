// The programs that open web and mail addresses of other programs. When one of this desktop is
// chosen for it in the registry, the host's choice follows, and comes back when it isn't any more.
#include <sys/stat.h>

#include <algorithm>
#include <ranges>

#include "platform/kernel/files/file_attributes.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/initialization_text.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/processes/processes.h"
#include "platform/kernel/processes/session.h"
#include "platform/kernel/system.h"
#include "platform/registry/registry.h"
#include "platform/shell/associations.h"
#include "platform/shell/host/host_entry.h"
#include "platform/shell/host/host_places.h"
#include "platform/shell/registry_text.h"

namespace platform::shell {
namespace {

struct Kind {
  const char* scheme;  // as the registry has it
  const char* name;    // of the entry for the program that opens it
  const char* title;
  const char* helper;    // as XFCE calls such a program
  const char* category;  // by which KDE knows it
};
constexpr Kind kinds[] = {
    {"http", "quorvanta-web", "Quorvanta Browser", "WebBrowser", "WebBrowser"},
    {"mailto", "quorvanta-mail", "Quorvanta MailBox", "MailReader", "Email"}};

// Where the host's desktops keep the choice. Some keep one of their own.
struct Choice {
  const char* scheme;
  const char* file;
  const char* section;  // empty: the file has none
  const char* key;
  enum Use { always, forPages, whereChosen, whereXfceIs } use = always;
};
constexpr Choice choices[] = {
    {"http", "mimeapps.list", "Default Applications", "x-scheme-handler/http"},
    {"http", "mimeapps.list", "Default Applications", "x-scheme-handler/https"},
    {"http", "mimeapps.list", "Default Applications", "text/html", Choice::forPages},
    {"http", "mimeapps.list", "Default Applications", "application/xhtml+xml", Choice::forPages},
    {"http", "kdeglobals", "General", "BrowserApplication", Choice::whereChosen},
    {"http", "xfce4/helpers.rc", "", "WebBrowser", Choice::whereXfceIs},
    {"mailto", "mimeapps.list", "Default Applications", "x-scheme-handler/mailto"},
    {"mailto", "xfce4/helpers.rc", "", "MailReader", Choice::whereXfceIs}};

bool isUsed(const Choice& choice, const std::string& current) {
  std::error_code error;
  return choice.use <= Choice::forPages ||
         (choice.use == Choice::whereChosen && !current.empty()) ||
         (choice.use == Choice::whereXfceIs &&
          std::filesystem::exists(hostSettings("xfce4"), error));
}

// What was chosen before, for the way back: a section for each file.
std::string memoryFile() { return sessionFile("host-defaults.ini"); }

constexpr std::string_view noHeading = "[]\n";

IniText readSettings(const std::string& file, const std::string& section) {
  const std::string text = readHostFile(file).value_or("");
  return IniText(text.empty() || section.empty() ? "[" + section + "]\n" + text : text);
}
bool writeSettings(const std::string& file, const IniText& settings) {
  std::string text = settings.content();
  if (text.starts_with(noHeading)) text.erase(0, noHeading.size());
  std::error_code error;
  std::filesystem::create_directories(std::filesystem::path(file).parent_path(), error);
  return replaceHostFile(file, text, 0644);
}

std::string entryIn(const Choice& choice, const std::string& name) {
  return choice.use == Choice::whereXfceIs ? name : name + ".desktop";
}

// Once ours is gone, the former one follows it where the choice is a list.
std::string chosenIn(const Choice& choice, const std::string& entry, const std::string& before) {
  return choice.use <= Choice::forPages && !before.empty() ? entry + ";" + before : entry;
}

// Whoever was registered last opens the addresses.
bool isNewerThan(const std::string& file, const Kind& kind) {
  HKEY key;
  const std::string command = std::string(kind.scheme) + "\\shell\\open\\command";
  if (RegOpenKeyEx(HKEY_CLASSES_ROOT, command.c_str(), 0, KEY_READ, &key) != ERROR_SUCCESS)
    return false;
  FILETIME written{};
  RegQueryInfoKey(key, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
                  nullptr, nullptr, &written);
  RegCloseKey(key);
  struct stat status {};
  if (::stat(file.c_str(), &status) != 0) return true;
  const FILETIME changed = fileTimeOf(status.st_mtim);
  return CompareFileTime(&written, &changed) > 0;
}

// By the host's means, since a program of this desktop was chosen.
bool isAnotherChosen(const Kind& kind) {
  const IniText memory(readHostFile(memoryFile()).value_or(""));
  bool wasOurs = false;
  for (const Choice& choice : choices) {
    if (std::string_view(choice.scheme) != kind.scheme || choice.use == Choice::forPages ||
        !memory.value(choice.file, choice.key))
      continue;
    wasOurs = true;
    const std::string file = hostSettings(choice.file);
    const std::string current =
        readSettings(file, choice.section).value(choice.section, choice.key).value_or("");
    if (current.empty() || current.starts_with(entryIn(choice, kind.name)) ||
        isNewerThan(file, kind))
      return false;
  }
  return wasOurs;
}

// As if the other program had registered itself here, too: ours may ask for its place again.
void forgetCommand(const Kind& kind) {
  SHDeleteKey(HKEY_CLASSES_ROOT, (std::string(kind.scheme) + "\\shell\\open").c_str());
}

void changeChoice(const Choice& choice, const Kind& kind, bool isOurs) {
  const std::string entry = entryIn(choice, kind.name);
  const std::string file = hostSettings(choice.file);
  if (!readHostFileToChange(file) || !readHostFileToChange(memoryFile())) return;
  IniText memory = readSettings(memoryFile(), choice.file);
  const auto before = memory.value(choice.file, choice.key);
  if (!isOurs && !before) return;
  IniText settings = readSettings(file, choice.section);
  const std::string current = settings.value(choice.section, choice.key).value_or("");
  if (isOurs && before && (current.starts_with(entry) || !isNewerThan(file, kind))) return;
  if (isOurs) {
    if (!isUsed(choice, current)) return;
    memory.setValue(choice.file, choice.key, current);
    settings.setValue(choice.section, choice.key, chosenIn(choice, entry, current));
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
  if (writeSettings(file, settings)) replaceHostFile(memoryFile(), memory.content(), 0600);
}

bool isOwnProgram(const Command& command) { return lowerCase(command.program).ends_with(".exe"); }

// Pages in files have a class of their own.
bool opensPages() {
  const std::string pageClass = registryText(HKEY_CLASSES_ROOT, ".html");
  return isOwnProgram(splitCommand(commandOf(pageClass, "open")));
}

// As the host would start it, with `word` in the place of what it is to open.
std::vector<std::string> hostCommand(const Command& command, const std::string& word) {
  std::vector<std::string> words = splitCommandLine(command.arguments);
  std::replace_if(
      words.begin(), words.end(),
      [](const std::string& each) { return each == "%1" || lowerCase(each) == "%l"; }, word);
  words.insert(words.begin(), hostPath(command.program));
  return words;
}

// What else the program that opens mail addresses can do: "open" shows the mail, "send" writes one
// with files.
Command mailCommand(const char* verb) {
  constexpr char clients[] = "SOFTWARE\\Clients\\Mail";
  const std::string program = splitCommand(commandOf("mailto", "open")).program;
  HKEY key;
  if (RegOpenKeyEx(HKEY_LOCAL_MACHINE, clients, 0, KEY_READ, &key) != ERROR_SUCCESS) return {};
  Command found;
  char name[MAX_PATH];
  for (DWORD i = 0; found.program.empty() && RegEnumKey(key, i, name, sizeof name) == ERROR_SUCCESS;
       ++i) {
    const std::string verbKey =
        std::string(clients) + "\\" + name + "\\shell\\" + verb + "\\command";
    const Command command = splitCommand(registryText(HKEY_LOCAL_MACHINE, verbKey));
    if (!program.empty() && lowerCase(command.program) == lowerCase(program)) found = command;
  }
  RegCloseKey(key);
  return found;
}

// GNOME's file manager hands files to a service of the host, which puts them into a mail address.
// Any page could write the same one, so it counts only from the service itself. That has a session
// of its own, which no program can enter from outside: a browser that was started there is seen.
constexpr char serviceCheck[] = R"(isFromMailService() {
  service=
  for process in $(pgrep -s 0); do
    [ "$process" = $$ ] && continue
    [ "/proc/$process/exe" -ef /usr/libexec/xdg-desktop-portal-gtk ] || return 1
    service=$process
  done
  [ "$service" ]
}
)";
// The paths stand there as they are, and may hold what is between them.
constexpr char takeFiles[] = R"(  files=${1#'mailto:?subject=&body=&attachment='}
  if [ "$files" != "$1" ]; then
    set --
    while [ "${files#/}" != "$files" ]; do
      file=$files
      while [ ! -e "$file" ] && [ "$file" != "${file%'&attachment=/'*}" ]; do
        file=${file%'&attachment=/'*}
      done
      set -- "$@" "$file"
      files=${files#"$file"}
      files=${files#'&attachment='}
    done
)";

// KDE's file manager writes such an address itself, with each file's own address in it.
constexpr char takeFilesOfManager[] = R"(if [ "/proc/$PPID/exe" -ef /usr/bin/dolphin ] &&
    [ "${1#'mailto:?attach=file:///'}" != "$1" ]; then
  parts=${1#'mailto:?'}
  set --
  while [ "$parts" ]; do
    part=${parts%%'&'*}
    [ "${part#attach=file:///}" = "$part" ] || set -- "$@" "${part#attach=}"
    parts=${parts#"$part"}
    parts=${parts#'&'}
  done
)";

// What it starts leaves the service's session, else the next call would not count.
std::string filesOfHost(const std::vector<std::string>& opening) {
  const Command sending = mailCommand("send");
  if (sending.program.empty()) return {};
  const std::string start = "exec setsid --fork ";
  const std::string send = start + scriptLine(hostCommand(sending, filesWord));
  return std::string(takeFilesOfManager) + "  " + send + "fi\n" + serviceCheck +
         "if isFromMailService; then\n" + takeFiles + "    " + send + "  fi\n  " + start +
         scriptLine(opening) + "fi\n";
}

// Nothing when the registry names no program of this desktop.
std::optional<HostEntry> entryFor(const Kind& kind) {
  const Command command = splitCommand(commandOf(kind.scheme, "open"));
  if (!isOwnProgram(command)) return {};
  HostEntry entry;
  entry.name = kind.title;
  entry.command = hostCommand(command, addressWord);
  if (std::ranges::count(entry.command, addressWord) == 0) entry.command.push_back(addressWord);
  const bool isMail = kind.scheme == std::string_view("mailto");
  entry.starter = makeStarter(std::string("open-") + kind.scheme, entry.command,
                              isMail ? filesOfHost(entry.command) : "");
  entry.icon = hostIcon(command.program, 0, std::string(kind.scheme));
  std::string types;
  for (const Choice& choice : choices)
    if (std::string_view(choice.scheme) == kind.scheme && choice.use <= Choice::forPages)
      types += std::string(choice.key) + ";";
  entry.more = {{"MimeType", types},
                {"Categories", std::string("Network;") + kind.category + ";"},
                {"NoDisplay", "true"},
                {"StartupNotify", "false"}};  // mostly the address goes to a window that is open
  return entry;
}

// XFCE has a form of its own for such a program, and hands it mail addresses without their scheme.
std::string helperText(const Kind& kind, const HostEntry& entry) {
  const std::string address = kind.scheme == std::string("mailto") ? "mailto:%s" : "%s";
  // %B is the first word of the command. Where that is gone, XFCE asks for another program.
  const auto lineOf = [&](const std::vector<std::string>& command) {
    // XFCE takes any other end than a good one for a program that can't be started, and quotes
    // within quotes for blanks.
    std::string line = "setsid --fork \"%B\"";
    for (const std::string& word : launched(command) | std::views::drop(1))
      line += " \"" + (word == addressWord ? address : word) + "\"";
    return line;
  };
  const Command mail = address == "%s" ? Command() : mailCommand("open");
  const std::vector<std::string> alone =
      mail.program.empty() ? std::vector{entry.command.front()} : hostCommand(mail, "");
  return std::string("[Desktop Entry]\nVersion=1.0\nType=X-XFCE-Helper\nNoDisplay=true\nName=") +
         kind.title + "\nIcon=" + entry.icon + "\nX-XFCE-Category=" + kind.helper +
         "\nX-XFCE-Binaries=" + launched(entry.command).front() +
         "\nX-XFCE-Commands=" + lineOf(alone) +
         "\nX-XFCE-CommandsWithParameter=" + lineOf(entry.command) + "\n";
}

// XFCE's file manager would hand files over in an address, as any page could.
std::string sendingText() {
  const Command command = mailCommand("send");
  if (command.program.empty()) return {};
  HostEntry entry;
  entry.name = "Mail Recipient";
  entry.command = hostCommand(command, filesWord);
  entry.icon = "mail-send";
  return entry.text();
}

void keepFile(const std::string& file, const std::string& text) {
  std::error_code error;
  if (text.empty()) {
    std::filesystem::remove(file, error);
  } else if (readHostFile(file) != text) {
    std::filesystem::create_directories(std::filesystem::path(file).parent_path(), error);
    replaceHostFile(file, text, 0644);
  }
}

}  // namespace

void fillHostDefaults() {
  keepFile(hostData("Thunar/sendto/thunar-sendto-email.desktop"), sendingText());
  for (const Kind& kind : kinds) {
    const std::string file = std::string(kind.name) + ".desktop";
    if (isAnotherChosen(kind)) forgetCommand(kind);
    const auto entry = entryFor(kind);
    keepFile(hostData("applications/" + file), entry ? entry->text() : "");
    keepFile(hostData("xfce4/helpers/" + file), entry ? helperText(kind, *entry) : "");
    for (const Choice& choice : choices)
      if (std::string_view(choice.scheme) == kind.scheme)
        changeChoice(choice, kind,
                     entry.has_value() && (choice.use != Choice::forPages || opensPages()));
  }
}

}  // namespace platform::shell
