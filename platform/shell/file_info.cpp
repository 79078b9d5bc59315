/*
 * Answers what to show for a path or item list by filling an Appearance: name, type and where its
 * icon is. SHGetFileInfo gets it from fileAppearance, copies the parts that the flags ask for, and
 * goes to SystemImages only when a picture is wanted. Icons are found either by looking at the
 * file, through fileIcon, or from its name and the registry alone, through kindIcon. fileIcon and
 * linkIcon call each other, so that a link without an icon of its own shows that of its target.
 */
#include "platform/shell/file_info.h"

#include <map>
#include <mutex>

#include "platform/kernel/files/files.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/modules/module_object.h"
#include "platform/kernel/system.h"
#include "platform/shell/links.h"
#include "platform/shell/opening.h"
#include "platform/shell/registry_text.h"
#include "platform/windows/painting/icons.h"
#include "platform/windows/painting/image_list.h"

namespace platform {
namespace {

constexpr char systemIcons[] = "shell32.dll";
// Each number is the index of an icon in the file that systemIcons names, so the values can't be
// reordered freely.
enum SystemIcon {
  documentIcon = 0,
  programIcon = 2,
  folderIcon = 3,
  openFolderIcon = 4,
  floppyIcon = 5,
  hardDiskIcon = 6,
  networkDriveIcon = 7,
  cdRomIcon = 8,
  computerIcon = 9,
  networkIcon = 10,
  packageIcon = 11,
  soundIcon = 12,
  pictureIcon = 13,
  filmIcon = 14,
  textIcon = 15,
  tableIcon = 16,
  slidesIcon = 17,
  pdfIcon = 18,
  pageIcon = 19,
  stickIcon = 20,
};

// Of files that no program here has claimed.
constexpr struct {
  SystemIcon icon;
  // Each extension, the last one too, ends in a blank. The search is for the extension with its
  // blank, so .doc isn't found inside .docx.
  std::string_view extensions;
} kindsOfFiles[] = {
    {packageIcon, ".zip .7z .rar .tar .gz .tgz .bz2 .xz .zst .cab .deb .rpm .jar "},
    {soundIcon, ".mp3 .ogg .oga .opus .flac .wav .m4a .aac .wma .mid .midi .aif .aiff "},
    {pictureIcon, ".jpg .jpeg .png .gif .bmp .tif .tiff .webp .svg .heic .avif .xcf .psd "},
    {filmIcon, ".mp4 .m4v .avi .mpg .mpeg .mkv .mov .webm .ogv .wmv .flv .swf "},
    {textIcon, ".odt .ott .doc .docx .dot .dotx .rtf .sxw .wpd "},
    {tableIcon, ".ods .ots .xls .xlsx .sxc .csv "},
    {slidesIcon, ".odp .otp .ppt .pptx .pps .ppsx .sxi "},
    {pdfIcon, ".pdf .ps .eps "},
    {pageIcon, ".htm .html .xhtml .mht .mhtml "}};

struct Appearance {
  std::string name;
  std::string type;
  std::string iconFile = systemIcons;
  int iconIndex = documentIcon;
};

std::string extensionOf(const std::string& file) {
  const std::string name = fileNameOf(file);
  const std::size_t dot = name.rfind('.');
  return dot == std::string::npos ? std::string() : lowerCase(name.substr(dot));
}

bool isFolder(DWORD attributes) {
  // INVALID_FILE_ATTRIBUTES has all bits set, so without the first test a missing file would pass
  // for a folder.
  return attributes != INVALID_FILE_ATTRIBUTES && attributes & FILE_ATTRIBUTE_DIRECTORY;
}

int iconOfKind(const std::string& extension) {
  for (const auto& kind : kindsOfFiles)
    if (!extension.empty() && kind.extensions.find(extension + " ") != std::string_view::npos)
      return kind.icon;
  return documentIcon;
}

Appearance driveAppearance(const std::string& root) {
  static constexpr struct {
    UINT kind;
    const char* type;
    SystemIcon icon;
  } kinds[] = {{DRIVE_FIXED, "Local Disk", hardDiskIcon},
               {DRIVE_REMOVABLE, "3½-Inch Floppy Disk", floppyIcon},
               {DRIVE_REMOTE, "Network Drive", networkDriveIcon},
               {DRIVE_CDROM, "Compact Disc", cdRomIcon},
               {DRIVE_RAMDISK, "RAM Disk", hardDiskIcon}};
  const UINT kind = GetDriveType(root.c_str());
  Appearance result{"", "Disk", systemIcons, hardDiskIcon};
  for (const auto& known : kinds) {
    if (known.kind != kind) continue;
    result.type = known.type;
    result.iconIndex = known.icon;
  }
  // Only A and B are shown as floppies; a removable drive with a later letter gets the stick.
  if (kind == DRIVE_REMOVABLE && upperCase(root)[0] > 'B') {
    result.type = "Removable Disk";
    result.iconIndex = stickIcon;
  }
  // Starts empty, so that a drive whose label can't be read is named by its type, as in Local Disk
  // (C:).
  char label[MAX_PATH] = "";
  GetVolumeInformation(root.c_str(), label, sizeof label, nullptr, nullptr, nullptr, nullptr, 0);
  result.name = (*label ? label : result.type) + " (" + upperCase(root.substr(0, 2)) + ")";
  return result;
}

std::string typeOf(const std::string& file) {
  const std::string extension = extensionOf(file);
  const std::string className = fileClassOf(file);
  if (!className.empty()) {
    const std::string name = shell::registryText(HKEY_CLASSES_ROOT, className);
    if (!name.empty()) return name;
  }
  if (extension == ".exe") return "Application";
  // a.xyz gives XYZ File; a name without a dot, or with nothing after it, gives File.
  return extension.size() < 2 ? "File" : upperCase(extension.substr(1)) + " File";
}

// Of a file that may be anywhere, as on a server: what its name tells.
void kindIcon(const std::string& file, Appearance& look) {
  std::string iconFile;
  int index = 0;
  // An icon file equal to the file itself comes from %1 in the registry and would mean opening the
  // file, so the default look stays.
  if (!classIcon(file, iconFile, index) || iconFile == file) return;
  look.iconFile = iconFile;
  look.iconIndex = index;
}

Appearance fileAppearance(const std::string& path, DWORD attributes, UINT flags) {
  if (path.size() == 3 && path[1] == ':') return driveAppearance(path);
  Appearance result;
  result.name = fileNameOf(path);
  if (isFolder(attributes)) {
    result.type = "File Folder";
    result.iconIndex = flags & SHGFI_OPENICON ? openFolderIcon : folderIcon;
    return result;
  }
  result.type = typeOf(path);
  const std::string extension = extensionOf(path);
  if (extension == ".lnk" || extension == ".url")
    result.name.resize(result.name.size() - extension.size());
  if (flags & SHGFI_USEFILEATTRIBUTES)
    kindIcon(path, result);
  else
    fileIcon(path, result.iconFile, result.iconIndex);
  // The built-in table is asked only while the look is still the plain document, so another icon
  // registered for the class wins over it. An .exe that has found no icon gets the program's here.
  if (result.iconFile == systemIcons && result.iconIndex == documentIcon)
    result.iconIndex = extension == ".exe" ? SystemIcon{programIcon} : iconOfKind(extension);
  return result;
}

// Pictures of both sizes, in the same places of two lists that every caller shares.
class SystemImages {
 public:
  static SystemImages& instance() {
    static SystemImages& images = *new SystemImages;
    return images;
  }

