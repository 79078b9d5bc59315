// The folders of the open profile: what the mail client shows, and every change to them. It tells
// the windows that registered with it. The shape of the tree changes on the client's thread only;
// counts change on all.
#pragma once

#include "suite/postcore/store/folder_nodes.h"
#include "suite/postcore/store/notification_wnds.h"

class CMailEngine;
class CWnd;

class EXPORTED CMailFolderTree {
 public:
  CMailFolderTree() = default;
  CMailFolderTree(const CMailFolderTree&) = delete;
  CMailFolderTree& operator=(const CMailFolderTree&) = delete;

  int Initialize(MailStoreSession* session, CMailEngine* engine);
  void Uninitialize();  // the windows stay registered

  void RegisterNotificationWnd(CWnd* window) { m_notificationWnds.Add(window); }
  void UnregisterNotificationWnd(CWnd* window) { m_notificationWnds.Remove(window); }
  void EnumerateMailFolders(CWnd* window);  // tells one window the whole tree

  // --- Looking at the tree ---
  int GetFolderInfo(DWORD folder, TFolderInfo*& info) const;
  DWORD GetParentFolderID(DWORD folder) const;
  POSITION GetFirstChildFolderPosition(DWORD folder) const;
  DWORD GetNextChildFolderID(DWORD folder, POSITION& position) const;
  DWORD GetRootFolderID() const { return m_nodes.Find(rootFolderID) ? rootFolderID : noFolder; }
  DWORD GetInboxFolderID() const { return m_nodes.GetSystemFolderID(folderInbox); }
  DWORD GetOutboxFolderID() const { return m_nodes.GetSystemFolderID(folderOutbox); }
  DWORD GetTrashFolderID() const { return m_nodes.GetSystemFolderID(folderTrash); }
  DWORD GetSentFolderID() const { return m_nodes.GetSystemFolderID(folderSent); }
  DWORD GetDraftsFolderID() const { return m_nodes.GetSystemFolderID(folderDrafts); }
  DWORD GetSpamFolderID() const { return m_nodes.GetSystemFolderID(folderJunk); }
  DWORD GetInvisibleTempFolderID() const { return m_nodes.GetSystemFolderID(folderInvisibleTemp); }
  void GetMailFoldersID(CList<DWORD, DWORD>& folders) const;  // each before its children
  int IsChildOfTrash(DWORD folder) const;                     // or Trash itself
  int ChildExistsWithSameName(DWORD parent, CString name) const;
  static int IsValidFolderName(CString name) { return CFolderNodes::IsValidFolderName(name); }

  int CanCreateNewChildFolder(DWORD folder) const { return m_nodes.CanCreateChild(folder); }
  int CanRenameFolder(DWORD folder) const;
  int CanDeleteFolder(DWORD folder) const { return CanRenameFolder(folder); }
  int CanMoveFolder(DWORD folder) const { return CanRenameFolder(folder); }
  int CanMoveFolderTo(DWORD folder, DWORD target) const;
  int DeletingFolderWillBePermanent(DWORD folder) const;

  // --- Changing it: 1, or 0 when it isn't allowed or the store refuses ---
  [[nodiscard]] int CreateNewFolder(DWORD parent, CString name, TFolderInfo*& info);
  [[nodiscard]] int RenameFolder(DWORD folder, CString name);
  [[nodiscard]] int MoveFolder(DWORD folder, DWORD target);
  // Into Trash; for good when it lies there already. Rules that filed mail in it end then.
  [[nodiscard]] int DeleteFolder(DWORD folder);
  int CreateInvisibleTempFolder();

  // --- How many messages a folder has. To know it takes no turn at the store ---
  void GetMessageCounts(DWORD folder, DWORD& total, DWORD& unread);
  DWORD GetTotalMessageCount(DWORD folder);
  DWORD GetUnreadMessageCount(DWORD folder);
  void SetMessageCounts(DWORD folder, DWORD total, DWORD unread);
  // Each stops at 0.
  void ChangeMessageCounts(DWORD folder, int total, int unread);
  void IncrementMessageCount(DWORD folder, BOOL unread) {
    ChangeMessageCounts(folder, 1, unread ? 1 : 0);
  }
  void DecrementMessageCount(DWORD folder, BOOL unread) {
    ChangeMessageCounts(folder, -1, unread ? -1 : 0);
  }
  void IncrementUnreadMessageCount(DWORD folder) { ChangeMessageCounts(folder, 0, 1); }
  void DecrementUnreadMessageCount(DWORD folder) { ChangeMessageCounts(folder, 0, -1); }

  // Counted in the store itself.
  int GetTotalMessageCount(DWORD folder, DWORD& count);
  int GetDetailedMessageCount(DWORD folder, DWORD& all, DWORD& kept);  // deleted ones too
  int GetDeletedMessageCount(DWORD folder, DWORD& count);
  void GetMessageIDs(DWORD folder, CList<DWORD, DWORD>& messages);
  // Whether compacting is worth while.
  int IsFolderFragmented(DWORD folder);

 private:
  bool WalkMessages(DWORD folder, int walkMode, CList<DWORD, DWORD>& messages);
  [[nodiscard]] bool ChangePath(const CString& oldPath, const CString& newPath);
  [[nodiscard]] bool DeleteForGood(TFolderNode* node, class CFilterRules* rules);
  void TellAboutSubtree(TFolderNode* node);
  void EnumerateSubtree(CWnd* window, TFolderNode* node);
  void Tell(UINT message, LPARAM lParam);
  void TellNode(UINT message, const TFolderNode* node);
  void ForgetNotices(const TFolderNode* node);

  struct TCounts {
    DWORD m_dwTotal = 0;
    DWORD m_dwUnread = 0;
  };
  TCounts ReadCounts(DWORD folder);
  void RememberCounts(DWORD folder, const TCounts& counts);

  MailStoreSession* m_pSession = nullptr;
  CMailEngine* m_pEngine = nullptr;
  CFolderNodes m_nodes;
  std::map<DWORD, TCounts> m_counts;  // as this program knows them; the store has them too
  CCriticalSection m_countsLock;      // taken last
  CNotificationWnds m_notificationWnds;
};
