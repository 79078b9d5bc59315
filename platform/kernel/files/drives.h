// The drives of the desktop as the layer uses them: where they lie on the host, which folders of
// them lie elsewhere, and how much room is left where a test has set a limit.
#pragma once

#include <optional>

#include "platform/kernel/files/files.h"

namespace platform {

struct ShownFolder {
  std::string path;        // Windows form
  std::string hostFolder;  // without links
};

struct DriveTable {
  std::vector<Drive> drives;  // sorted by letter; hostFolder without links
  std::vector<ShownFolder> shown;

  const Drive* find(char letter) const;
};

// As the desktop's settings say now.
std::shared_ptr<const DriveTable> driveTable();

// Room of a drive with a limit, counted for all programs together. Others pass every claim.
bool claimSpace(const Drive& drive, std::int64_t bytes);
void releaseSpace(const Drive& drive, std::int64_t bytes);
std::int64_t freeSpace(const Drive& drive);

}  // namespace platform
