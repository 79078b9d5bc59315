#include "platform/kernel/files/person_folders.h"

#include <algorithm>
#include <cstdlib>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/session.h"

namespace platform {
namespace {

constexpr struct {
  const char* path;
  const char* setting;  // in the host's list of the person's folders
  const char* usual;    // without a setting
} folders[] = {{"C:\\My Documents", "XDG_DOCUMENTS_DIR", "Documents"},
               {"C:\\My Documents\\My Pictures", "XDG_PICTURES_DIR", "Pictures"},
               {"C:\\My Documents\\Downloads", "XDG_DOWNLOAD_DIR", "Downloads"}};

// As in: XDG_DOCUMENTS_DIR="$HOME/Documents"
std::string settingIn(const std::string& list, const std::string& name, const std::string& home) {
  const std::string start = name + "=\"";
  std::size_t at = list.find(start);
  while (at != list.npos && at > 0 && list[at - 1] != '\n') at = list.find(start, at + 1);
  if (at == list.npos) return {};
  at += start.size();
  const std::string value = list.substr(at, list.find('"', at) - at);
  constexpr std::string_view homeVariable = "$HOME";
  return value.starts_with(homeVariable) ? home + value.substr(homeVariable.size()) : value;
}

std::string listOfFolders() { return readHostFile(hostSettings("user-dirs.dirs")).value_or(""); }

// Empty when there is none.
std::string folderIn(const std::string& list, const char* setting, const char* usual) {
  const char* const home = getenv("HOME");
  if (!home) return {};
  std::string place = settingIn(list, setting, home);
  if (place.empty()) place = std::string(home) + "/" + usual;
  std::error_code missing;
  const std::filesystem::path real = std::filesystem::canonical(place, missing);
  return !missing && std::filesystem::is_directory(real, missing) ? real.string() : std::string();
}

bool holdsFiles(const std::string& folder) {
  std::error_code error;
  return std::any_of(std::filesystem::recursive_directory_iterator(folder, error), {},
                     [](const auto& entry) {
                       std::error_code gone;
                       return !entry.is_directory(gone);
                     });
}

}  // namespace

std::vector<ShownFolder> personFolders(const std::string& systemDrive) {
  std::vector<ShownFolder> shown;
  if (!isPersonsDesktop() || holdsFiles(systemDrive + "/My Documents")) return shown;
  const std::string list = listOfFolders();
  for (const auto& folder : folders)
    if (const std::string real = folderIn(list, folder.setting, folder.usual); !real.empty())
      shown.push_back({folder.path, real});
  return shown;
}

std::string personsDesktopOnHost() {
  return isPersonsDesktop() ? folderIn(listOfFolders(), "XDG_DESKTOP_DIR", "Desktop")
                            : std::string();
}

std::vector<std::string> personFoldersOnHost() {
  constexpr std::pair<const char*, const char*> all[] = {
      {"XDG_DESKTOP_DIR", "Desktop"},     {"XDG_DOWNLOAD_DIR", "Downloads"},
      {"XDG_DOCUMENTS_DIR", "Documents"}, {"XDG_PICTURES_DIR", "Pictures"},
      {"XDG_MUSIC_DIR", "Music"},         {"XDG_VIDEOS_DIR", "Videos"},
      {"XDG_TEMPLATES_DIR", "Templates"}, {"XDG_PUBLICSHARE_DIR", "Public"}};
  const std::string list = listOfFolders();
  std::vector<std::string> found;
  for (const auto& [setting, usual] : all)
    if (const std::string real = folderIn(list, setting, usual); !real.empty())
      found.push_back(real);
  return found;
}

}  // namespace platform
