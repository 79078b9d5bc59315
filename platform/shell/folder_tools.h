// Layer-internal: whether a path is a folder, and making one.
#pragma once

#include <string>

namespace platform::shell {

bool isFolder(const std::string& path);
// With the folders that lead there. What exists stays.
void createFolders(const std::string& path);

}  // namespace platform::shell
