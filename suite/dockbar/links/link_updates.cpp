// What setup, updates and users put beside the program for the toolbar to take over.
#include <set>

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/dockbar/links/link_storage.h"
#include "suite/dockbar/links/record_text.h"
#include "suite/installdata/installdata.h"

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
    GetSetupData()->RefreshTokens();
    for (CString line : lines) {
      ReplaceTokens(GetTokens(), line);
      CString data;
      if (SeparateKeyAndValue(line, data) == 0) entries.push_back({line, data});
    }
    return entries;
  }
};

// What the links of the toolbar open and what waits to be added, both in their third field.
class CKnownCommands {
 public:
  CKnownCommands() {
    Read(toolBarKey);
    Read(toolBarUpdateKey);
    for (int i = 0; i < CABarLinkFolder::mostFolders; ++i) {
      CString key;
      key.Format("%s\\Folder%d", toolBarKey, i);
      Read(key);
    }
  }
  // False when it is known already.
  bool Add(CString command) {
    command.MakeLower();
    return m_commands.insert(command.GetString()).second;
  }

 private:
  void Read(const char* key) {
    CRegistry registry;
    if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, key)) return;
    for (const auto& [name, text] : readTexts(registry)) {
      CStringArray fields;
      StringToStringArray(text, fields, ',');
      if (fields.GetSize() > 2) Add(decodeField(fields[2]));
    }
  }

  std::set<std::string> m_commands;  // in lower case
};

bool addUpdate(CShellLink& shortcut, const CString& path) {
  CString name = path;
  PathCutPath(name);
  PathCutExtension(name);
  int index = 0;
  const CString icon = shortcut.GetIcon(&index);
  CString data;
  data.Format(",%d,%s,%s,%d", CABarLink::kindFile,
              encodeField(shortcut.GetCommandLine()).GetString(), encodeField(icon).GetString(),
              index);
  return basekit::writeValue(HKEY_LOCAL_MACHINE, toolBarUpdateKey, encodeField(name), data);
}

bool copyTips(const CString& from, const CString& to) {
  std::vector<char> tips(longestSection);
  const DWORD length = GetPrivateProfileSection("TOD", tips.data(), longestSection, from);
  return length == 0 || WritePrivateProfileSection("TOD", tips.data(), to);
}

}  // namespace

void ImportToolbarShortcuts(const CString& programFolder, CStringArray& unreadable) {
  CStringArray paths;
  CFileFind search;
  for (BOOL more = search.FindFile(pathIn(programFolder, "Toolbar\\*.lnk")); more;) {
    more = search.FindNextFile();
    if (!search.IsDirectory()) paths.Add(search.GetFilePath());
  }
  if (paths.IsEmpty()) return;
  CKnownCommands known;
  for (const CString& path : paths) {
    CShellLink shortcut;
    if (!shortcut.Init() || !shortcut.Open(path)) {
      unreadable.Add(path);
    } else if (!known.Add(shortcut.GetCommandLine()) || addUpdate(shortcut, path)) {
      DeleteFile(path);
    }
  }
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
