// Layer-internal: short notes that stay with a file of the host, as extended attributes or, where
// its disk has none, in the desktop's folder.
#pragma once

#include <sys/stat.h>

#include <optional>
#include <string>

#include "platform/kernel/types.h"

namespace platform {

// `name`: of the extended attribute.
std::optional<std::string> noteOf(const std::string& host, const char* name);
// These return an error code, 0 for success. A read-only file takes notes, too.
DWORD keepNote(const std::string& host, const char* name, const std::string& note);
DWORD forgetNote(const std::string& host, const char* name);

inline bool isReadOnlyFile(const struct stat& status) {
  return S_ISREG(status.st_mode) && !(status.st_mode & S_IWUSR);
}

}  // namespace platform
