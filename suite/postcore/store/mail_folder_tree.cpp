/*
 * Carries out the folder operations of the mail client and keeps store, node tree and windows in
 * step. A change is checked first and made in the store under CStoreLock; only when the store
 * agrees do m_nodes and the registered windows follow. Message counts take a shorter way: m_counts
 * remembers them under its own lock, so reading them again needs no turn at the store. Where both
 * locks are needed, the store's comes first. Initialize must run before anything that uses the
 * session or the engine.
 */
#include "suite/postcore/store/mail_folder_tree.h"

#include <algorithm>

#include "platform/windows/framework/framework.h"
#include "suite/basekit/basekit.h"
#include "suite/postcore/filters/filter_rules.h"
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/store/store_lock.h"

namespace {

int depthOf(const TFolderNode& node) {
  int depth = 0;
  for (POSITION position = node.m_lstChildren.GetHeadPosition(); position;)
    depth = std::max(depth, 1 + depthOf(*node.m_lstChildren.GetNext(position)));
  return depth;
}

void collectBelow(const TFolderNode& node, CList<DWORD, DWORD>& folders) {
  for (POSITION position = node.m_lstChildren.GetHeadPosition(); position;) {
    const TFolderNode& child = *node.m_lstChildren.GetNext(position);
    folders.AddTail(child.m_dwFolderID);
    collectBelow(child, folders);
  }
}

// A setting of the current profile; a missing one or 0 is written as it is taken.
DWORD thresholdOf(const char* name, DWORD usual) {
  CProfileReg profile(nullptr);
  const DWORD value = profile.GetProfileInt("Mail", name, 0);
  if (value) return value;
  profile.WriteProfileInt("Mail", name, usual);
  return usual;
}

DWORD changedBy(DWORD count, int change) {
  // LONGLONG keeps the sum from wrapping: 0 and -1 give -1, which becomes 0.
  return static_cast<DWORD>(std::max<LONGLONG>(0, LONGLONG{count} + change));
}

}  // namespace

int CMailFolderTree::Initialize(MailStoreSession* session, CMailEngine* engine) {
  Uninitialize();
  m_pSession = session;
  m_pEngine = engine;
  const CStoreLock lock;
  if (m_nodes.Build(session)) return 1;
  Uninitialize();
  return 0;
}

void CMailFolderTree::Uninitialize() {
  // Must come before m_nodes.Clear and while m_pEngine is still set, since it goes through the
  // nodes and needs the engine to cancel.
  for (const auto& [folder, node] : m_nodes.GetAll()) ForgetNotices(node.get());
  m_nodes.Clear();
  const CSingleLock lock(&m_countsLock, TRUE);
  m_counts.clear();
  m_pSession = nullptr;
  m_pEngine = nullptr;
}

void CMailFolderTree::ForgetNotices(const TFolderNode* node) {
  if (m_pEngine) m_pEngine->GetWmProducer().CancelMessages(reinterpret_cast<LPARAM>(node));
}

// lParam is a node's address for inserting and renaming, but a folder ID for deleting and for
// counts.
void CMailFolderTree::Tell(UINT message, LPARAM lParam) {
  for (const HWND window : m_notificationWnds.Get())
    m_pEngine->ProduceMessage(window, message, 0, lParam);
}

void CMailFolderTree::TellNode(UINT message, const TFolderNode* node) {
  Tell(message, reinterpret_cast<LPARAM>(node));
}

void CMailFolderTree::EnumerateMailFolders(CWnd* window) {
  TFolderNode* const root = m_nodes.Find(rootFolderID);
  if (!window || !root) return;
  EnumerateSubtree(window, root);
  m_pEngine->ProduceMessage(window->GetSafeHwnd(), WM_MAIL_NO_MORE_FOLDERS, 0, 0);
}

// The messages nest like brackets: a root with just an Inbox gives folder, begin children, folder,
// end children. A folder without children gets no brackets.
void CMailFolderTree::EnumerateSubtree(CWnd* window, TFolderNode* node) {
  const HWND target = window->GetSafeHwnd();
  m_pEngine->ProduceMessage(target, WM_MAIL_FOLDER, 0, reinterpret_cast<LPARAM>(node));
  if (node->m_lstChildren.IsEmpty()) return;
  m_pEngine->ProduceMessage(target, WM_MAIL_BEGIN_CHILDREN, 0, 0);
  for (POSITION position = node->m_lstChildren.GetHeadPosition(); position;)
    EnumerateSubtree(window, node->m_lstChildren.GetNext(position));
  m_pEngine->ProduceMessage(target, WM_MAIL_END_CHILDREN, 0, 0);
}

