// Content that a power cut can't take any more.
#pragma once

#include <string>
#include <vector>

namespace platform {

// Returns when all of it is on the disk. False: the disk refused some.
bool settleFiles(const std::vector<std::string>& paths);
// Brings what a long file has by now on its way, so that there is less to wait for later.
void beginToSettle(const std::string& path);

}  // namespace platform
