/*
 * Holds the mail store's folders in a map by ID and links the nodes into a tree by parent and
 * child pointers. Build fills both from the store: it collects the folders, sorts them by depth
 * and hangs each below the one its path names. The two functions that create folders write to the
 * store first and add a node only when that succeeds. Levels come from the paths, not from the
 * links. Nodes taken out move to m_removed, so pointers to them stay valid while the object lives.
 */
#include "suite/postcore/store/folder_nodes.h"

#include <algorithm>
#include <cstring>

#include "suite/postcore/resource.h"
#include "suite/postcore/store/store_lock.h"

namespace {

constexpr char rootPath[] = "Qvnt";

// The level is the number of backslashes: "Qvnt\Inbox\Work" gives 2.
int levelOf(const CString& path) { return static_cast<int>(std::ranges::count(path.view(), '\\')); }

// Without a backslash ReverseFind gives -1, and Mid(0) is the whole text.
CString nameFromPath(const CString& path) { return path.Mid(path.ReverseFind('\\') + 1); }

bool isSystemFolder(EFolderType type) {
  // The range relies on the order of the enum; folderUser, 7, falls between the two tests.
  return (type >= folderInbox && type <= folderJunk) || type == folderInvisibleTemp;
}

}  // namespace

int TFolderNode::GetLevel() const { return levelOf(m_strPath); }

bool TFolderNode::IsBelow(const TFolderNode& other) const {
  const TFolderNode* node = this;
  while (node && node != &other) node = node->m_pParent;
  return node != nullptr;
}

TFolderNode* TFolderNode::FindChild(const CString& name) const {
  for (POSITION position = m_lstChildren.GetHeadPosition(); position;) {
    TFolderNode* const child = m_lstChildren.GetNext(position);
    if (child->m_strName == name) return child;
  }
  return nullptr;
}

// Fills the whole object, which is as large as the store's record, so a later Write gives back the
// fields that nobody touched.
bool TFolderUserData::Read(MailStoreSession* session, DWORD folder) {
  return MailStore_GetFolderUserData(session, folder, reinterpret_cast<BYTE*>(this)) == 0;
}

bool TFolderUserData::Write(MailStoreSession* session, DWORD folder) const {
  return MailStore_SetFolderUserData(session, folder, reinterpret_cast<const BYTE*>(this)) == 0;
}

CString CFolderNodes::GetPathBelowRoot(const CString& name) {
  return CString(rootPath) + "\\" + name;
}

CString CFolderNodes::GetDefaultPath(EFolderType type) {
  static constexpr std::pair<EFolderType, UINT> names[] = {
      {folderInbox, IDS_FOLDER_INBOX},
      {folderOutbox, IDS_FOLDER_OUTBOX},
      {folderTrash, IDS_FOLDER_TRASH},
      {folderSent, IDS_FOLDER_SENT},
      {folderDrafts, IDS_FOLDER_DRAFTS},
      {folderJunk, IDS_FOLDER_JUNK},
      {folderInvisibleTemp, IDS_FOLDER_INVISIBLE_TEMP}};
  // The type must be in the table; the root and user folders have no default path.
  const auto* const found = std::ranges::find(names, type, &std::pair<EFolderType, UINT>::first);
  return GetPathBelowRoot(CString(MAKEINTRESOURCE(found->second)));
}

BOOL CFolderNodes::Build(MailStoreSession* session) {
  Clear();
  Add(rootFolderID, folderRoot, rootPath)->m_strName = CString(MAKEINTRESOURCE(IDS_ROOT_FOLDER));
  std::vector<TFolderNode*> found;
  std::pair<CFolderNodes*, std::vector<TFolderNode*>*> context(this, &found);
  const int result = MailStore_EnumFolders(
      session,
      [](const char* path, DWORD folder, const BYTE* userData, void* given) {
        const auto& [nodes, all] = *static_cast<decltype(context)*>(given);
        EFolderType type;
        // The type is the first field of TFolderUserData; memcpy asks nothing of the alignment of
        // the bytes.
        std::memcpy(&type, userData, sizeof type);
        all->push_back(nodes->Add(folder, type, path));
        return 0;
      },
      &context);
  if (result != 0) return FALSE;
  // Parents before their children. A folder that lies too deep has none in the tree.
  std::ranges::stable_sort(found, {}, [](const TFolderNode* node) {
    // A folder at level 8 sorts as 1, before the level 2 folder on its path is placed, so
    // PutIntoTree hangs it directly below the root.
    return node->GetLevel() > deepestLevel ? 1 : node->GetLevel();
  });
  for (TFolderNode* const node : found)
    if (node->GetLevel() > 0) PutIntoTree(node);
  return TRUE;
}

