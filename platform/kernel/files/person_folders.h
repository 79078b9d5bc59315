// The folders in which the person keeps documents on the host.
#pragma once

#include "platform/kernel/files/drives.h"

namespace platform {

// What stands in place of "My Documents" and what belongs to it, unless the person has kept files
// there already. `systemDrive` is where drive C: lies.
std::vector<ShownFolder> personFolders(const std::string& systemDrive);

std::string personsDesktopOnHost();  // empty: none, or not for this desktop of ours

// The host's paths of all folders that it makes for a person, whatever language names them.
std::vector<std::string> personFoldersOnHost();

}  // namespace platform
