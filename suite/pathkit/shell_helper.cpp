#include "suite/pathkit/shell_helper.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"

namespace {

constexpr char savedFoldersKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Browser\\System";
constexpr char shellFoldersKey[] =
    "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders";

// What the browser saved before it put a profile's folder there comes first.
CString systemFolder(const char* name) {
  const CString saved =
      basekit::readText(HKEY_LOCAL_MACHINE, savedFoldersKey, name, CRegistry::permissionRead);
  if (!saved.IsEmpty()) return saved;
  return basekit::readText(HKEY_CURRENT_USER, shellFoldersKey, name, CRegistry::permissionRead);
}

}  // namespace

CString CShellHelper::GetSystemFavoritesFolder() { return systemFolder("Favorites"); }
CString CShellHelper::GetSystemCookiesFolder() { return systemFolder("Cookies"); }
