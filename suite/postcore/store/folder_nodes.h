// The folders of an open mail store as a tree.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "platform/classlib/classlib.h"
#include "platform/mailstore/store.h"

enum EFolderType : DWORD {
  folderRoot = 0,  // not in the store
  folderInbox = 1,
  folderOutbox = 2,
  folderTrash = 3,
  folderSent = 4,
  folderDrafts = 5,
  folderJunk = 6,
  folderUser = 7,
  folderInvisibleTemp = 8,
};

inline constexpr DWORD noFolder = 0xFFFFFFFF;
inline constexpr DWORD rootFolderID = 0xFFFFFFFE;

struct TFolderInfo {
  DWORD m_dwFolderID = noFolder;
  CString m_strName;
  EFolderType m_eType = folderRoot;
};

struct TFolderNode : TFolderInfo {
  TFolderNode() = default;
  TFolderNode(const TFolderNode&) = delete;
  TFolderNode& operator=(const TFolderNode&) = delete;

  int GetLevel() const;                          // the root 0, the Inbox 1
  bool IsBelow(const TFolderNode& other) const;  // or the other itself
  TFolderNode* FindChild(const CString& name) const;

  CString m_strPath;
  TFolderNode* m_pParent = nullptr;
  CList<TFolderNode*, TFolderNode*> m_lstChildren;  // in the order in which they came
};

// What the engine keeps with each folder of the store.
struct TFolderUserData {
  EFolderType m_eType = folderUser;
  DWORD m_dwTotal = 0;
  DWORD m_dwUnread = 0;
  BYTE m_others[mailFolderUserDataSize - 12] = {};

  bool Read(MailStoreSession* session, DWORD folder);
  bool Write(MailStoreSession* session, DWORD folder) const;
};
static_assert(sizeof(TFolderUserData) == mailFolderUserDataSize);

// Owns the nodes. One that is removed stays in memory as long as this object, since windows may
// have notices before them that name it.
class EXPORTED CFolderNodes {
 public:
  static constexpr int deepestLevel = 7;

  // From the store, whose lock the caller holds. FALSE when the store refuses; there is a root
  // then.
  BOOL Build(MailStoreSession* session);
  void Clear();

  TFolderNode* Find(DWORD folder) const;
  // Of several folders of a type the first; null for none.
  TFolderNode* FindSystemFolder(EFolderType type) const;
  DWORD GetSystemFolderID(EFolderType type) const;
  const std::map<DWORD, std::unique_ptr<TFolderNode>>& GetAll() const { return m_nodes; }

  static BOOL IsValidFolderName(const CString& name) { return name.Find('\\') < 0; }
  BOOL CanCreateChild(DWORD parent) const;
  BOOL ChildExists(DWORD parent, const CString& name) const;
  // Null when it isn't allowed or the store refuses.
  TFolderNode* CreateUserFolder(MailStoreSession* session, DWORD parent, const CString& name);
  // Takes up the mail of lost folders whose number is wanted.
  TFolderNode* CreateSystemFolder(MailStoreSession* session, EFolderType type, DWORD wanted = 0);
  void Remove(TFolderNode* node);  // which has no children any more

  static CString GetPathBelowRoot(const CString& name);
  static CString GetDefaultPath(EFolderType type);

 private:
  TFolderNode* Add(DWORD folder, EFolderType type, const CString& path);
  void PutIntoTree(TFolderNode* node);

  std::map<DWORD, std::unique_ptr<TFolderNode>> m_nodes;
  std::vector<std::unique_ptr<TFolderNode>> m_removed;
};