void CFolderNodes::Clear() {
  for (auto& [folder, node] : m_nodes) m_removed.push_back(std::move(node));
  m_nodes.clear();
}

// Only enters the node in the map; linking it to a parent is up to the caller. The ID must be new,
// for a node already under it would be freed.
TFolderNode* CFolderNodes::Add(DWORD folder, EFolderType type, const CString& path) {
  auto node = std::make_unique<TFolderNode>();
  node->m_dwFolderID = folder;
  node->m_strName = nameFromPath(path);
  node->m_eType = type;
  node->m_strPath = path;
  return (m_nodes[folder] = std::move(node)).get();
}

// Below the folder that its path names, or directly below the root when that is missing.
void CFolderNodes::PutIntoTree(TFolderNode* node) {
  TFolderNode* const root = Find(rootFolderID);
  TFolderNode* parent = root;
  const CString prefix = root->m_strPath + "\\";
  if (node->m_strPath.Left(prefix.GetLength()) == prefix) {
    int begin = prefix.GetLength();
    // For "Qvnt\A\B\C" this looks up A, then B; C has no backslash after it and is the node
    // itself. A missing folder makes parent null and ends the loop.
    for (int end; parent && (end = node->m_strPath.Find('\\', begin)) >= 0; begin = end + 1)
      parent = parent->FindChild(node->m_strPath.Mid(begin, end - begin));
  }
  node->m_pParent = parent ? parent : root;
  node->m_pParent->m_lstChildren.AddTail(node);
}

TFolderNode* CFolderNodes::Find(DWORD folder) const {
  const auto found = m_nodes.find(folder);
  return found == m_nodes.end() ? nullptr : found->second.get();
}

TFolderNode* CFolderNodes::FindSystemFolder(EFolderType type) const {
  // The map is ordered by ID, so the first is the one with the lowest.
  for (const auto& [folder, node] : m_nodes)
    if (node->m_eType == type && isSystemFolder(type)) return node.get();
  return nullptr;
}

DWORD CFolderNodes::GetSystemFolderID(EFolderType type) const {
  const TFolderNode* const node = FindSystemFolder(type);
  return node ? node->m_dwFolderID : noFolder;
}

BOOL CFolderNodes::CanCreateChild(DWORD parent) const {
  const TFolderNode* const node = Find(parent);
  // A parent at level 6 may get children, at level 7; one at level 7 may not.
  return node && node->GetLevel() < deepestLevel;
}

BOOL CFolderNodes::ChildExists(DWORD parent, const CString& name) const {
  const TFolderNode* const node = Find(parent);
  return node && node->FindChild(name);
}

TFolderNode* CFolderNodes::CreateUserFolder(MailStoreSession* session, DWORD parent,
                                            const CString& name) {
  if (!CanCreateChild(parent) || !IsValidFolderName(name) || ChildExists(parent, name))
    return nullptr;
  TFolderNode* const parentNode = Find(parent);
  const CString path = parentNode->m_strPath + "\\" + name;
  const TFolderUserData userData;
  DWORD folder = 0;
  {
    const CStoreLock lock;
    if (MailStore_CreateFolder(session, path, reinterpret_cast<const BYTE*>(&userData), &folder))
      return nullptr;
  }
  TFolderNode* const node = Add(folder, folderUser, path);
  node->m_pParent = parentNode;
  parentNode->m_lstChildren.AddTail(node);
  return node;
}

TFolderNode* CFolderNodes::CreateSystemFolder(MailStoreSession* session, EFolderType type,
                                              DWORD wanted) {
  TFolderUserData userData;
  userData.m_eType = type;
  const CString path = GetDefaultPath(type);
  DWORD folder = 0;
  const CStoreLock lock;
  if (MailStore_CreateFolder(session, path, reinterpret_cast<const BYTE*>(&userData), &folder,
                             wanted) != 0) {
    return nullptr;
  }
  // The node gets no parent here, so walks from the root don't meet it until Build runs again.
  return Add(folder, type, path);
}

void CFolderNodes::Remove(TFolderNode* node) {
  // A node that CreateSystemFolder made may have no parent.
  if (node->m_pParent) {
    auto& siblings = node->m_pParent->m_lstChildren;
    if (const POSITION position = siblings.Find(node)) siblings.RemoveAt(position);
  }
  const auto found = m_nodes.find(node->m_dwFolderID);
  m_removed.push_back(std::move(found->second));
  m_nodes.erase(found);
}
