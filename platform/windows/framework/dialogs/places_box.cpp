#include "platform/windows/framework/dialogs/places_box.h"

#include "platform/kernel/files/files.h"
#include "platform/kernel/files/other_disks.h"
#include "platform/kernel/files/person_folders.h"
#include "platform/shell/file_info.h"
#include "platform/shell/folders.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/controls/front_procedure.h"

namespace platform {
namespace {

struct Place {
  CString folder;
  CString name;  // empty: the one that the desktop shows
};

struct Places {
  std::vector<CString> folders;  // by the numbers of the box's items
};
using PlacesBoxes = FrontProcedures<Places>;

LRESULT CALLBACK procedure(HWND box, UINT message, WPARAM wParam, LPARAM lParam) {
  const auto front = PlacesBoxes::instance().at(box, message);
  return CallWindowProc(front.usual, box, message, wParam, lParam);
}

bool isFolder(const CString& path) {
  const DWORD attributes = GetFileAttributes(path);
  return attributes != INVALID_FILE_ATTRIBUTES && (attributes & FILE_ATTRIBUTE_DIRECTORY);
}

CString specialFolder(int folder) {
  char path[MAX_PATH] = "";
  SHGetSpecialFolderPath(HWND(), path, folder, FALSE);
  return path;
}

std::vector<Place> usualPlaces() {
  const std::string ownDesktop = windowsPath(personsDesktopOnHost());
  const CString desktop =
      ownDesktop.empty() ? specialFolder(CSIDL_DESKTOPDIRECTORY) : CString(ownDesktop.c_str());
  const CString documents = specialFolder(CSIDL_PERSONAL);
  std::vector<Place> places;
  for (const Place& place : {Place{desktop, "Desktop"}, Place{documents, "Documents"},
                             Place{documents + "\\Downloads", "Downloads"}})
    if (isFolder(place.folder)) places.push_back(place);
  findMountedDisks();
  const DWORD drives = GetLogicalDrives();
  for (int drive = 0; drive < 26; ++drive)
    if (drives & (1u << drive))
      places.push_back({CString(static_cast<char>('A' + drive)) + ":\\", ""});
  return places;
}

// Whether the folder is that place or lies below it.
bool leadsTo(const CString& place, const CString& folder) {
  const auto withSlash = [](const CString& path) {
    return path.Right(1) == "\\" ? path : path + "\\";
  };
  const CString start = withSlash(place);
  return withSlash(folder).Left(start.GetLength()).CompareNoCase(start) == 0;
}

class Filling {
 public:
  explicit Filling(HWND box) : box_(box) { SendMessage(box, CB_RESETCONTENT, 0, 0); }

  void add(const CString& folder, const CString& name, int indent) {
    SHFILEINFO info{};
    const auto pictures = SHGetFileInfo(folder, 0, &info, sizeof info,
                                        SHGFI_SYSICONINDEX | SHGFI_SMALLICON | SHGFI_DISPLAYNAME);
    if (pictures) SendMessage(box_, CBEM_SETIMAGELIST, 0, static_cast<LPARAM>(pictures));
    CString text = name.IsEmpty() ? CString(info.szDisplayName) : name;
    COMBOBOXEXITEM item{};
    item.mask = CBEIF_TEXT | CBEIF_IMAGE | CBEIF_SELECTEDIMAGE | CBEIF_INDENT;
    item.iItem = -1;
    item.pszText = text.GetBuffer(0);
    item.iImage = item.iSelectedImage = info.iIcon;
    item.iIndent = indent;
    SendMessage(box_, CBEM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&item));
    folders_.push_back(folder);
  }
  const std::vector<CString>& folders() const { return folders_; }

 private:
  HWND box_;
  std::vector<CString> folders_;
};

}  // namespace

void showPlaces(HWND box, const CString& openFolder) {
  const std::vector<Place> places = usualPlaces();
  const Place* start = nullptr;  // the nearest one above the open folder
  for (const Place& place : places)
    if (leadsTo(place.folder, openFolder) &&
        (!start || place.folder.GetLength() > start->folder.GetLength()))
      start = &place;

  Filling filling(box);
  std::size_t open = 0;
  for (const Place& place : places) {
    filling.add(place.folder, place.name, 0);
    if (&place != start) continue;
    int indent = 0;
    for (int end = place.folder.GetLength(); end < openFolder.GetLength();) {
      const int next = openFolder.Find('\\', end + 1);
      end = next < 0 ? openFolder.GetLength() : next;
      filling.add(openFolder.Left(end), "", ++indent);
    }
    open = filling.folders().size() - 1;
  }
  PlacesBoxes::instance().put(box, procedure,
                              [&](Places& data) { data.folders = filling.folders(); });
  SendMessage(box, CB_SETCURSEL, open, 0);
}

CString chosenPlace(HWND box) {
  const auto chosen = static_cast<std::size_t>(SendMessage(box, CB_GETCURSEL, 0, 0));
  const Places places = PlacesBoxes::instance().at(box, WM_NULL).data;
  return chosen < places.folders.size() ? places.folders[chosen] : CString();
}

}  // namespace platform
