/*
 * Tells whether a path names a folder and makes a folder together with those above it.
 */
#include "platform/kernel/files/folder_tools.h"

#include "platform/kernel/files/files.h"

bool platform::isFolder(const char* path) {
  const DWORD attributes = path && *path ? GetFileAttributes(path) : INVALID_FILE_ATTRIBUTES;
  return attributes != INVALID_FILE_ATTRIBUTES && attributes & FILE_ATTRIBUTE_DIRECTORY;
}

void platform::createFolders(const std::string& path) {
  // From index 3 it skips `C:\`; for `C:\a\b` it makes `C:\a` here, `C:\a\b` below.
  for (std::size_t end = path.find('\\', 3); end != std::string::npos;
       end = path.find('\\', end + 1))
    CreateDirectory(path.substr(0, end).c_str(), nullptr);
  CreateDirectory(path.c_str(), nullptr);
}
