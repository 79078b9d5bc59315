/*
 * Shows the fetched pages and the cookies as one cache in the manner of WinINet. A search copies
 * all matching entries into a walk, a kernel object behind a handle, and then gives them out one
 * by one into the caller's buffer. Deleting goes straight to the page index or the cookie store,
 * so it doesn't disturb a walk under way. Failures are told by SetLastError.
 */
#include "platform/internet/page_cache.h"

#include <cstring>
#include <ctime>

#include "platform/internet/cookie_store.h"
#include "platform/internet/page_index.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/processes/objects.h"
#include "platform/kernel/system.h"

using namespace platform;

namespace {

struct CacheEntry {
  std::string source;
  DWORD type = NORMAL_CACHE_ENTRY;
  std::int64_t fetched = 0;
  std::int64_t expires = 0;
  DWORD uses = 1;
};

// What there was when it began.
struct CacheWalk : KernelObject {
  std::vector<CacheEntry> entries;
  // The entry to give next. It moves on only after that one has fitted into the buffer.
  std::size_t next = 0;
};

std::string userName() {
  char name[256] = {};
  DWORD size = sizeof name;
  return GetUserName(name, &size) ? lowerCase(name) : "user";
}
std::string sourceOf(const Cookie& cookie) {
  // Asked for once, as each cookie needs it, and not destroyed at the program's end.
  static const auto& user = *new std::string(userName());
  return "Cookie:" + user + "@" + cookie.domain + cookie.path;
}

// Any other pattern gives an empty list, which the caller sees as the end of the entries.
std::vector<CacheEntry> entriesFor(const std::string& pattern) {
  std::vector<CacheEntry> entries;
  const bool wantsAll = pattern.empty() || pattern == "*.*";
  if (wantsAll) {
    if (const auto index = PageIndex::current())
      for (const FetchedPage& page : index->all())
        entries.push_back({page.address, NORMAL_CACHE_ENTRY, page.fetched, 0, page.uses});
  }
  // Cookies without an expiry are left out. Each is compared only with the entry before it, so
  // those of one place are joined when they follow one another, and the entry has the expiry of
  // the first.
  if (wantsAll || equalIgnoringCase(pattern, "cookie:")) {
    // One entry stands for all cookies of a place, as one file once did.
    if (const auto store = CookieStore::current())
      for (const Cookie& cookie : store->all())
        if (const std::string source = sourceOf(cookie);
            cookie.expires && (entries.empty() || entries.back().source != source))
          entries.push_back({source, COOKIE_CACHE_ENTRY | NORMAL_CACHE_ENTRY, 0, cookie.expires});
  }
  return entries;
}

// FILETIME counts steps of 100 nanoseconds from 1601. Second 1 of 1970 becomes (1 + 11644473600) *
// 10000000 = 116444736010000000, split into two halves. 0 and less give an empty time, which
// stands for unknown.
FILETIME timeOf(std::int64_t seconds) {
  if (seconds <= 0) return {};
  constexpr std::int64_t from1601 = 11'644'473'600;
  const auto ticks = static_cast<std::uint64_t>((seconds + from1601) * 10'000'000);
  return {static_cast<DWORD>(ticks), static_cast<DWORD>(ticks >> 32)};
}

bool give(const CacheEntry& entry, INTERNET_CACHE_ENTRY_INFO* info, DWORD* size) {
  const auto needed =
      static_cast<DWORD>(sizeof(INTERNET_CACHE_ENTRY_INFO) + entry.source.size() + 1);
  // The caller learns the size needed in either case, while its own is kept for the comparison.
  const DWORD given = std::exchange(*size, needed);
  if (!info || given < needed) {
    SetLastError(ERROR_INSUFFICIENT_BUFFER);
    return false;
  }
  *info = {};
  info->dwStructSize = sizeof *info;
  // The text begins right behind the structure: "abc" takes 4 bytes there with its final zero. It
  // lives only as long as the caller's buffer.
  info->lpszSourceUrlName = reinterpret_cast<char*>(info + 1);
  std::memcpy(info->lpszSourceUrlName, entry.source.c_str(), entry.source.size() + 1);
  info->CacheEntryType = entry.type;
  info->dwHitRate = entry.uses;
  info->LastAccessTime = info->LastSyncTime = timeOf(entry.fetched);
  info->ExpireTime = timeOf(entry.expires);
  return true;
}

bool next(CacheWalk& walk, INTERNET_CACHE_ENTRY_INFO* entry, DWORD* size) {
  // First, since `give` writes through the pointer without a test.
  if (!size) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return false;
  }
  if (walk.next >= walk.entries.size()) {
    SetLastError(ERROR_NO_MORE_ITEMS);
    return false;
  }
  if (!give(walk.entries[walk.next], entry, size)) return false;
  ++walk.next;
  return true;
}

}  // namespace

HANDLE FindFirstUrlCacheEntry(LPCSTR pattern, INTERNET_CACHE_ENTRY_INFO* entry, DWORD* size) {
  const auto walk = std::make_shared<CacheWalk>();
  walk->entries = entriesFor(pattern ? pattern : "");
  // The walk gets a handle only when its first entry was given. After too small a buffer the
  // caller has nothing to close and begins a new search.
  return next(*walk, entry, size) ? addObject(walk) : HANDLE();
}

BOOL FindNextUrlCacheEntry(HANDLE handle, INTERNET_CACHE_ENTRY_INFO* entry, DWORD* size) {
  if (const auto walk = findObject<CacheWalk>(handle)) return next(*walk, entry, size);
  SetLastError(ERROR_INVALID_HANDLE);
  return FALSE;
}

BOOL FindCloseUrlCache(HANDLE handle) {
  // A handle that leads to no walk is left alone, so this can't close an object of another kind.
  if (findObject<CacheWalk>(handle) && removeObject(handle)) return TRUE;
  SetLastError(ERROR_INVALID_HANDLE);
  return FALSE;
}

BOOL DeleteUrlCacheEntry(LPCSTR sourceName) {
  const std::string source = sourceName ? sourceName : "";
  bool isThere = false;
  if (equalIgnoringCase(source.substr(0, 7), "cookie:")) {
    const auto store = CookieStore::current();
    // Removes every cookie with this source name, also those without an expiry that a search
    // leaves out. `remove` stands before `isThere`, as the other order would skip it after the
    // first success.
    for (const Cookie& cookie : store ? store->all() : std::vector<Cookie>())
      if (equalIgnoringCase(sourceOf(cookie), source)) isThere = store->remove(cookie) || isThere;
  } else if (const auto index = PageIndex::current()) {
    isThere = index->remove(source);
  }
  if (!isThere) SetLastError(ERROR_FILE_NOT_FOUND);
  return isThere;
}

BOOL FreeUrlCacheSpace(LPCSTR folder, DWORD percent, DWORD kept) {
  // Only the one combination that clears all pages and keeps the cookies is taken; others fail
  // before anything is deleted.
  if (folder || percent != 100 || kept != COOKIE_CACHE_ENTRY) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return FALSE;
  }
  const auto index = PageIndex::current();
  // Without an index there is nothing to clear, and that is a success.
  return !index || index->removeAll();
}
