// Finds entries of a folder whatever their letter case. The listings of large folders are kept,
// since reading one anew for each new file would make copying a full folder take forever; the
// host's change notices, read before each look-up, keep them true for all programs.
#pragma once

#include <string>

namespace platform {

// The entry's name on the host; empty when the folder has none.
std::string findInFolder(const std::string& folder, const std::string& name);

}  // namespace platform
