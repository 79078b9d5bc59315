// What the desktop shows for a file: its name, kind and icon.
#pragma once

#include "platform/kernel/types.h"

struct SHFILEINFO {
  HICON hIcon;
  int iIcon;
  DWORD dwAttributes;
  CHAR szDisplayName[MAX_PATH];
  CHAR szTypeName[80];
};
static_assert(sizeof(SHFILEINFO) == 352);

enum ShellFileInfoFlags : UINT {
  SHGFI_LARGEICON = 0x0,
  SHGFI_SMALLICON = 0x1,
  SHGFI_OPENICON = 0x2,
  SHGFI_SHELLICONSIZE = 0x4,
  SHGFI_PIDL = 0x8,
  SHGFI_USEFILEATTRIBUTES = 0x10,  // the file is not looked at
  SHGFI_ICON = 0x100,              // the caller destroys it
  SHGFI_DISPLAYNAME = 0x200,
  SHGFI_TYPENAME = 0x400,
  SHGFI_ATTRIBUTES = 0x800,
  SHGFI_ICONLOCATION = 0x1000,
  SHGFI_SYSICONINDEX = 0x4000,
};
// With SHGFI_SYSICONINDEX the result is the image list that all callers share and none destroys;
// else it is TRUE on success.
DWORD_PTR SHGetFileInfo(LPCSTR path, DWORD attributes, SHFILEINFO* info, UINT size, UINT flags);
