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

// One that is missing in between hides none of the others.
int readLinks(CRegistry& key, CABarLinkFolder& folder) {
  int count = 0;
  CString record;
  for (int i = 0; i < CABarLinkFolder::mostLinks; ++i) {
    if (!key.GetValue(numbered("Link", i), record)) continue;
    ++count;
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
  CString valueName;
  CString folder;                   // empty: the root
  std::unique_ptr<CABarLink> link;  // null: the value is damaged
};

// "folder,kind,command,icon file,icon index"; the value's name is the link's.
Update readUpdate(const CString& name, const CString& data) {
  CStringArray fields;
  StringToStringArray(data, fields, ',');
  if (fields.GetSize() < 3) return {name, {}, nullptr};
  const int kind = std::atoi(fields[1]);
  auto link = kind == CABarLink::kindFolder ? nullptr : CABarLink::Make(kind);
  if (!link) return {name, {}, nullptr};
  const CString command = kind == CABarLink::kindUrl ? fields[2] : decodeField(fields[2]);
  const CString icon = fields.GetSize() > 3 ? decodeField(fields[3]) : CString();
  const int index = fields.GetSize() > 4 ? std::atoi(fields[4]) : 0;
  if (!link->SetFields(decodeField(name), command, icon, index)) link.reset();
  return {name, decodeField(fields[0]), std::move(link)};
}

std::vector<Update> readUpdates(CRegistry& key) {
  std::vector<Update> updates;
  for (const auto& [name, data] : readTexts(key)) updates.push_back(readUpdate(name, data));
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
int applyUpdates(CABarLinkFolder& root) {
  CRegistry key;
  if (!basekit::openKey(key, HKEY_LOCAL_MACHINE, toolBarUpdateKey)) return 0;
  int count = 0;
  bool isWaiting = false;
  auto updates = readUpdates(key);
  for (auto update = updates.rbegin(); update != updates.rend(); ++update) {
    CABarLinkFolder* const folder = update->link ? findFolder(root, update->folder) : nullptr;
    if (folder && !holds(*folder, *update->link)) {
      if (!folder->HasRoom(*update->link)) {
        isWaiting = true;
        continue;
      }
      folder->Add(std::move(update->link));
      ++count;
    }
    key.DeleteValue(update->valueName);
  }
  CRegistry machine;
  if (!isWaiting && machine.Connect(HKEY_LOCAL_MACHINE)) machine.DeleteKey(toolBarUpdateKey);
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

std::vector<std::pair<CString, CString>> readTexts(CRegistry& key) {
  std::vector<std::pair<CString, CString>> texts;
  CString name, text;
  CRegistry::KeyValueTypes type{};
  for (DWORD i = 0, size = 0; key.EnumerateValues(i, name, type, nullptr, size); ++i, size = 0)
    if (type == CRegistry::typeString && key.GetValue(name, text)) texts.emplace_back(name, text);
  return texts;
}

int loadLinks(CABarLinkFolder& root, BOOL onlyUpdates) {
  CRegistryTransaction loading;
  CRegistry key;
  if (!basekit::openKey(key, HKEY_LOCAL_MACHINE, toolBarKey))
    return key.GetErrorCode() == ERROR_FILE_NOT_FOUND ? 0 : linksUnreadable;
  int count = onlyUpdates ? 0 : readFolders(root) + readLinks(key, root);
  count += applyUpdates(root);
  if (writeTree(root)) loading.commitIfPossible();
  return count;
}

bool isSuiteThere() {
  CRegistry key;
  return basekit::openKey(key, HKEY_LOCAL_MACHINE, basekit::versionKey);
}

bool saveLinks(const CABarLinkFolder& root) {
  CRegistryTransaction saving;
  return writeTree(root) && saving.commit() == 0;
}
