/*
 * Collects the names of the links directly inside a folder by reading it on the host, without
 * following them; a path that isn't an existing folder gives an empty list.
 */
#include "platform/kernel/files/folder_links.h"

#include <filesystem>

#include "platform/kernel/files/paths.h"

namespace platform {

std::vector<std::string> linksIn(const std::string& folder) {
  std::vector<std::string> links;
  const auto place = findPlace(folder.c_str());
  if (!place || !place->isFolder()) return links;
  std::error_code error;
  for (std::filesystem::directory_iterator entry(place->host, error), end; !error && entry != end;
       entry.increment(error)) {
    if (entry->is_symlink(error)) links.push_back(nameForWindows(entry->path().filename()));
  }
  return links;
}

}  // namespace platform
