#include "platform/shell/folders.h"

#include <algorithm>

#include "platform/kernel/files/files.h"
#include "platform/kernel/files/folder_tools.h"
#include "platform/kernel/files/paths.h"
#include "platform/kernel/files/person_folders.h"
#include "platform/kernel/system.h"
#include "platform/shell/registry_text.h"

namespace {

constexpr struct {
  int folder;
  const char* name;  // in the registry's "Shell Folders"
  bool common;
} namedFolders[] = {{CSIDL_DESKTOP, "Desktop", false},
                    {CSIDL_PROGRAMS, "Programs", false},
                    {CSIDL_PERSONAL, "Personal", false},
                    {CSIDL_FAVORITES, "Favorites", false},
                    {CSIDL_STARTUP, "Startup", false},
                    {CSIDL_RECENT, "Recent", false},
                    {CSIDL_SENDTO, "SendTo", false},
                    {CSIDL_STARTMENU, "Start Menu", false},
                    {CSIDL_DESKTOPDIRECTORY, "Desktop", false},
                    {CSIDL_NETHOOD, "NetHood", false},
                    {CSIDL_FONTS, "Fonts", false},
                    {CSIDL_TEMPLATES, "Templates", false},
                    {CSIDL_COMMON_STARTMENU, "Common Start Menu", true},
                    {CSIDL_COMMON_PROGRAMS, "Common Programs", true},
                    {CSIDL_COMMON_STARTUP, "Common Startup", true},
                    {CSIDL_COMMON_DESKTOPDIRECTORY, "Common Desktop", true},
                    {CSIDL_APPDATA, "AppData", false},
                    {CSIDL_PRINTHOOD, "PrintHood", false},
                    {CSIDL_LOCAL_APPDATA, "Local AppData", false},
                    {CSIDL_COMMON_FAVORITES, "Common Favorites", true},
                    {CSIDL_INTERNET_CACHE, "Cache", false},
                    {CSIDL_COOKIES, "Cookies", false},
                    {CSIDL_HISTORY, "History", false},
                    {CSIDL_COMMON_APPDATA, "Common AppData", true},
                    {CSIDL_MYPICTURES, "My Pictures", false},
                    {CSIDL_COMMON_DOCUMENTS, "Common Documents", true}};

constexpr char currentVersion[] = "Software\\Microsoft\\Windows\\CurrentVersion";

std::string systemFolder(UINT (*getFolder)(LPSTR, UINT)) {
  char path[MAX_PATH] = "";
  getFolder(path, sizeof path);
  return path;
}

std::string folderPath(int folder) {
  switch (folder) {
    case CSIDL_DESKTOP:
      // The one that the person sees. Programs have theirs in CSIDL_DESKTOPDIRECTORY.
      if (std::string own = platform::windowsPath(platform::personsDesktopOnHost()); !own.empty())
        return own;
      break;
    case CSIDL_WINDOWS:
      return systemFolder(GetWindowsDirectory);
    case CSIDL_SYSTEM:
      return systemFolder(GetSystemDirectory);
    case CSIDL_PROGRAM_FILES:
      return platform::shell::registryText(HKEY_LOCAL_MACHINE, currentVersion, "ProgramFilesDir");
    case CSIDL_PROGRAM_FILES_COMMON:
      return platform::shell::registryText(HKEY_LOCAL_MACHINE, currentVersion, "CommonFilesDir");
    default:
      break;
  }
  for (const auto& named : namedFolders) {
    if (named.folder != folder) continue;
    const std::string registered = platform::shell::registryText(
        named.common ? HKEY_LOCAL_MACHINE : HKEY_CURRENT_USER,
        std::string(currentVersion) + "\\Explorer\\Shell Folders", named.name);
    if (!registered.empty()) return registered;
    for (const platform::ShellFolder& usual : platform::shellFolders()) {
      if (usual.name == named.name) return usual.path;
    }
  }
  return {};
}

// Our items begin with their kind.
enum class ItemKind : BYTE { path = 1, folder = 2 };

LPITEMIDLIST makeList(ItemKind kind, const void* data, std::size_t size) {
  const std::size_t itemSize = sizeof(WORD) + 1 + size;
  if (itemSize > 0xFFFF) return nullptr;
  auto* bytes = static_cast<BYTE*>(CoTaskMemAlloc(itemSize + sizeof(WORD)));
  if (!bytes) return nullptr;
  const WORD stored = static_cast<WORD>(itemSize);
  std::memcpy(bytes, &stored, sizeof stored);
  bytes[2] = static_cast<BYTE>(kind);
  std::memcpy(bytes + 3, data, size);
  std::memset(bytes + itemSize, 0, sizeof(WORD));
  return reinterpret_cast<LPITEMIDLIST>(bytes);
}

std::string_view dataOf(LPCITEMIDLIST list, ItemKind kind) {
  constexpr std::size_t head = 3;
  if (!list || list->mkid.cb < head || list->mkid.abID[0] != static_cast<BYTE>(kind)) return {};
  return {reinterpret_cast<const char*>(list) + head, list->mkid.cb - head};
}

class TaskAllocator : public IMalloc {
 public:
  HRESULT QueryInterface(REFIID iid, void** object) override {
    const bool known = iid == IUnknown::interfaceId || iid == IMalloc::interfaceId;
    *object = known ? this : nullptr;
    return known ? S_OK : E_NOINTERFACE;
  }
  ULONG AddRef() override { return 1; }
  ULONG Release() override { return 1; }
  void* Alloc(SIZE_T size) override { return CoTaskMemAlloc(size); }
  void* Realloc(void* memory, SIZE_T size) override { return CoTaskMemRealloc(memory, size); }
  void Free(void* memory) override { CoTaskMemFree(memory); }
  SIZE_T GetSize(void*) override { return static_cast<SIZE_T>(-1); }
  int DidAlloc(void*) override { return -1; }
  void HeapMinimize() override {}
};

}  // namespace

