// For the suite's libraries: what is a folder, and where Windows lies.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/kernel/kernel.h"

namespace basekit {

// Also on the network, where PathExists never looks.
inline bool isFolder(LPCSTR path) {
  const DWORD attributes = path && *path ? GetFileAttributes(path) : INVALID_FILE_ATTRIBUTES;
  return attributes != INVALID_FILE_ATTRIBUTES && attributes & FILE_ATTRIBUTE_DIRECTORY;
}

inline CString windowsFolder() {
  char folder[MAX_PATH] = "";
  GetWindowsDirectory(folder, sizeof folder);
  return folder;
}

}  // namespace basekit