  int indexOf(const Appearance& look) {
    // Held over the whole extraction, so that two threads asking for the same icon can't both add
    // it, and both lists grow in step.
    std::lock_guard guard(lock_);
    const std::pair key{upperCase(look.iconFile), look.iconIndex};
    const auto known = places_.find(key);
    if (known != places_.end()) return known->second;
    HICON large, small;
    ExtractIconEx(look.iconFile.c_str(), look.iconIndex, &large, &small, 1);
    if (!large && key.first != upperCase(std::string_view(systemIcons)))
      ExtractIconEx(systemIcons, documentIcon, &large, &small, 1);
    const int place = ImageList_AddIcon(large_, large);
    // Each icon adds a picture to both lists, the large one standing in for a missing small one,
    // because a single index serves both.
    ImageList_AddIcon(small_, small ? small : large);
    DestroyIcon(large);
    DestroyIcon(small);
    return places_[key] = place;
  }
  HIMAGELIST list(UINT flags) const { return flags & SHGFI_SMALLICON ? small_ : large_; }

 private:
  std::mutex lock_;
  HIMAGELIST large_ = ImageList_Create(32, 32, ILC_COLOR32 | ILC_MASK, 16, 16);
  HIMAGELIST small_ = ImageList_Create(16, 16, ILC_COLOR32 | ILC_MASK, 16, 16);
  std::map<std::pair<std::string, int>, int> places_;
};

bool linkIcon(const std::string& file, std::string& iconFile, int& index) {
  CComPtr<IShellLink> link;
  CComPtr<IPersistFile> linkFile;
  char text[MAX_PATH] = "";
  if (FAILED(link.CoCreateInstance(CLSID_ShellLink)) || FAILED(link.QueryInterface(&linkFile)) ||
      FAILED(linkFile->Load(CComBSTR(file.c_str()), 0)))
    return false;
  link->GetIconLocation(text, sizeof text, &index);
  iconFile = text;
  if (!iconFile.empty()) return true;
  link->GetPath(text, sizeof text, nullptr, 0);
  // A link to another link is refused: fileIcon would come back here, and two links to each other
  // would never end.
  if (!*text || extensionOf(text) == ".lnk") return false;
  fileIcon(text, iconFile, index);
  return true;
}

}  // namespace

void fileIcon(const std::string& file, std::string& iconFile, int& index) {
  const std::string extension = extensionOf(file);
  iconFile = file;
  index = 0;
  const bool isModule = extension == ".exe" || extension == ".dll" || extension == ".ico";
  // With index -1 ExtractIconEx returns the number of icons. A module without any goes on to its
  // class and then to the system's icons.
  if (isModule && ExtractIconEx(file.c_str(), -1, nullptr, nullptr, 0) > 0) return;
  if (extension == ".lnk" && linkIcon(file, iconFile, index)) return;
  // linkIcon may have changed both results before it failed; this step or the last one sets them
  // again.
  if (classIcon(file, iconFile, index)) return;
  iconFile = systemIcons;
  index = isFolder(GetFileAttributes(file.c_str())) ? folderIcon : documentIcon;
}

}  // namespace platform

