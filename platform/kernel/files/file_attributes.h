// Attributes and times of files. The host keeps most of them; what it has no place for (hidden,
// system, archive, a set time of creation) is kept with the file as an extended attribute, or in
// the desktop's folder where the file system has none.
#pragma once

#include <sys/stat.h>

#include <string>

#include "platform/kernel/types.h"

namespace platform {

struct FileFacts {
  DWORD attributes = 0;
  FILETIME created{};
  FILETIME accessed{};
  FILETIME written{};
  std::uint64_t size = 0;
};

FileFacts factsOf(const std::string& host, const struct stat& status);

inline bool isReadOnlyFile(const struct stat& status) {
  return S_ISREG(status.st_mode) && !(status.st_mode & S_IWUSR);
}

// These return an error code, 0 for success.
DWORD changeAttributes(const std::string& host, DWORD attributes);
// Null: stays as it is.
DWORD changeTimes(const std::string& host, const FILETIME* created, const FILETIME* accessed,
                  const FILETIME* written);

// Windows knows no permission to run, but the host starts programs, too. What takes the content or
// the place of one may be run like it.
void passRightToRun(const std::string& fromHost, const std::string& toHost);

FILETIME fileTimeOf(const timespec& time);
timespec timeOf(const FILETIME& time);

}  // namespace platform