int CMailFolderTree::GetFolderInfo(DWORD folder, TFolderInfo*& info) const {
  info = m_nodes.Find(folder);
  return info != nullptr;
}

DWORD CMailFolderTree::GetParentFolderID(DWORD folder) const {
  const TFolderNode* const node = m_nodes.Find(folder);
  return node && node->m_pParent ? node->m_pParent->m_dwFolderID : noFolder;
}

POSITION CMailFolderTree::GetFirstChildFolderPosition(DWORD folder) const {
  const TFolderNode* const node = m_nodes.Find(folder);
  return node ? node->m_lstChildren.GetHeadPosition() : nullptr;
}

DWORD CMailFolderTree::GetNextChildFolderID(DWORD folder, POSITION& position) const {
  const TFolderNode* const node = m_nodes.Find(folder);
  // GetNext moves position on; after the last child it is null, and the next call gives noFolder.
  return node && position ? node->m_lstChildren.GetNext(position)->m_dwFolderID : noFolder;
}

void CMailFolderTree::GetMailFoldersID(CList<DWORD, DWORD>& folders) const {
  folders.RemoveAll();
  if (const TFolderNode* const root = m_nodes.Find(rootFolderID)) collectBelow(*root, folders);
}

int CMailFolderTree::IsChildOfTrash(DWORD folder) const {
  for (const TFolderNode* node = m_nodes.Find(folder); node; node = node->m_pParent)
    if (node->m_eType == folderTrash) return 1;
  return 0;
}

int CMailFolderTree::ChildExistsWithSameName(DWORD parent, CString name) const {
  return m_nodes.ChildExists(parent, name);
}

int CMailFolderTree::CanRenameFolder(DWORD folder) const {
  const TFolderNode* const node = m_nodes.Find(folder);
  return node && node->m_eType == folderUser;
}

int CMailFolderTree::CanMoveFolderTo(DWORD folder, DWORD target) const {
  const TFolderNode* const node = m_nodes.Find(folder);
  const TFolderNode* const targetNode = m_nodes.Find(target);
  // CanMoveFolder comes first, as it also makes sure that node isn't null. IsBelow is true for the
  // folder itself too, so no folder gets into its own subtree. A folder with two levels below it
  // fits under level 4 (2 + 4 + 1 = 7), not under level 5.
  return CanMoveFolder(folder) && targetNode && targetNode != node->m_pParent &&
         !targetNode->IsBelow(*node) && !targetNode->FindChild(node->m_strName) &&
         depthOf(*node) + targetNode->GetLevel() + 1 <= CFolderNodes::deepestLevel;
}

int CMailFolderTree::DeletingFolderWillBePermanent(DWORD folder) const {
  const TFolderNode* const node = m_nodes.Find(folder);
  return node && node->m_pParent && IsChildOfTrash(folder);
}

int CMailFolderTree::CreateNewFolder(DWORD parent, CString name, TFolderInfo*& info) {
  TFolderNode* const node = m_nodes.CreateUserFolder(m_pSession, parent, name);
  info = node;
  if (!node) return 0;
  TellNode(WM_MAIL_INSERT_FOLDER, node);
  return 1;
}

int CMailFolderTree::RenameFolder(DWORD folder, CString name) {
  if (!CanRenameFolder(folder)) return 0;
  TFolderNode* const node = m_nodes.Find(folder);
  const CString oldPath = node->m_strPath;
  const CString newPath = oldPath.Left(oldPath.ReverseFind('\\') + 1) + name;
  const CStoreLock lock;
  if (!ChangePath(oldPath, newPath)) return 0;
  node->m_strName = name;
  TellNode(WM_MAIL_RENAME_FOLDER, node);
  return 1;
}

// Every folder knows its whole path, as it stands in the store.
bool CMailFolderTree::ChangePath(const CString& oldPath, const CString& newPath) {
  // The store goes first, so that a refusal leaves the paths as they were.
  if (MailStore_RenameFolder(m_pSession, oldPath, newPath) != 0) return false;
  // The backslash keeps "Qvnt\Work2" from passing for a folder below "Qvnt\Work".
  const CString below = oldPath + "\\";
  for (const auto& [folder, node] : m_nodes.GetAll()) {
    CString& path = node->m_strPath;
    // With "Qvnt\A" becoming "Qvnt\B", Mid(6) of "Qvnt\A\X" is "\X", and the path becomes
    // "Qvnt\B\X".
    if (path == oldPath || path.Left(below.GetLength()) == below)
      path = newPath + path.Mid(oldPath.GetLength());
  }
  return true;
}

