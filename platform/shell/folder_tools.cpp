#include "platform/shell/folder_tools.h"

#include "platform/kernel/files/files.h"

bool platform::shell::isFolder(const std::string& path) {
  const DWORD attributes = GetFileAttributes(path.c_str());
  return attributes != INVALID_FILE_ATTRIBUTES && attributes & FILE_ATTRIBUTE_DIRECTORY;
}

void platform::shell::createFolders(const std::string& path) {
  for (std::size_t end = path.find('\\', 3); end != std::string::npos;
       end = path.find('\\', end + 1))
    CreateDirectory(path.substr(0, end).c_str(), nullptr);
  CreateDirectory(path.c_str(), nullptr);
}
