// Bookmarks as a folder of Internet shortcuts.
#pragma once

#include "suite/import/bookmarks/bookmark.h"

// All shortcuts of the folder and those below it.
Bookmarks readFavoritesFolder(const CString& folder);
// Adds them to the folder, each in a folder of its own path. One that had the same name before is
// replaced; of the new ones none takes another's place. False: some couldn't be written.
[[nodiscard]] bool writeFavoritesFolder(const CString& folder, const Bookmarks& bookmarks);
