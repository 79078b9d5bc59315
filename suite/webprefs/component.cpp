// What settings windows, sign-on and setup call by name.
#include "suite/prefskit/component.h"

#include "platform/internet/page_cache.h"
#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"
#include "suite/provider/provider.h"
#include "suite/webprefs/browser_tabs.h"
#include "suite/webprefs/component_ids.h"

namespace {

// The cookie by which the provider's pages would take the new user for the one before.
void forgetProvidersCookie() {
  char user[256] = {};
  DWORD length = sizeof user;
  GetUserName(user, &length);
  const CString name = "Cookie:" + CString(user) + "@" + provider::domain + "/";

  std::vector<char> buffer(64'000);
  const auto entry = [&buffer] {
    return reinterpret_cast<INTERNET_CACHE_ENTRY_INFO*>(buffer.data());
  };
  HANDLE walk;
  for (bool more = true; more;) {
    auto size = static_cast<DWORD>(buffer.size());
    if (walk) {
      more = FindNextUrlCacheEntry(walk, entry(), &size);
    } else {
      walk = FindFirstUrlCacheEntry("cookie:", entry(), &size);
      more = static_cast<bool>(walk);
    }
    if (more && name.CompareNoCase(entry()->lpszSourceUrlName) == 0) {
      DeleteUrlCacheEntry(entry()->lpszSourceUrlName);
      break;
    }
    if (!more && GetLastError() == ERROR_INSUFFICIENT_BUFFER) {
      buffer.resize(size);
      more = true;
    }
  }
  if (walk) FindCloseUrlCache(walk);
}

void copyFolder(const CString& from, const CString& to) {
  DWORD files = 0, folders = 0;
  if (!from.IsEmpty()) CFileSystem::CopyDirectory(from, to, files, folders, nullptr, nullptr);
}

}  // namespace

extern "C" {

BOOL RegisterCfgComponent() { return prefskit::registerComponent(browserComponent, "webprefs"); }
BOOL UnRegisterCfgComponent() { return prefskit::unregisterComponent(browserComponent); }

LONG InitConfig(CETabCtrl** tabs, int* iconId, int* textId) {
  *tabs = new CBrowserSettingsTabCtrl;  // the settings window deletes it
  *iconId = IDI_BROWSER_SETTINGS;
  *textId = IDS_BROWSER;
  return 0;
}

// With the favourites and cookies that the user has already, and those that the suite brings.
LONG NewProfile(const char* profile) {
  CBrowser browser;
  const LONG result = browser.Load(profile) != 0 ? browser.Save() : 0;
  forgetProvidersCookie();
  const CString favorites = browser.GetFavoritesFolder(), cookies = browser.GetCookiesFolder();
  if (!CreateDirectoryPath(favorites)) return 1;
  CreateDirectoryPath(cookies);
  copyFolder(CShellHelper::GetSystemFavoritesFolder(), favorites);
  copyFolder(GetInstallDir() + "\\Favorites", favorites);
  copyFolder(CShellHelper::GetSystemCookiesFolder(), cookies);
  return result;
}

LONG ApplyProfile(const char* profile, DWORD flags, const char* url) {
  CBrowser browser;
  browser.Load(profile);
  return browser.ApplySettings(flags, url);
}

LONG SetNonDefault(const char* profile) {
  CBrowser browser;
  browser.Load(profile);
  browser.SetClient("Current Default Browser");
  return browser.Save();
}

}  // extern "C"
