// Disks of the host that are none of the person's drives yet.
#pragma once

#include <string>
#include <vector>

namespace platform {

// Where the host shows the sticks and discs that the person has put in, from its list of mounts.
std::vector<std::string> disksIn(const std::string& mounts);
// They become drives, and those that are gone are none any more.
void findMountedDisks();

}  // namespace platform
