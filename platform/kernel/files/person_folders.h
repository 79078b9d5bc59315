// The folders in which the person keeps documents on the host.
#pragma once

#include "platform/kernel/files/drives.h"

namespace platform {

// What stands in place of "My Documents" and what belongs to it, unless the person has kept files
// there already. `systemDrive` is where drive C: lies.
std::vector<ShownFolder> personFolders(const std::string& systemDrive);

}  // namespace platform
