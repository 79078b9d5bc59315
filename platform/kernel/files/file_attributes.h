// Attributes and times of files. The host keeps most of them; what it has no place for (hidden,
// system, archive, a set time of creation) is kept with the file as an extended attribute, or in
// the desktop's folder where the file system has none.
#pragma once

#include <sys/stat.h>

#include <string>

#include "platform/kernel/files/file_notes.h"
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

// These return an error code, 0 for success.
DWORD changeAttributes(const std::string& host, DWORD attributes);
// Null: stays as it is.
DWORD changeTimes(const std::string& host, const FILETIME* created, const FILETIME* accessed,
                  const FILETIME* written);

// What takes the place of a file belongs to whom that one did, and is open to the same people. It
// stays read-only, if it is, and no program from outside may be run.
void passPlace(const std::string& fromHost, const std::string& toHost);

FILETIME fileTimeOf(const timespec& time);
timespec timeOf(const FILETIME& time);

}  // namespace platform