using namespace platform;

DWORD_PTR SHGetFileInfo(LPCSTR path, DWORD attributes, SHFILEINFO* info, UINT, UINT flags) {
  Appearance look;
  if (flags & SHGFI_PIDL) {
    const auto* list = reinterpret_cast<LPCITEMIDLIST>(path);
    char found[MAX_PATH] = "";
    const int folder = specialFolderOf(list);
    if (folder == CSIDL_DRIVES) look = {"My Computer", "System Folder", systemIcons, computerIcon};
    if (folder == CSIDL_NETWORK)
      look = {"My Network Places", "System Folder", systemIcons, networkIcon};
    if (folder < 0) {
      if (!SHGetPathFromIDList(list, found)) return 0;
      // An ordinary item is turned into its path and asked about again, without the flag that
      // would have the path taken for an item list.
      return SHGetFileInfo(found, attributes, info, 0, flags & ~UINT{SHGFI_PIDL});
    }
  } else {
    if (!(flags & SHGFI_USEFILEATTRIBUTES)) attributes = GetFileAttributes(path);
    if (attributes == INVALID_FILE_ATTRIBUTES) return 0;
    look = fileAppearance(path, attributes, flags);
  }
  if (info) {
    if (flags & SHGFI_DISPLAYNAME) lstrcpyn(info->szDisplayName, look.name.c_str(), MAX_PATH);
    if (flags & SHGFI_TYPENAME)
      lstrcpyn(info->szTypeName, look.type.c_str(), sizeof info->szTypeName);
    if (flags & SHGFI_ATTRIBUTES) info->dwAttributes = attributes;
    // Shares szDisplayName with the name above and overwrites it when both are asked for.
    if (flags & SHGFI_ICONLOCATION) lstrcpyn(info->szDisplayName, look.iconFile.c_str(), MAX_PATH);
    if (flags & (SHGFI_ICON | SHGFI_ICONLOCATION)) info->iIcon = look.iconIndex;
  }
  if (!(flags & (SHGFI_SYSICONINDEX | SHGFI_ICON))) return TRUE;
  SystemImages& images = SystemImages::instance();
  const int place = images.indexOf(look);
  // Replaces the index within the icon file, which may have been set above, by the place in the
  // shared lists.
  if (info) info->iIcon = place;
  if (info && flags & SHGFI_ICON)
    info->hIcon = ImageList_GetIcon(images.list(flags), place, ILD_NORMAL);
  return flags & SHGFI_SYSICONINDEX ? images.list(flags).number() : TRUE;
}
