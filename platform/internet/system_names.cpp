// What programs look up by name in WININET.DLL and URLMON.DLL.
#include "platform/internet/addresses.h"
#include "platform/internet/cookies.h"
#include "platform/internet/downloads.h"
#include "platform/internet/page_cache.h"
#include "platform/kernel/modules/modules.h"

namespace platform {
namespace {

// Runs while the program's static variables are set up; the constant is there to hold the call,
// and its value isn't used here. The names with an A at the end, by which Windows marks functions
// for one-byte text, lead to functions without that suffix.
const bool internetRegistered = registerSystemLibrary(
    "WININET", {systemExport("InternetCanonicalizeUrlA", InternetCanonicalizeUrl),
                systemExport("InternetGetCookieA", InternetGetCookie),
                systemExport("InternetSetCookieA", InternetSetCookie),
                systemExport("FindFirstUrlCacheEntryA", FindFirstUrlCacheEntry),
                systemExport("FindNextUrlCacheEntryA", FindNextUrlCacheEntry),
                systemExport("FindCloseUrlCache", FindCloseUrlCache),
                systemExport("DeleteUrlCacheEntry", DeleteUrlCacheEntry)});
const bool downloadsRegistered =
    registerSystemLibrary("URLMON", {systemExport("URLDownloadToFileA", URLDownloadToFile)});

}  // namespace
}  // namespace platform
