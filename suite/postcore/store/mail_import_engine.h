// Lets a program other than the mail client put mail into a profile's store, while the client has
// its profile closed. One object serves one profile.
#pragma once

#include "suite/postcore/store/folder_nodes.h"
#include "suite/postcore/store/known_mails.h"
#include "suite/postprefs/mail.h"

class EXPORTED CMailImportEngine {
 public:
  CMailImportEngine() = default;
  ~CMailImportEngine();
  CMailImportEngine(const CMailImportEngine&) = delete;
  CMailImportEngine& operator=(const CMailImportEngine&) = delete;

  // All give 1, or 0 when it isn't allowed or the store refuses. A profile without a store gets
  // none.
  int OpenProfile(const char* profile);
  // The root with all folders below it. The nodes stay this object's.
  int EnumerateFolders(TFolderNode*& root);
  int CreateNewFolder(DWORD parent, const char* name, TFolderNode*& node);
  // As unread received mail.
  int AddMessageToFolder(const char* file, DWORD folder, DWORD& message);
  // The same, but a mail that the folder has already isn't added again.
  int AddMessageIfNew(const char* file, DWORD folder, BOOL wasRead);
  // Whether the last mail that was refused had no room on the disk.
  BOOL IsDiskFull() const { return m_bDiskFull; }

  DWORD GetInboxFolderID() const { return m_folders.GetSystemFolderID(folderInbox); }
  DWORD GetTrashFolderID() const { return m_folders.GetSystemFolderID(folderTrash); }
  DWORD GetSpamFolderID() const { return m_folders.GetSystemFolderID(folderJunk); }

 private:
  [[nodiscard]] bool AddMessage(const char* file, DWORD folder, BOOL wasRead, DWORD& message);

  MailStoreSession* m_pSession = nullptr;
  CMail m_mail;
  CFolderNodes m_folders;
  CKnownMails m_knownMails;
  BOOL m_bDiskFull = FALSE;
};
