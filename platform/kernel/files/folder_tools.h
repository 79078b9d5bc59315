// Whether a path is a folder, and making one.
#pragma once

#include <string>

namespace platform {

bool isFolder(const char* path);
inline bool isFolder(const std::string& path) { return isFolder(path.c_str()); }
// With the folders that lead there. What exists stays.
void createFolders(const std::string& path);

}  // namespace platform
