#include "suite/import/expressmail/express_folders.h"

#include <map>
#include <set>

#include "suite/basekit/text.h"
#include "suite/import/expressmail/express_file.h"

namespace {

constexpr char listFile[] = "\\folders.dbx";
constexpr char localStore[] = "LocalStore";
constexpr DWORD longestRecord = 0x10000;

enum Attribute : BYTE { fileName = 0x03, storeName = 0x05, folderID = 0x80, parentID = 0x81 };

// Puts the folders into the tree. One whose parent isn't there yet waits for it.
class FolderTree {
 public:
  explicit FolderTree(DWORD root) : m_root(root) {}

  void Add(ExpressFolder folder) {
    if (folder.parent == m_root || m_paths.contains(folder.parent))
      Place(std::move(folder));
    else if (!folder.file.IsEmpty())
      m_waiting.push_back(std::move(folder));
  }
  std::vector<ExpressFolder> Finish() {
    std::multimap<DWORD, std::size_t> children;
    std::set<std::size_t> ready;  // the first of them is the next
    for (std::size_t i = 0; i < m_waiting.size(); ++i)
      m_paths.contains(m_waiting[i].parent) ? void(ready.insert(i))
                                            : void(children.emplace(m_waiting[i].parent, i));
    while (!ready.empty()) {
      ExpressFolder& folder = m_waiting[ready.extract(ready.begin()).value()];
      const DWORD id = folder.id;
      if (!Place(std::move(folder))) continue;
      for (auto [child, end] = children.equal_range(id); child != end; ++child)
        ready.insert(child->second);
    }
    return std::move(m_folders);
  }

 private:
  bool Place(ExpressFolder folder) {
    // What the converter hands on has no room for longer ones: names are cut, and mail from still
    // deeper comes into the last folder.
    CString path = cutToSize(m_paths[folder.parent] + "\\" + folder.name, MAX_PATH - 1);
    path.TrimRight('\\');
    if (folder.id == m_root || !m_paths.emplace(folder.id, path).second) return false;
    folder.path = path;
    m_folders.push_back(std::move(folder));
    return true;
  }

  const DWORD m_root;
  std::map<DWORD, CString> m_paths{{m_root, CString()}};
  std::vector<ExpressFolder> m_folders;
  std::vector<ExpressFolder> m_waiting;
};

}  // namespace

std::vector<ExpressFolder> readExpressFolders(const CString& storeFolder) {
  CExpressFile file;
  if (!file.Open(storeFolder + listFile)) return {};
  std::optional<DWORD> root;
  std::vector<ExpressFolder> found;
  for (const DWORD offset : file.CollectRecords()) {
    const auto record = file.ReadRecord(offset, longestRecord);
    if (!record) continue;
    const std::optional<DWORD> id = record->Find(folderID);
    if (const CString store = record->GetText(storeName); !store.IsEmpty()) {
      if (store.CompareNoCase(localStore) == 0 && !root) root = id;
    } else if (id) {
      ExpressFolder folder{*id,
                           record->Find(parentID).value_or(0),
                           record->GetTextAt(0),
                           record->GetText(fileName),
                           {}};
      folder.name.Replace('\\', '-');  // it would be two folders
      if (folder.name.IsEmpty()) folder.name = "-";
      found.push_back(std::move(folder));
    }
  }
  if (!root) return {};
  FolderTree tree(*root);
  for (ExpressFolder& folder : found) tree.Add(std::move(folder));
  return tree.Finish();
}
