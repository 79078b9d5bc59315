// The mail of one open profile, without any window: its folders and messages, transfers, address
// book, blocked senders and rules. The mail client has one of these.
#pragma once

#include "suite/postcore/filters/filter_rules.h"
#include "suite/postcore/messages/message_mgr.h"
#include "suite/postcore/persons/person_list.h"
#include "suite/postcore/store/mail_folder_tree.h"
#include "suite/postcore/store/mail_notifications.h"
#include "suite/postcore/transfer/mail_communicator.h"
#include "suite/postprefs/mail.h"

enum EOpenProfileResult {
  profileOpened = 1,
  profileWithoutName = 2,
  profileWithoutSession = 3,
  profileStoreNotOpened = 4,  // it is there, and stays as it is
  profileStoreNotCreated = 5,
};

class EXPORTED CMailEngine {
 public:
  CMailEngine() { LoadSettings(CString()); }
  ~CMailEngine();
  CMailEngine(const CMailEngine&) = delete;
  CMailEngine& operator=(const CMailEngine&) = delete;

  // Closes the one that was open. The first time a profile gets its folders and files.
  EOpenProfileResult OpenProfile(CString profile);
  void CloseProfile();
  void ReloadProfile();  // after its settings were changed
  CString GetCurrentProfileName() const { return m_bProfileOpen ? m_strProfile : CString(); }
  EOpenProfileResult ProfileIsOpen() const { return m_eOpenResult; }
  int Uninitialize();  // deletes temporary folders; 1

  CMail& GetProfile() const { return *m_pMail; }
  CMailFolderTree& GetMailFolderTree() { return m_folderTree; }
  CMessageMgr& GetMessageMgr() { return m_messageMgr; }
  CMailCommunicator& GetMailCommunicator() { return m_communicator; }
  CPersonList& GetAddressBook() { return m_addressBook; }
  CPersonList& GetBlockedSenderList() { return m_blockedSenders; }

  CString GetMailboxDirectory() const;
  CString GetAddressBookPath() const { return GetPathOf("addbook.dat"); }
  CString GetUserDictionaryPath() const { return GetPathOf("userdict.tlx"); }
  CString GetFilterFilePath() const { return GetPathOf("filters.dat"); }

  // The caller deletes the rules. 0, and none, when they can't be read.
  int OpenFilterRules(CFilterRules*& rules) const;
  [[nodiscard]] int SaveFilterRules(CFilterRules* rules) const;

  // Nothing is compacted while a transfer runs.
  int CanCompactFolders() { return !m_communicator.IsCommunicating(); }
  void CompactFolders();
  void CompactAddressBook() { CompactList(m_addressBook, GetAddressBookPath()); }
  void CompactBlockedSenderList() { CompactList(m_blockedSenders, GetPathOf("blocked.dat")); }

  void SetWmConsumer(HWND window, UINT message) { m_producer.SetWmConsumer(window, message); }
  void SetProducerBurstRate(UINT rate) { m_producer.SetProducerBurstRate(rate); }
  void ConsumeMessages() { m_producer.ConsumeMessages(); }
  void ProduceMessage(HWND target, UINT message, WPARAM wParam, LPARAM lParam) {
    m_producer.ProduceMessage(target, message, wParam, lParam);
  }
  CWmProducer& GetWmProducer() { return m_producer; }

  void AddTempFolderToDelete(const char* folder);

 private:
  void LoadSettings(const CString& profile);
  bool WasClosedInOrder() const;
  void NoteInOrder(BOOL inOrder) const;
  void DeleteHiddenMessages();
  CString GetPathOf(const char* file) const;
  EOpenProfileResult OpenStore(BOOL& isNew);
  bool CreateDefaultEmptyMailStore();
  void TakeUpLostFolders();
  void TakeUpFolder(DWORD number);
  void CountAllMessages();
  void CreateDefaultInboxMessage();
  void RecreateDeletedFolders();
  bool RestoreMailSystemFolder(EFolderType type);
  bool MailSystemFolderDeleted(EFolderType type) const;
  void RepairMailStore();
  void OpenAddressLists();
  void CreateMissingFiles() const;
  void StartChecks();
  void CompactFoldersInSubtree(DWORD folder);
  void CompactList(CPersonList& list, const CString& path);
  void DeleteTempFolders();

  MailStoreSession* m_pSession = nullptr;
  BOOL m_bProfileOpen = FALSE;
  EOpenProfileResult m_eOpenResult = profileWithoutName;
  CString m_strProfile;
  CWmProducer m_producer;
  CMailFolderTree m_folderTree;
  CMessageMgr m_messageMgr;
  // The last one is in use; a transfer may still read those before it.
  std::vector<std::unique_ptr<CMail>> m_settings;
  std::atomic<CMail*> m_pMail = nullptr;
  CPersonList m_addressBook{this};
  CPersonList m_blockedSenders{this};
  CCriticalSection m_tempFoldersLock;
  CStringArray m_tempFolders;
  CMailCommunicator m_communicator;
};