int CMailFolderTree::MoveFolder(DWORD folder, DWORD target) {
  if (!CanMoveFolderTo(folder, target)) return 0;
  TFolderNode* const node = m_nodes.Find(folder);
  TFolderNode* const targetNode = m_nodes.Find(target);
  const CString oldPath = node->m_strPath;
  const CString newPath = targetNode->m_strPath + "\\" + oldPath.Mid(oldPath.ReverseFind('\\') + 1);
  {
    const CStoreLock lock;
    if (!ChangePath(oldPath, newPath)) return 0;
    auto& siblings = node->m_pParent->m_lstChildren;
    siblings.RemoveAt(siblings.Find(node));
    node->m_pParent = targetNode;
    targetNode->m_lstChildren.AddTail(node);
  }
  // To the windows a move is a deletion and an insertion: the old subtree goes by its ID, then
  // each folder is told after its parent.
  Tell(WM_MAIL_DELETE_SUBTREE, folder);
  TellAboutSubtree(node);
  return 1;
}

void CMailFolderTree::TellAboutSubtree(TFolderNode* node) {
  TellNode(WM_MAIL_INSERT_FOLDER, node);
  for (POSITION position = node->m_lstChildren.GetHeadPosition(); position;)
    TellAboutSubtree(node->m_lstChildren.GetNext(position));
}

int CMailFolderTree::DeleteFolder(DWORD folder) {
  if (!CanDeleteFolder(folder)) return 0;
  // Outside Trash this is a move, so it fails like one, for instance when Trash has a folder of
  // that name.
  if (!DeletingFolderWillBePermanent(folder)) return MoveFolder(folder, GetTrashFolderID());
  CFilterRules* rules = nullptr;
  m_pEngine->OpenFilterRules(rules);
  const std::unique_ptr<CFilterRules> owner(rules);
  // The rules are changed in memory for each folder of the subtree and saved once, after all are
  // gone.
  if (!DeleteForGood(m_nodes.Find(folder), rules)) return 0;
  // A rule whose folder has gone files nothing.
  if (rules) static_cast<void>(m_pEngine->SaveFilterRules(rules));
  return 1;
}

bool CMailFolderTree::DeleteForGood(TFolderNode* node, CFilterRules* rules) {
  if (rules) rules->DisableRulesFor(node->m_dwFolderID);
  CMessageMgr& messages = m_pEngine->GetMessageMgr();
  // Asked while the messages still exist; RemoveFromServer gets them only after the store has
  // deleted the folder.
  const std::vector<CString> onServer = messages.GetIdentitiesForServer(node->m_dwFolderID);
  {
    const CStoreLock lock;
    // Each success takes the child out of the list through m_nodes.Remove, which ends the loop.
    // The nested calls take CStoreLock again, so it must let the same thread in more than once. A
    // failure stops here, and subfolders already deleted stay so.
    while (!node->m_lstChildren.IsEmpty())
      if (!DeleteForGood(node->m_lstChildren.GetHead(), rules)) return false;
    if (MailStore_DeleteFolder(m_pSession, node->m_dwFolderID) != 0) return false;
  }
  messages.RemoveFromServer(onServer);
  ForgetNotices(node);
  Tell(WM_MAIL_DELETE_SUBTREE, node->m_dwFolderID);
  m_nodes.Remove(node);
  return true;
}

int CMailFolderTree::CreateInvisibleTempFolder() {
  return m_nodes.FindSystemFolder(folderInvisibleTemp) ||
         m_nodes.CreateSystemFolder(m_pSession, folderInvisibleTemp);
}

// Another program may have changed them.
CMailFolderTree::TCounts CMailFolderTree::ReadCounts(DWORD folder) {
  // The caller holds the store lock. A folder that can't be read counts as empty.
  TFolderUserData userData;
  return userData.Read(m_pSession, folder) ? TCounts{userData.m_dwTotal, userData.m_dwUnread}
                                           : TCounts();
}

void CMailFolderTree::RememberCounts(DWORD folder, const TCounts& counts) {
  const CSingleLock lock(&m_countsLock, TRUE);
  m_counts[folder] = counts;
}

void CMailFolderTree::GetMessageCounts(DWORD folder, DWORD& total, DWORD& unread) {
  total = unread = 0;
  if (folder == rootFolderID) return;
  {
    const CSingleLock lock(&m_countsLock, TRUE);
    if (const auto known = m_counts.find(folder); known != m_counts.end()) {
      total = known->second.m_dwTotal;
      unread = known->second.m_dwUnread;
      return;
    }
  }
  // The counts lock is free again by now: SetMessageCounts takes the store lock and then that one,
  // so waiting here for the store while holding it could deadlock.
  const CStoreLock lock;
  const TCounts counts = ReadCounts(folder);
  total = counts.m_dwTotal;
  unread = counts.m_dwUnread;
  if (m_nodes.Find(folder)) RememberCounts(folder, counts);
}

