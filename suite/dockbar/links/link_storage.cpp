#include "suite/dockbar/links/link_storage.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/dockbar/links/record_text.h"

namespace {

constexpr char version[] = "5.0";
constexpr char rootName[] = "Root";

CString numbered(const char* name, int number) {
  CString text;
  text.Format("%s%d", name, number);
  return text;
}

CString folderKey(int number) { return CString(toolBarKey) + '\\' + numbered("Folder", number); }

// --- Reading ---

int readLinks(CRegistry& key, CABarLinkFolder& folder) {
  int count = 0;
  CString record;
  for (; count < CABarLinkFolder::mostLinks; ++count) {
    if (!key.GetValue(numbered("Link", count), record)) break;
    auto link = CABarLink::FromRecord(record);
    if (link && !link->IsFolder()) folder.Add(std::move(link));
  }
  return count;
}

int readFolders(CABarLinkFolder& root) {
  int count = 0;
  for (int i = 0; i < CABarLinkFolder::mostFolders; ++i) {
    CRegistry key;
    CString record;
    if (!basekit::openKey(key, HKEY_LOCAL_MACHINE, folderKey(i)) || !key.GetValue("", record))
      continue;
    auto link = CABarLink::FromRecord(record);
    if (!link || !link->IsFolder()) continue;
    auto& folder = static_cast<CABarLinkFolder&>(*link);
    count += 1 + readLinks(key, folder);
    root.Add(std::move(link));
  }
  return count;
}

// --- Updates ---

struct Update {
  CString folder;  // empty: the root
  std::unique_ptr<CABarLink> link;
};

// "folder,kind,command,icon file,icon index"; the value's name is the link's.
Update readUpdate(const CString& name, const CString& data) {
  CStringArray fields;
  StringToStringArray(data, fields, ',');
  if (fields.GetSize() < 3) return {};
  const int kind = std::atoi(fields[1]);
  auto link = kind == CABarLink::kindFolder ? nullptr : CABarLink::Make(kind);
  if (!link) return {};
  const CString command = kind == CABarLink::kindUrl ? fields[2] : DecodeField(fields[2]);
  const CString icon = fields.GetSize() > 3 ? DecodeField(fields[3]) : CString();
  const int index = fields.GetSize() > 4 ? std::atoi(fields[4]) : 0;
  if (!link->SetFields(DecodeField(name), command, icon, index)) return {};
  return {DecodeField(fields[0]), std::move(link)};
}

std::vector<Update> readUpdates() {
  std::vector<Update> updates;
  CRegistry key;
  if (!basekit::openKey(key, HKEY_LOCAL_MACHINE, toolBarUpdateKey)) return updates;
  CStringArray names;
  for (DWORD i = 0;; ++i) {
    CString name;
    CRegistry::KeyValueTypes type{};
    DWORD size = 0;
    if (!key.EnumerateValues(i, name, type, nullptr, size)) break;
    if (type == CRegistry::typeString) names.Add(name);
  }
  for (const CString& name : names) {
    CString data;
    if (!key.GetValue(name, data)) continue;
    Update update = readUpdate(name, data);
    if (update.link) updates.push_back(std::move(update));
  }
  return updates;
}

CABarLinkFolder* findFolder(CABarLinkFolder& root, const CString& name) {
  if (name.IsEmpty() || name == rootName) return &root;
  for (int i = 0; i < root.CountFolders(); ++i)
    if (root.GetLink(i)->GetCommand() == name)
      return static_cast<CABarLinkFolder*>(root.GetLink(i));
  return nullptr;
}

bool holds(const CABarLinkFolder& folder, const CABarLink& wanted) {
  const CString record = wanted.GetRecord();
  for (int i = 0; i < folder.Count(); ++i)
    if (folder.GetLink(i)->GetRecord().CompareNoCase(record) == 0) return true;
  return false;
}

// The last one comes first: whoever writes them writes the first link last.
int applyUpdates(CABarLinkFolder& root, std::vector<Update> updates) {
  int count = 0;
  for (auto update = updates.rbegin(); update != updates.rend(); ++update) {
    CABarLinkFolder* const folder = findFolder(root, update->folder);
    if (!folder || holds(*folder, *update->link)) continue;
    if (folder->Add(std::move(update->link)) >= 0) ++count;
  }
  return count;
}

// --- Writing ---

// Values behind the last that is ever read stay as they are.
bool writeLinks(CRegistry& key, const CABarLinkFolder& folder) {
  int count = 0;
  bool done = true;
  for (int i = folder.CountFolders(); i < folder.Count(); ++i)
    done &= key.SetValue(numbered("Link", count++), folder.GetLink(i)->GetRecord()) != FALSE;
  for (; count < CABarLinkFolder::mostLinks; ++count) key.DeleteValue(numbered("Link", count));
  return done;
}

bool writeFolder(int number, const CABarLinkFolder& folder) {
  CRegistry key;
  return basekit::createKey(key, HKEY_LOCAL_MACHINE, folderKey(number)) &&
         key.SetValue("", folder.GetRecord()) && writeLinks(key, folder);
}

bool writeTree(const CABarLinkFolder& root) {
  CRegistry key;
  if (!basekit::createKey(key, HKEY_LOCAL_MACHINE, toolBarKey)) return false;
  bool done = key.SetValue("Version", version) && writeLinks(key, root);
  const int folders = root.CountFolders();
  for (int i = 0; i < folders && done; ++i)
    done = writeFolder(i, static_cast<const CABarLinkFolder&>(*root.GetLink(i)));
  CRegistry machine;
  machine.Connect(HKEY_LOCAL_MACHINE);
  for (int i = folders; i < CABarLinkFolder::mostFolders; ++i) machine.DeleteKey(folderKey(i));
  return done;
}

}  // namespace

int LoadLinks(CABarLinkFolder& root, BOOL onlyUpdates) {
  CRegistryTransaction loading;
  CRegistry key;
  if (!basekit::openKey(key, HKEY_LOCAL_MACHINE, toolBarKey)) return 0;
  int count = onlyUpdates ? 0 : readFolders(root) + readLinks(key, root);
  count += applyUpdates(root, readUpdates());
  CRegistry machine;
  machine.Connect(HKEY_LOCAL_MACHINE);
  machine.DeleteKey(toolBarUpdateKey);
  if (writeTree(root)) loading.commit();
  return count;
}

BOOL SaveLinks(const CABarLinkFolder& root) {
  CRegistryTransaction saving;
  return writeTree(root) && saving.commit() == 0;
}
