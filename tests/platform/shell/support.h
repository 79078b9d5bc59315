// What the tests of this folder share.
#pragma once

#include <gmock/gmock.h>

#include <fstream>
#include <string>

#include "platform/kernel/files/files.h"

// Writes through the host's path instead of the emulated file functions, and replaces what the
// file held before.
inline void writeFile(const std::string& path, const std::string& content) {
  std::ofstream(platform::hostPath(path), std::ios::binary) << content;
}
// A missing file reads as empty text, which tests use to show that nothing was written.
inline std::string readFile(const std::string& path) {
  std::ifstream in(platform::hostPath(path), std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}
inline bool exists(const std::string& path) {
  return GetFileAttributes(path.c_str()) != INVALID_FILE_ATTRIBUTES;
}
