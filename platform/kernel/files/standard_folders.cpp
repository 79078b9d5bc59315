/*
 * Makes the folders of drive C: below a folder of the host, and lists the shell's special folders
 * by their Windows paths. The table `shell` serves both: makeStandardFolders turns its paths into
 * host folders, after those of `systemFolders`, and shellFolders hands them out with the drive in
 * front. A single look at one folder spares the work when it has been done before.
 */
#include "platform/kernel/files/standard_folders.h"

#include <sys/stat.h>

#include <string_view>

#include "platform/kernel/files/files.h"

namespace platform {
namespace {

constexpr std::string_view systemFolders[] = {"Windows\\System",
                                              "Windows\\System32",
                                              "Windows\\INF",
                                              "Windows\\Help",
                                              "Windows\\Fonts",
                                              "Windows\\Media",
                                              "Program Files\\Common Files",
                                              "Temp"};

// Paths are relative to the drive. The last entry must stay the one that is made after all others,
// as its presence ends makeStandardFolders early. For the same reason a folder added here doesn't
// appear on a drive that already has the last one.
constexpr struct {
  const char* name;
  const char* path;
  bool common;
} shell[] = {
    {"Desktop", "Documents and Settings\\User\\Desktop", false},
    {"Programs", "Documents and Settings\\User\\Start Menu\\Programs", false},
    {"Start Menu", "Documents and Settings\\User\\Start Menu", false},
    {"Startup", "Documents and Settings\\User\\Start Menu\\Programs\\Startup", false},
    {"Personal", "My Documents", false},
    {"My Pictures", "My Documents\\My Pictures", false},
    {"Favorites", "Documents and Settings\\User\\Favorites", false},
    {"Recent", "Documents and Settings\\User\\Recent", false},
    {"SendTo", "Documents and Settings\\User\\SendTo", false},
    {"NetHood", "Documents and Settings\\User\\NetHood", false},
    {"PrintHood", "Documents and Settings\\User\\PrintHood", false},
    {"Templates", "Documents and Settings\\User\\Templates", false},
    {"AppData", "Documents and Settings\\User\\Application Data", false},
    {"Local AppData", "Documents and Settings\\User\\Local Settings\\Application Data", false},
    {"Cache", "Documents and Settings\\User\\Local Settings\\Temporary Internet Files", false},
    {"History", "Documents and Settings\\User\\Local Settings\\History", false},
    {"Cookies", "Documents and Settings\\User\\Cookies", false},
    {"Fonts", "Windows\\Fonts", false},
    {"Common Desktop", "Documents and Settings\\All Users\\Desktop", true},
    {"Common Programs", "Documents and Settings\\All Users\\Start Menu\\Programs", true},
    {"Common Start Menu", "Documents and Settings\\All Users\\Start Menu", true},
    {"Common Startup", "Documents and Settings\\All Users\\Start Menu\\Programs\\Startup", true},
    {"Common Favorites", "Documents and Settings\\All Users\\Favorites", true},
    {"Common AppData", "Documents and Settings\\All Users\\Application Data", true},
    {"Common Documents", "Documents and Settings\\All Users\\Documents", true},
};

// Makes each level in turn, as mkdir makes only one: "Windows\System" gives host/Windows, then
// host/Windows/System. Where a folder exists, mkdir fails and changes nothing, so parents that
// several paths share may come up again.
void makeFolders(std::string host, std::string_view path) {
  while (!path.empty()) {
    const std::size_t end = std::min(path.find('\\'), path.size());
    host += "/" + std::string(path.substr(0, end));
    mkdir(host.c_str(), 0700);
    // At the last part `end` is the size, and one more would reach beyond the text: of "Temp" 4
    // letters go, not 5.
    path.remove_prefix(std::min(end + 1, path.size()));
  }
}

}  // namespace

void makeStandardFolders(const std::string& host) {
  // The last one that is made tells that all are there.
  std::string last = shell[std::size(shell) - 1].path;
  std::replace(last.begin(), last.end(), '\\', '/');
  struct stat status;
  // If an earlier run broke off, this folder is missing, and all are gone through again.
  if (stat((host + "/" + last).c_str(), &status) == 0) return;
  mkdir(host.c_str(), 0700);
  for (const std::string_view folder : systemFolders) makeFolders(host, folder);
  for (const auto& folder : shell) makeFolders(host, folder.path);
}

std::vector<ShellFolder> shellFolders() {
  std::vector<ShellFolder> result;
  for (const auto& folder : shell)
    result.push_back({folder.name, std::string("C:\\") + folder.path, folder.common});
  return result;
}

}  // namespace platform
