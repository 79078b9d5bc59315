// Files of the host that lie on none of the drives, as on a stick: their disk becomes one.
#include <sys/stat.h>

#include "platform/kernel/files/drives.h"

namespace platform {
namespace {

std::string diskOf(std::filesystem::path file) {
  struct stat own {
  }, above{};
  while (file != file.root_path() && ::stat(file.c_str(), &own) == 0 &&
         ::stat(file.parent_path().c_str(), &above) == 0 && own.st_dev == above.st_dev)
    file = file.parent_path();
  return file;
}

bool isGone(const Drive& drive) {
  std::error_code error;
  return drive.type == DRIVE_REMOVABLE && !drive.hostFolder.empty() &&
         !std::filesystem::exists(drive.hostFolder, error);
}

}  // namespace

std::string reachHostFile(const std::string& file) {
  std::string path = windowsPath(file);
  std::error_code missing;
  const std::filesystem::path real = std::filesystem::canonical(file, missing);
  if (!path.empty() || missing) return path;
  for (const Drive& drive : drives())
    if (isGone(drive)) removeDrive(drive.letter);
  const std::string disk = diskOf(real);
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

}  // namespace platform
