// What setup, updates and users put beside the program for the toolbar to take over.
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/dockbar/links/link_storage.h"
#include "suite/dockbar/links/record_text.h"
#include "suite/installdata/installdata.h"
#include "suite/skinframe/skinframe.h"

namespace {

constexpr DWORD longestSection = 32767;

CString pathIn(const CString& folder, const char* name) {
  CString path = folder;
  QvaPathAppend(path, name);
  return path;
}

// A script with one section of links.
class CToolbarScript : public CSetupCfg {
 public:
  struct Entry {
    CString name, data;
  };
  std::vector<Entry> GetUpdates() {
    std::vector<Entry> entries;
    CStringArray lines;
    GetSectionEntries("Update", lines);
    for (CString line : lines) {
      CString data;
      if (SeparateKeyAndValue(line, data) == 0) entries.push_back({line, data});
    }
    return entries;
  }
};

// Also the links of the toolbar itself have their command in the third field.
bool hasCommand(const char* key, const CString& command) {
  CRegistry registry;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, key)) return false;
  CString name, text;
  CRegistry::KeyValueTypes type{};
  for (DWORD i = 0, size = 0; registry.EnumerateValues(i, name, type, nullptr, size);
       ++i, size = 0) {
    if (type != CRegistry::typeString || !registry.GetValue(name, text)) continue;
    CStringArray fields;
    StringToStringArray(text, fields, ',');
    if (fields.GetSize() > 2 && DecodeField(fields[2]).CompareNoCase(command) == 0) return true;
  }
  return false;
}

bool isOnToolbar(const CString& command) {
  if (hasCommand(toolBarKey, command) || hasCommand(toolBarUpdateKey, command)) return true;
  for (int i = 0; i < CABarLinkFolder::mostFolders; ++i) {
    CString key;
    key.Format("%s\\Folder%d", toolBarKey, i);
    if (hasCommand(key, command)) return true;
  }
  return false;
}

bool addUpdate(CShellLink& shortcut, const CString& path) {
  CString name = path;
  PathCutPath(name);
  PathCutExtension(name);
  int index = 0;
  const CString icon = shortcut.GetIcon(&index);
  CString data;
  data.Format(",%d,%s,%s,%d", CABarLink::kindFile,
              EncodeField(shortcut.GetCommandLine()).GetString(), EncodeField(icon).GetString(),
              index);
  return basekit::writeValue(HKEY_LOCAL_MACHINE, toolBarUpdateKey, EncodeField(name), data);
}

void importShortcut(CWnd* owner, const CString& path) {
  CShellLink shortcut;
  if (!shortcut.Init() || !shortcut.Open(path)) {
    CString text;
    text.Format("Cannot open shortcut %s", path.GetString());
    EMessageBox(owner, text, "Quorvanta Toolbar 5.0", MB_OK | MB_ICONEXCLAMATION);
    return;
  }
  if (isOnToolbar(shortcut.GetCommandLine()) || addUpdate(shortcut, path)) DeleteFile(path);
}

bool copyTips(const CString& from, const CString& to) {
  std::vector<char> tips(longestSection);
  const DWORD length = GetPrivateProfileSection("TOD", tips.data(), longestSection, from);
  return length == 0 || WritePrivateProfileSection("TOD", tips.data(), to);
}

}  // namespace

void ImportToolbarShortcuts(CWnd* owner, const CString& programFolder) {
  CStringArray paths;
  CFileFind search;
  for (BOOL more = search.FindFile(pathIn(programFolder, "Toolbar\\*.lnk")); more;) {
    more = search.FindNextFile();
    if (!search.IsDirectory()) paths.Add(search.GetFilePath());
  }
  for (const CString& path : paths) importShortcut(owner, path);
}

void ProcessUpdateFile(const CString& programFolder) {
  const CString file = pathIn(programFolder, "ToolBar.up");
  if (!FileExists(file)) return;
  CToolbarScript script;
  script.SetFile(file);
  const auto updates = script.GetUpdates();
  CRegistryTransaction writing;
  bool done = copyTips(file, pathIn(programFolder, "ToolBar.tod"));
  for (auto entry = updates.rbegin(); entry != updates.rend(); ++entry)
    done &= basekit::writeValue(HKEY_LOCAL_MACHINE, toolBarUpdateKey, entry->name, entry->data);
  if (done && writing.commit() == 0) DeleteFile(file);
}
