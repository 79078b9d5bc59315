// The usual folders of the user and of the computer.
#pragma once

#include "platform/com/com.h"

enum SpecialFolder : int {
  CSIDL_DESKTOP = 0x00,
  CSIDL_PROGRAMS = 0x02,
  CSIDL_PERSONAL = 0x05,
  CSIDL_FAVORITES = 0x06,
  CSIDL_STARTUP = 0x07,
  CSIDL_RECENT = 0x08,
  CSIDL_SENDTO = 0x09,
  CSIDL_STARTMENU = 0x0B,
  CSIDL_DESKTOPDIRECTORY = 0x10,
  CSIDL_DRIVES = 0x11,   // no folder on a disk
  CSIDL_NETWORK = 0x12,  // nor this one
  CSIDL_NETHOOD = 0x13,
  CSIDL_FONTS = 0x14,
  CSIDL_TEMPLATES = 0x15,
  CSIDL_COMMON_STARTMENU = 0x16,
  CSIDL_COMMON_PROGRAMS = 0x17,
  CSIDL_COMMON_STARTUP = 0x18,
  CSIDL_COMMON_DESKTOPDIRECTORY = 0x19,
  CSIDL_APPDATA = 0x1A,
  CSIDL_PRINTHOOD = 0x1B,
  CSIDL_LOCAL_APPDATA = 0x1C,
  CSIDL_COMMON_FAVORITES = 0x1F,
  CSIDL_INTERNET_CACHE = 0x20,
  CSIDL_COOKIES = 0x21,
  CSIDL_HISTORY = 0x22,
  CSIDL_COMMON_APPDATA = 0x23,
  CSIDL_WINDOWS = 0x24,
  CSIDL_SYSTEM = 0x25,
  CSIDL_PROGRAM_FILES = 0x26,
  CSIDL_MYPICTURES = 0x27,
  CSIDL_PROGRAM_FILES_COMMON = 0x2B,
  CSIDL_COMMON_DOCUMENTS = 0x2E,
  CSIDL_FLAG_CREATE = 0x8000,
};

// `path` holds MAX_PATH bytes. The user's own folders are where the registry's "Shell Folders"
// say.
BOOL SHGetSpecialFolderPath(HWND owner, LPSTR path, int folder, BOOL create);

// A place of the shell, as a list of items that ends with an empty one. Here it is one item with
// the path, or with the number of a folder that is on no disk. Freed by the shell's allocator or
// with CoTaskMemFree.
#pragma pack(push, 1)
struct SHITEMID {
  WORD cb;
  BYTE abID[1];
};
struct ITEMIDLIST {
  SHITEMID mkid;
};
#pragma pack(pop)
static_assert(sizeof(ITEMIDLIST) == 3);
using LPITEMIDLIST = ITEMIDLIST*;
using LPCITEMIDLIST = const ITEMIDLIST*;

HRESULT SHGetSpecialFolderLocation(HWND owner, int folder, LPITEMIDLIST* list);
// FALSE for a place that is on no disk.
BOOL SHGetPathFromIDList(LPCITEMIDLIST list, LPSTR path);

struct IMalloc : IUnknown {
  static constexpr IID interfaceId = platform::guid("{00000002-0000-0000-C000-000000000046}");
  virtual void* Alloc(SIZE_T size) = 0;
  virtual void* Realloc(void* memory, SIZE_T size) = 0;
  virtual void Free(void* memory) = 0;
  virtual SIZE_T GetSize(void* memory) = 0;
  virtual int DidAlloc(void* memory) = 0;
  virtual void HeapMinimize() = 0;
};
HRESULT SHGetMalloc(IMalloc** allocator);

namespace platform {

// The number of a place that is on no disk, -1 for a path.
int specialFolderOf(LPCITEMIDLIST list);
LPITEMIDLIST itemListOf(const std::string& path);

}  // namespace platform
