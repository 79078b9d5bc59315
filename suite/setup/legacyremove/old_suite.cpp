#include "suite/setup/legacyremove/old_suite.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/basekit/registry/shared_keys.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/setup/remover/removal_steps.h"

CString oldInstallFolder() {
  return basekit::readText(HKEY_LOCAL_MACHINE, basekit::suiteKey, "InstallDir");
}

bool anyOldProgramRuns() {
  constexpr LPCSTR programs[] = {"OH_Setup_Mutex", "OH_Access_Mutex", "OH_Dialer_Mutex",
                                 "Quorvanta_Toolbar_Is_Running", "OH_SupWiz_Mutex"};
  return std::any_of(std::begin(programs), std::end(programs), basekit::isHeld);
}

static void deleteFiles(const CString& folder, LPCSTR pattern) {
  std::vector<CString> files;
  WIN32_FIND_DATA found;
  const HANDLE search = FindFirstFile(pathJoin(folder, pattern), &found);
  if (search == INVALID_HANDLE_VALUE) return;
  do files.push_back(pathJoin(folder, found.cFileName));
  while (FindNextFile(search, &found));
  FindClose(search);
  for (const CString& file : files) DeleteFile(file);
}

void cleanOldFolder(const CString& folder) {
  if (folder.IsEmpty()) return;
  deleteFiles(pathJoin(folder, "Toolbar"), "*.LNK");
  RemoveDirectory(pathJoin(folder, "Toolbar"));
  RemoveDirectory(pathJoin(folder, "Registry"));
  if (!removal::isFolderOfItsOwn(folder)) return;
  for (const LPCSTR pattern : {"*.FTS", "*.FTG", "*.GID"}) deleteFiles(folder, pattern);
  RemoveDirectory(folder);
}

static void cleanKey(HKEY root) {
  CRegistry registry;
  if (!basekit::openKey(registry, root, basekit::suiteKey)) return;
  std::vector<CString> keys = basekit::subkeysOf(registry), values;
  std::erase_if(keys, [](const CString& version) { return std::atof(version) != 0; });
  CString name;
  CRegistry::KeyValueTypes type{};
  for (DWORD index = 0, size = 0; registry.EnumerateValues(index, name, type, nullptr, size) ||
                                  registry.GetErrorCode() == ERROR_MORE_DATA;
       ++index, size = 0)
    if (name.CompareNoCase("Version") != 0) values.push_back(name);
  for (const CString& value : values) registry.DeleteValue(value);
  registry.Disconnect();
  for (const CString& key : keys) QVARegDeleteKey(root, CString(basekit::suiteKey) + "\\" + key);
}

void cleanOldSettings() {
  for (const HKEY root : {HKEY_CURRENT_USER, HKEY_LOCAL_MACHINE}) cleanKey(root);
}

// Its libraries lie where the old main program does.
static HMODULE loadLibrary() {
  if (const HMODULE library = LoadLibrary("SCRIPT.DLL")) return library;
  const CString folder = oldInstallFolder();
  if (folder.IsEmpty()) return HMODULE();
  std::string before(GetEnvironmentVariable("PATH", nullptr, 0), '\0');
  GetEnvironmentVariable("PATH", before.data(), static_cast<DWORD>(before.size()));
  const CString programs =
      basekit::readText(HKEY_LOCAL_MACHINE, CString(basekit::appPathsKey) + "\\ACCESS.EXE", "PATH");
  SetEnvironmentVariable("PATH", CString(before.c_str()) + ";" + programs);
  const HMODULE library =
      LoadLibraryEx(pathJoin(folder, "SCRIPT.DLL"), HANDLE(), LOAD_WITH_ALTERED_SEARCH_PATH);
  SetEnvironmentVariable("PATH", before.c_str());
  return library;
}

OldScriptLibrary::OldScriptLibrary() : m_library(loadLibrary()) {
  m_library.find("Uninstall", m_uninstall);
}
