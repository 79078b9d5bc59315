// The Start menu's links in the applications menu, and what starts with a session.
#include <unistd.h>

#include <algorithm>

#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/initialization_text.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/modules/layer_folder.h"
#include "platform/kernel/processes/processes.h"
#include "platform/kernel/processes/session.h"
#include "platform/kernel/system.h"
#include "platform/shell/folders.h"
#include "platform/shell/host/host_entry.h"
#include "platform/shell/host/host_places.h"
#include "platform/shell/link_file.h"
#include "platform/shell/registry_text.h"
#include "platform/windows/manager/host/screen.h"

namespace platform::shell {
namespace {

constexpr std::string_view entryPrefix = "quorvanta-menu-", entrySuffix = ".desktop";

std::filesystem::path hostFolderOf(int place) {
  char folder[MAX_PATH] = "";
  return SHGetSpecialFolderPath(nullptr, folder, place, FALSE) ? hostPath(folder) : std::string();
}

bool isLink(const std::filesystem::path& file) {
  return lowerCase(file.extension().string()) == ".lnk";
}

std::vector<std::filesystem::path> linksBelow(const std::filesystem::path& folder) {
  std::vector<std::filesystem::path> links;
  std::error_code error;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, error))
    if (isLink(entry.path())) links.push_back(entry.path());
  return links;
}

std::string fileNameOf(const std::filesystem::path& link, const std::filesystem::path& menu) {
  std::string name;
  for (const char letter : lowerCase(link.lexically_relative(menu).replace_extension().string()))
    if (IsCharAlphaNumeric(letter))
      name += letter;
    else if (!name.empty() && name.back() != '-')
      name += '-';
  return std::string(entryPrefix) + name;
}

// All programs stand in one menu there, so each also bears the name of its folder: behind its own,
// as some hosts cut all but the first words.
std::string titleOf(const std::filesystem::path& link, const std::filesystem::path& menu) {
  const std::filesystem::path folder = link.parent_path();
  const std::string own = link.stem();
  return folder == menu ? own : own + " - " + folder.filename().string();
}

// Nothing when the link leads to no program.
std::optional<HostEntry> entryFor(const std::filesystem::path& file, const std::string& title,
                                  const std::string& name) {
  const auto link = readLink(readHostFile(file).value_or(""));
  if (!link || !lowerCase(link->target).ends_with(".exe")) return {};
  const std::string program = hostPath(link->target);
  if (::access(program.c_str(), F_OK) != 0) return {};
  HostEntry entry;
  entry.name = title;
  entry.group = file.parent_path().filename();
  entry.command = splitCommandLine(link->arguments);
  entry.command.insert(entry.command.begin(), program);
  if (!link->folder.empty()) entry.folder = hostPath(link->folder);
  const bool hasIcon = !link->iconFile.empty();
  entry.icon = hostIcon(hasIcon ? link->iconFile : link->target, link->iconIndex, name);
  entry.more = {{"Categories", "Network;"}};
  return entry;
}

// Some hosts name a window by the entry of its program. Where several entries open one program, a
// hidden one stands for all: it has the name of their folder.
void nameWindows(std::map<std::string, HostEntry>& entries) {
  std::map<std::string, std::vector<HostEntry*>> programs;
  for (auto& [name, entry] : entries) programs[entry.command.front()].push_back(&entry);
  for (const auto& [program, own] : programs) {
    const std::string kind = hostClassOf(program);
    HostEntry* named = own.front();
    if (own.size() > 1) {
      named = &entries[std::string(entryPrefix) + "windows-" + kind];
      *named = *own.front();
      named->name = own.front()->group;
      named->command = {program};
      named->more = {{"NoDisplay", "true"}};
    }
    named->more.emplace_back("StartupWMClass", kind);
  }
}

}  // namespace

void fillHostMenu() {
  const std::filesystem::path applications = hostData("applications");
  std::map<std::string, HostEntry> entries;
  for (const int place : {CSIDL_COMMON_PROGRAMS, CSIDL_PROGRAMS}) {
    const std::filesystem::path menu = hostFolderOf(place);
    const std::filesystem::path startup =
        hostFolderOf(place == CSIDL_PROGRAMS ? CSIDL_STARTUP : CSIDL_COMMON_STARTUP);
    if (menu.empty()) continue;
    for (const std::filesystem::path& link : linksBelow(menu)) {
      if (link.parent_path() == startup) continue;
      const std::string title = titleOf(link, menu), name = fileNameOf(link, menu);
      if (auto entry = entryFor(link, title, name)) entries[name] = std::move(*entry);
    }
  }
  nameWindows(entries);
  std::map<std::string, std::string> wanted;
  for (const auto& [name, entry] : entries) wanted[name + std::string(entrySuffix)] = entry.text();
  std::error_code error;
  for (const auto& file : std::filesystem::directory_iterator(applications, error)) {
    const std::string name = file.path().filename();
    if (name.starts_with(entryPrefix) && !wanted.contains(name))
      std::filesystem::remove(file.path(), error);
  }
  if (!wanted.empty()) std::filesystem::create_directories(applications, error);
  for (const auto& [name, text] : wanted)
    if (readHostFile(applications / name) != text) replaceHostFile(applications / name, text, 0644);
}

namespace {

bool hasRunValues(HKEY root) {
  HKEY key;
  if (RegOpenKeyEx(root, "Software\\Microsoft\\Windows\\CurrentVersion\\Run", 0, KEY_READ, &key) !=
      ERROR_SUCCESS)
    return false;
  char name[MAX_PATH];
  DWORD size = sizeof name;
  const LONG result = RegEnumValue(key, 0, name, &size, nullptr, nullptr, nullptr, nullptr);
  RegCloseKey(key);
  return result != ERROR_NO_MORE_ITEMS;
}

// Once it is installed, the layer no longer needs the place that it came from.
std::string nextStartProgram() {
  char system[MAX_PATH] = "";
  GetSystemDirectory(system, sizeof system);
  const std::filesystem::path installed = hostPath(std::string(system) + "\\nextstart");
  std::error_code error;
  return std::filesystem::exists(installed, error) ? installed : layerFolder() / "nextstart";
}

}  // namespace

// One entry for all, as each start of Windows looks anew at what is to be started. The person may
// have switched it off by the host's own means.
void fillHostAutostart() {
  const std::filesystem::path file = hostSettings("autostart/quorvanta.desktop");
  const bool isNeeded = hasRunValues(HKEY_LOCAL_MACHINE) || hasRunValues(HKEY_CURRENT_USER) ||
                        !linksBelow(hostFolderOf(CSIDL_COMMON_STARTUP)).empty() ||
                        !linksBelow(hostFolderOf(CSIDL_STARTUP)).empty();
  std::error_code error;
  if (!isNeeded) {
    std::filesystem::remove(file, error);
    return;
  }
  HostEntry entry;
  entry.name = "Quorvanta";
  entry.command = {nextStartProgram()};
  const IniText before(readHostFile(file).value_or("")), wanted(entry.text());
  const auto valueOf = [](const IniText& text, const char* key) {
    return text.value("Desktop Entry", key).value_or("");
  };
  const auto isAsWanted = [&](const char* key) {
    return valueOf(before, key) == valueOf(wanted, key);
  };
  if (valueOf(before, "Hidden") == "true" || (isAsWanted("Exec") && isAsWanted("TryExec"))) return;
  std::filesystem::create_directories(file.parent_path(), error);
  replaceHostFile(file, entry.text(), 0644);
}

}  // namespace platform::shell
