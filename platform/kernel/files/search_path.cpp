#include <sstream>

#include "platform/kernel/files/files.h"
#include "platform/kernel/files/paths.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/modules/layer_folder.h"
#include "platform/kernel/modules/module_object.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

std::string folder(UINT (*getFolder)(LPSTR, UINT)) {
  char buffer[MAX_PATH] = "";
  getFolder(buffer, MAX_PATH);
  return buffer;
}

bool isFromRoot(const std::string& path) {
  return path.size() > 2 && path[1] == ':' && path[2] == '\\';
}

// Never the current folder: it follows the person into folders where strangers' files lie.
std::vector<std::string> searchedFolders() {
  std::vector<std::string> folders = {folderOf(programModule()->path()), folder(GetSystemDirectory),
                                      folder(GetWindowsDirectory)};
  std::string path(GetEnvironmentVariable("PATH", nullptr, 0), 0);
  path.resize(GetEnvironmentVariable("PATH", path.data(), static_cast<DWORD>(path.size())));
  std::istringstream parts(path);
  for (std::string part; std::getline(parts, part, ';');) {
    std::erase(part, '"');
    if (isFromRoot(part)) folders.push_back(part);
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

std::string fileAt(const std::string& path) {
  if (isFile(path)) return path;
  constexpr struct {
    UINT (*getFolder)(LPSTR, UINT);
    const char* name;
  } systemFiles[] = {{GetWindowsDirectory, "regedit.exe"}, {GetSystemDirectory, "shell32.dll"}};
  for (const auto& file : systemFiles) {
    if (!equalIgnoringCase(path, folder(file.getFolder) + "\\" + file.name)) continue;
    const auto host = layerFolder() / file.name;
    return std::filesystem::exists(host) ? modulePath(host) : std::string();
  }
  return {};
}

std::string searchFile(const std::string& name) {
  for (const std::string& searched : searchedFolders()) {
    const std::string path = fileAt(searched + (searched.ends_with('\\') ? "" : "\\") + name);
    if (!path.empty()) return path;
  }
  return {};
}

}  // namespace platform
