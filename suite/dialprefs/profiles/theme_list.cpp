#include "suite/dialprefs/profiles/theme_list.h"

#include "platform/kernel/kernel.h"
#include "platform/kernel/modules/resources.h"
#include "suite/basekit/basekit.h"

namespace dialprefs {
namespace {

constexpr UINT themeNameId = 100;

CString nameOf(const CString& path) {
  std::string name;
  const HMODULE library = LoadLibraryEx(path, HANDLE(), LOAD_LIBRARY_AS_DATAFILE);
  if (!library) return CString();
  platform::loadResourceString(library, themeNameId, name);
  FreeLibrary(library);
  return CString(std::move(name));
}

}  // namespace

std::vector<Theme> installedThemes() {
  CString folder;
  GetModulePath(folder);
  std::vector<Theme> themes;
  WIN32_FIND_DATA found{};
  const HANDLE search = FindFirstFile(folder + "\\SK*.DLL", &found);
  if (search == INVALID_HANDLE_VALUE) return themes;
  do {
    Theme theme{nameOf(folder + "\\" + found.cFileName), found.cFileName};
    theme.file.MakeUpper();
    if (!theme.name.IsEmpty()) themes.push_back(theme);
  } while (FindNextFile(search, &found));
  FindClose(search);
  std::ranges::sort(themes, {}, [](const Theme& theme) { return theme.file; });
  return themes;
}

}  // namespace dialprefs
