// A folder of favourites on disk: Internet shortcuts and further folders.
#pragma once

#include "platform/classlib/classlib.h"

inline constexpr char favoriteExtension[] = ".url";

// What one folder holds, as the browser shows it: each list sorted by name, without regard to
// letter case. Other files are left out, and folders named "Channels".
struct FavoritesFolder {
  std::vector<CString> folders;
  std::vector<CString> favorites;  // without their extension
};

FavoritesFolder readFavoritesFolder(const CString& path);
bool IsChannelsFolder(const char* name);
bool isSortedBefore(const CString& first, const CString& second);

// Whether a name that a person gives stays in its folder; the disk refuses what else it can't keep.
bool mayBeName(const CString& name);
// What is left of a page's title.
CString proposedName(const CString& title);

CString joinPath(const CString& folder, const CString& name);
CString favoritePath(const CString& folder, const CString& name);
// The address that a shortcut holds; empty without one.
CString readFavorite(const CString& path);