DWORD CMailFolderTree::GetTotalMessageCount(DWORD folder) {
  DWORD total = 0, unread = 0;
  GetMessageCounts(folder, total, unread);
  return total;
}

DWORD CMailFolderTree::GetUnreadMessageCount(DWORD folder) {
  DWORD total = 0, unread = 0;
  GetMessageCounts(folder, total, unread);
  return unread;
}

void CMailFolderTree::SetMessageCounts(DWORD folder, DWORD total, DWORD unread) {
  if (!m_nodes.Find(folder)) return;
  {
    const CStoreLock lock;
    TFolderUserData userData;
    // Read first, because Write replaces the whole record, and the type and the other bytes must
    // stay.
    if (!userData.Read(m_pSession, folder)) return;
    userData.m_dwTotal = total;
    userData.m_dwUnread = unread;
    if (!userData.Write(m_pSession, folder)) return;
    // Reached only after the store has taken the counts, and still under its lock, so both change
    // in the same order.
    RememberCounts(folder, {total, unread});
  }
  Tell(WM_MAIL_FOLDER_COUNTS_CHANGED, folder);
}

void CMailFolderTree::ChangeMessageCounts(DWORD folder, int total, int unread) {
  // Held over reading and writing, or changes by two threads could overwrite each other.
  const CStoreLock lock;
  const TCounts before = ReadCounts(folder);
  // Unread is held to at most the total: 5 of 5 with one message fewer and unread unchanged gives
  // 4 of 4.
  const DWORD left = changedBy(before.m_dwTotal, total);
  // A full disk may have taken no note of the last change.
  SetMessageCounts(folder, left, std::min(left, changedBy(before.m_dwUnread, unread)));
}

bool CMailFolderTree::WalkMessages(DWORD folder, int walkMode, CList<DWORD, DWORD>& messages) {
  messages.RemoveAll();
  // The walk depends on the folder that is open in the session, so the lock is held until it is
  // closed.
  const CStoreLock lock;
  if (MailStore_OpenFolder(m_pSession, folder) != 0) return false;
  MailStore_SetWalkMode(m_pSession, walkMode);
  DWORD message = 0;
  for (int end = MailStore_MoveFirst(m_pSession, &message); end == 0;
       end = MailStore_MoveNext(m_pSession, &message)) {
    messages.AddTail(message);
  }
  MailStore_CloseFolder(m_pSession);
  return true;
}

void CMailFolderTree::GetMessageIDs(DWORD folder, CList<DWORD, DWORD>& messages) {
  WalkMessages(folder, 0, messages);
}

int CMailFolderTree::GetTotalMessageCount(DWORD folder, DWORD& count) {
  CList<DWORD, DWORD> messages;
  const int isDone = WalkMessages(folder, 0, messages);
  count = static_cast<DWORD>(messages.GetCount());
  return isDone;
}

int CMailFolderTree::GetDetailedMessageCount(DWORD folder, DWORD& all, DWORD& kept) {
  CList<DWORD, DWORD> messages;
  const int isDone = WalkMessages(folder, 1, messages);
  all = static_cast<DWORD>(messages.GetCount());
  kept = GetTotalMessageCount(folder);
  return isDone;
}

int CMailFolderTree::GetDeletedMessageCount(DWORD folder, DWORD& count) {
  DWORD all = 0, kept = 0;
  const int isDone = GetDetailedMessageCount(folder, all, kept);
  // all was counted by walking, kept comes from the counts stored with the folder. When kept is
  // larger, min makes the result 0 instead of a wrapped number.
  count = all - std::min(all, kept);
  return isDone;
}

int CMailFolderTree::IsFolderFragmented(DWORD folder) {
  constexpr ULONGLONG worthCompacting = 20 * 1024 * 1024;
  ULONGLONG deletedBytes = 0;
  {
    const CStoreLock lock;
    if (MailStore_GetDeletedBytes(m_pSession, folder, &deletedBytes) == 0 &&
        deletedBytes > worthCompacting) {
      return 1;
    }
  }
  DWORD all = 0, kept = 0;
  if (!GetDetailedMessageCount(folder, all, kept) || all == 0 || all < kept) return 0;
  const DWORD deleted = all - kept;
  // Both limits must be passed: with the usual values 600 deleted of 2000 are enough, at 30
  // percent, but 400 of 1000 aren't. ULONGLONG keeps the product from overflowing, which 32 bits
  // would do from 42,949,673 deleted messages on.
  return ULONGLONG{deleted} * 100 / all > thresholdOf("Minimum Deleted Percentage Threshold", 20) &&
         deleted > thresholdOf("Minimum Deleted Count Threshold", 500);
}
