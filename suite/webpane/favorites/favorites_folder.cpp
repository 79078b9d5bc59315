#include "suite/webpane/favorites/favorites_folder.h"

#include "platform/kernel/files/origin.h"
#include "platform/kernel/files/paths.h"
#include "platform/kernel/kernel.h"
#include "platform/windows/controls/lists/sorting.h"
#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"
#include "suite/webpane/frame/address_history.h"

bool IsChannelsFolder(const char* name) { return CString(name).CompareNoCase("Channels") == 0; }

bool isSortedBefore(const CString& first, const CString& second) {
  return platform::compareForSorting(first.view(), second.view()) < 0;
}

FavoritesFolder readFavoritesFolder(const CString& path) {
  FavoritesFolder found;
  WIN32_FIND_DATA entry;
  const HANDLE walk = FindFirstFile(joinPath(path, "*.*"), &entry);
  if (walk == INVALID_HANDLE_VALUE) return found;
  do {
    const CString name = entry.cFileName;
    if (name == "." || name == "..") continue;
    if (entry.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY) {
      if (!IsChannelsFolder(name)) found.folders.push_back(name);
    } else if (const int dot = name.ReverseFind('.');
               dot >= 0 && name.Mid(dot).CompareNoCase(favoriteExtension) == 0) {
      found.favorites.push_back(name.Left(dot));
    }
  } while (FindNextFile(walk, &entry));
  FindClose(walk);
  std::ranges::stable_sort(found.folders, isSortedBefore);
  std::ranges::stable_sort(found.favorites, isSortedBefore);
  return found;
}

bool mayBeName(const CString& name) {
  return name.FindOneOf("\\/:") < 0 && name.SpanIncluding(". ") != name;
}

CString proposedName(const CString& title) {
  constexpr int longest = 160;  // fits into folders in folders, too
  CString name = title;
  CFileSystem::RemoveInvalidFileNameCharacters(name.GetBuffer(name.GetLength()));
  name.ReleaseBuffer();
  while (name.Replace("  ", " ")) {
  }
  name = cutToSize(name.Trim(), longest).TrimRight();
  return platform::isDeviceName(name.view()) ? "_" + name : name;  // "con.example" is no file
}

CString joinPath(const CString& folder, const CString& name) {
  CString path;
  CPathParser::MakePath(path, folder, name);
  return path;
}
CString favoritePath(const CString& folder, const CString& name) {
  return joinPath(folder, name + favoriteExtension);
}
// The script of a stranger's would run in the page that is open, such as a bank's.
CString readFavorite(const CString& path) {
  const CString address = CURL(path).GetURL();
  const bool isStrangers = platform::isFileFromOutside(path.GetString());
  return isStrangers && isScriptAddress(address) ? CString() : address;
}
