// What the user's pages have left behind (WININET): every address that was fetched and kept, and
// every cookie, whose source name is "Cookie:USER@DOMAIN/PATH".
#pragma once

#include "platform/kernel/types.h"

inline constexpr DWORD NORMAL_CACHE_ENTRY = 0x00000001;
inline constexpr DWORD COOKIE_CACHE_ENTRY = 0x00100000;

struct INTERNET_CACHE_ENTRY_INFO {
  DWORD dwStructSize;
  LPSTR lpszSourceUrlName;
  LPSTR lpszLocalFileName;  // null: kept by the engine in a form of its own
  DWORD CacheEntryType;
  DWORD dwUseCount;
  DWORD dwHitRate;
  DWORD dwSizeLow;
  DWORD dwSizeHigh;
  FILETIME LastModifiedTime;
  FILETIME ExpireTime;
  FILETIME LastAccessTime;
  FILETIME LastSyncTime;
  LPSTR lpHeaderInfo;
  DWORD dwHeaderInfoSize;
  LPSTR lpszFileExtension;
  DWORD dwExemptDelta;
};

// The texts of an entry follow it in the buffer. Too small a buffer gives ERROR_INSUFFICIENT_BUFFER
// and the size needed, and the same entry again next time; the end is ERROR_NO_MORE_ITEMS. Entries
// may be deleted during the walk. A pattern of null or "*.*" gives all, "cookie:" the cookies and
// "visited:" none.
HANDLE FindFirstUrlCacheEntry(LPCSTR pattern, INTERNET_CACHE_ENTRY_INFO* entry, DWORD* size);
BOOL FindNextUrlCacheEntry(HANDLE walk, INTERNET_CACHE_ENTRY_INFO* entry, DWORD* size);
BOOL FindCloseUrlCache(HANDLE walk);
// All entries but cookies: `percent` is 100, `kept` COOKIE_CACHE_ENTRY, and there is no `folder`.
BOOL FreeUrlCacheSpace(LPCSTR folder, DWORD percent, DWORD kept);
// By source name; ERROR_FILE_NOT_FOUND when there is no such entry.
BOOL DeleteUrlCacheEntry(LPCSTR sourceName);
