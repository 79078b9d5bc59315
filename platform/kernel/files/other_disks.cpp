// Files of the host that lie on none of the drives, as on a stick: their disk becomes one.
#include "platform/kernel/files/other_disks.h"

#include <sys/stat.h>

#include <sstream>

#include "platform/kernel/files/drives.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/session.h"

namespace platform {
namespace {

// Climbs while the parent lies on the same device. For `/media/a/stick/x/y` it stops at
// `/media/a/stick` if `/media/a` is on another one. A failed stat also ends the climb.
std::string diskOf(std::filesystem::path file) {
  struct stat own {
  }, above{};
  while (file != file.root_path() && ::stat(file.c_str(), &own) == 0 &&
         ::stat(file.parent_path().c_str(), &above) == 0 && own.st_dev == above.st_dev)
    file = file.parent_path();
  return file;
}

// An error while looking counts as gone too, since exists then returns false.
bool isGone(const Drive& drive) {
  std::error_code error;
  return drive.type == DRIVE_REMOVABLE && !drive.hostFolder.empty() &&
         !std::filesystem::exists(drive.hostFolder, error);
}

void removeGoneDrives() {
  for (const Drive& drive : drives())
    if (isGone(drive)) removeDrive(drive.letter);
}

// Blanks and the like stand in the list as "\040".
std::string withoutCodes(const std::string& text) {
  std::string plain;
  for (std::size_t i = 0; i < text.size(); ++i) {
    // The three digits are octal: `My\040Stick` gives 32, a blank. The list writes a real
    // backslash as a code as well.
    const bool isCode = text[i] == '\\' && i + 3 < text.size();
    plain += isCode ? static_cast<char>(std::stoi(text.substr(i + 1, 3), nullptr, 8)) : text[i];
    if (isCode) i += 3;
  }
  return plain;
}

}  // namespace

std::string reachHostFile(const std::string& file) {
  std::string path = windowsPath(file);
  std::error_code missing;
  const std::filesystem::path real = std::filesystem::canonical(file, missing);
  // Nothing to do if a drive reaches the file already, or if it can't be resolved.
  if (!path.empty() || missing) return path;
  // Frees the letters of vanished disks before one is chosen.
  removeGoneDrives();
  const std::string disk = diskOf(real);
  // Takes the first free letter; if E to Z are all in use, no drive is defined.
  for (char letter = 'E'; letter <= 'Z'; ++letter) {
    if (driveTable()->find(letter)) continue;
    defineDrive({.letter = letter,
                 .type = DRIVE_REMOVABLE,
                 .hostFolder = disk,
                 .label = std::filesystem::path(disk).filename()});
    break;
  }
  return windowsPath(file);
}

std::vector<std::string> disksIn(const std::string& mounts) {
  std::vector<std::string> disks;
  std::istringstream lines(mounts);
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::string device, place;
    words >> device >> place;
    // Decoded only now, as a plain blank would have split the place into two words.
    if (place.starts_with("/media/") || place.starts_with("/run/media/"))
      disks.push_back(withoutCodes(place));
  }
  return disks;
}

void findMountedDisks() {
  if (!isPersonsDesktop()) return;
  removeGoneDrives();
  // Called for the drive that it defines, not for the path. Disks that this user can't list and
  // enter are passed over.
  for (const std::string& disk : disksIn(readHostFile("/proc/self/mounts").value_or("")))
    if (access(disk.c_str(), R_OK | X_OK) == 0) reachHostFile(disk);
}

}  // namespace platform
