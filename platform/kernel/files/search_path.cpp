#include <sstream>

#include "platform/kernel/files/files.h"
#include "platform/kernel/files/paths.h"
#include "platform/kernel/modules/module_object.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

template <class Function>
std::string folder(Function getFolder) {
  char buffer[MAX_PATH] = "";
  getFolder(buffer, MAX_PATH);
  return buffer;
}

std::vector<std::string> searchedFolders() {
  std::vector<std::string> folders = {
      folderOf(programModule()->path()),
      folder([](LPSTR buffer, UINT size) { GetCurrentDirectory(size, buffer); }),
      folder(GetSystemDirectory), folder(GetWindowsDirectory)};
  std::string path(GetEnvironmentVariable("PATH", nullptr, 0), 0);
  path.resize(GetEnvironmentVariable("PATH", path.data(), static_cast<DWORD>(path.size())));
  std::istringstream parts(path);
  for (std::string part; std::getline(parts, part, ';');) {
    std::erase(part, '"');
    if (!part.empty()) folders.push_back(part);
  }
  return folders;
}

}  // namespace

std::string fullPathOf(const std::string& name) {
  const auto path = fullPath(name);
  return path ? path->text() : std::string();
}

std::string folderOf(const std::string& path) {
  const std::size_t end = path.rfind('\\');
  return end == std::string::npos ? std::string() : path.substr(0, end);
}

std::string fileNameOf(const std::string& path) { return path.substr(path.rfind('\\') + 1); }

bool isFile(const std::string& path) {
  const DWORD attributes = GetFileAttributes(path.c_str());
  return attributes != INVALID_FILE_ATTRIBUTES && !(attributes & FILE_ATTRIBUTE_DIRECTORY);
}

std::string searchFile(const std::string& name) {
  for (const std::string& searched : searchedFolders()) {
    const std::string path = searched + (searched.ends_with('\\') ? "" : "\\") + name;
    if (isFile(path)) return path;
  }
  return {};
}

}  // namespace platform
