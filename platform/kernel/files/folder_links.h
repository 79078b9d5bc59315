// Links that the host's user put into a folder. Listing the folder shows what a link leads to, and
// leaves it out when that lies off the drive; whoever empties or copies a folder must know them.
#pragma once

#include <string>
#include <vector>

namespace platform {

// The names of all links in the folder, also of those that lead nowhere. DeleteFile removes a link
// and never what it leads to.
std::vector<std::string> linksIn(const std::string& folder);

}  // namespace platform
