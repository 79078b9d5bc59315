// Renames and deletions that wait for the next start of Windows.
#pragma once

#include <string>

namespace platform {

// Windows paths; an empty target deletes the source.
bool queueRename(const std::string& source, const std::string& target);
void withdrawDeletion(const std::string& path);

// A move that replaces an existing file, whatever Windows version the program sees. The new file
// has the rights of the old one, and a link to it still leads there. What writes a file that a
// person may have goes this way, or by CopyFile: the old one stays until the new one is whole.
bool replaceFile(const std::string& source, const std::string& target);

}  // namespace platform