BOOL SHGetSpecialFolderPath(HWND, LPSTR path, int folder, BOOL create) {
  using platform::isFolder;
  const std::string found = folderPath(folder & 0xFF);
  if (found.empty() || found.size() >= MAX_PATH) return FALSE;
  if ((create || folder & CSIDL_FLAG_CREATE) && !isFolder(found)) platform::createFolders(found);
  lstrcpyn(path, found.c_str(), MAX_PATH);
  return isFolder(found);
}

HRESULT SHGetSpecialFolderLocation(HWND owner, int folder, LPITEMIDLIST* list) {
  *list = nullptr;
  if (folder == CSIDL_DRIVES || folder == CSIDL_NETWORK) {
    *list = makeList(ItemKind::folder, &folder, sizeof folder);
    return *list ? S_OK : E_OUTOFMEMORY;
  }
  char path[MAX_PATH] = "";
  if (!SHGetSpecialFolderPath(owner, path, folder, TRUE)) return E_INVALIDARG;
  *list = platform::itemListOf(path);
  return *list ? S_OK : E_OUTOFMEMORY;
}

BOOL SHGetPathFromIDList(LPCITEMIDLIST list, LPSTR path) {
  *path = '\0';
  const std::string_view found = dataOf(list, ItemKind::path);
  if (found.empty() || found.size() > MAX_PATH) return FALSE;
  lstrcpyn(path, found.data(), static_cast<int>(found.size()));  // with its closing zero
  return TRUE;
}

HRESULT SHGetMalloc(IMalloc** allocator) {
  static TaskAllocator shared;
  *allocator = &shared;
  return S_OK;
}

int platform::specialFolderOf(LPCITEMIDLIST list) {
  const std::string_view data = dataOf(list, ItemKind::folder);
  int folder = -1;
  if (data.size() == sizeof folder) std::memcpy(&folder, data.data(), sizeof folder);
  return folder;
}

LPITEMIDLIST platform::itemListOf(const std::string& path) {
  return makeList(ItemKind::path, path.c_str(), path.size() + 1);
}
