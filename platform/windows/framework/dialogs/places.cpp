/*
 * Collects the folders and drives that file windows offer, and answers questions about where a
 * folder lies among them. usualPlaces asks the shell and the drives anew at each call; placeAbove
 * searches such a list by means of leadsTo, and folderAbove uses it to treat the listed places
 * differently from other folders.
 */
#include "platform/windows/framework/dialogs/places.h"

#include <algorithm>
#include <filesystem>

#include "platform/kernel/files/files.h"
#include "platform/kernel/files/folder_tools.h"
#include "platform/kernel/files/other_disks.h"
#include "platform/shell/file_info.h"
#include "platform/shell/folders.h"

namespace platform {
namespace {

CString specialFolder(int folder) {
  char path[MAX_PATH] = "";
  SHGetSpecialFolderPath(HWND(), path, folder, FALSE);
  return path;
}

CString nameOfDrive(const CString& root) {
  SHFILEINFO info{};
  const bool isKnown = SHGetFileInfo(root, 0, &info, sizeof info, SHGFI_DISPLAYNAME) != 0;
  return isKnown ? CString(info.szDisplayName) : root;
}

}  // namespace

std::vector<UsualPlace> usualPlaces() {
  const CString documents = specialFolder(CSIDL_PERSONAL);
  std::vector<UsualPlace> places;
  for (const auto& [folder, name] :
       {std::pair{specialFolder(CSIDL_DESKTOP), "Desktop"}, std::pair{documents, "Documents"},
        std::pair{documents + "\\Downloads", "Downloads"},
        std::pair{specialFolder(CSIDL_MYPICTURES), "Pictures"}})
    if (isFolder(folder)) places.push_back({folder, name});
  findMountedDisks();
  const DWORD drives = GetLogicalDrives();
  for (int drive = 0; drive < 26; ++drive) {
    // Bit 0 stands for A:, so bit 2 gives "C:\".
    if (!(drives & (1u << drive))) continue;
    const CString root = CString(static_cast<char>('A' + drive)) + ":\\";
    places.push_back({root, nameOfDrive(root)});
  }
  return places;
}

bool leadsTo(const CString& place, const CString& folder) {
  const auto withSlash = [](const CString& path) {
    return path.Right(1) == "\\" ? path : path + "\\";
  };
  // Both paths end in a backslash before they are compared, so "C:\Doc" does not count as being
  // above "C:\Documents", while a folder leads to itself. Case is ignored.
  const CString start = withSlash(place);
  return withSlash(folder).Left(start.GetLength()).CompareNoCase(start) == 0;
}

// The longest match wins: a folder below the documents finds them and not their drive. The result
// points into places, so it lasts only as long as that vector stays unchanged; null if none
// matches.
const UsualPlace* placeAbove(const std::vector<UsualPlace>& places, const CString& folder) {
  const UsualPlace* nearest = nullptr;
  for (const UsualPlace& place : places)
    if (leadsTo(place.folder, folder) &&
        (!nearest || place.folder.GetLength() > nearest->folder.GetLength()))
      nearest = &place;
  return nearest;
}

CString folderAbove(const CString& folder) {
  const int slash = folder.ReverseFind('\\');
  // A backslash at index 2 belongs to the root and is kept: "C:\Work" gives "C:\", but
  // "C:\Work\Old" gives "C:\Work".
  const CString above = slash == 2 ? folder.Left(3) : folder.Left(slash);
  const std::vector<UsualPlace> places = usualPlaces();
  if (std::ranges::find(places, folder, &UsualPlace::folder) == places.end()) return above;
  // For a listed place the parent is taken from the host's path, and the plain cut above serves
  // only if that has no Windows path.
  const std::string real = std::filesystem::path(hostPath(folder.GetString())).parent_path();
  const CString seen(windowsPath(real));
  return seen.IsEmpty() ? above : seen;
}

int pictureOfFolder(const CString& folder, HIMAGELIST& pictures) {
  SHFILEINFO info{};
  const auto list =
      SHGetFileInfo(folder, 0, &info, sizeof info, SHGFI_SYSICONINDEX | SHGFI_SMALLICON);
  // Written only if the shell returns a list.
  if (list) pictures = HIMAGELIST(static_cast<DWORD>(list));
  return info.iIcon;
}

}  // namespace platform
