// For the suite's libraries: what is a folder, and where Windows lies.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/kernel/files/folder_tools.h"
#include "platform/kernel/kernel.h"

namespace basekit {

using platform::isFolder;  // also on the network, where PathExists never looks

inline CString windowsFolder() {
  char folder[MAX_PATH] = "";
  GetWindowsDirectory(folder, sizeof folder);
  return folder;
}

}  // namespace basekit
