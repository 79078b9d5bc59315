// A file on its way to its place lies beside it as a draft until it is whole, so that nobody ever
// finds a part of it there. The draft's name tells which program it belongs to: what a killed one
// leaves behind goes with the next draft in that folder.
#pragma once

#include <string>

namespace platform {

// An empty file, which only the user can read as long as it replaces another one. Empty when it
// can't be made; sets the last error.
std::string makeDraft(const std::string& target);

void removeAbandonedDrafts(const std::string& folder);

// A new name for a draft that Windows programs don't see.
std::string hiddenDraftName();
// The place of such a draft for a file of the host; it isn't made yet.
std::string hostDraftOf(const std::string& hostFile);

}  // namespace platform
