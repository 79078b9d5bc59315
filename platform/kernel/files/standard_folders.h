// The folders that every Windows has, made on drive C: the first time somebody looks.
#pragma once

#include <string>

namespace platform {

inline constexpr const char* windowsFolder = "C:\\Windows";
inline constexpr const char* temporaryFolder = "C:\\Temp";

// `host` is where drive C: lies.
void makeStandardFolders(const std::string& host);

}  // namespace platform
