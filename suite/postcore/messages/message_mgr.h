// All that the engine does with stored messages. A message is addressed by its folder and its own
// number. Windows hear of changes in the folders that they registered for. Operations give 1, or 0
// when something failed; those on several messages go on with the next one and post their `done`
// message to the given window in every case.
#pragma once

#include <map>
#include <set>

#include "suite/postcore/filters/filter_rules.h"
#include "suite/postcore/messages/open_message_mgr.h"
#include "suite/postcore/store/message_info.h"
#include "suite/postcore/store/notification_wnds.h"
#include "suite/postcore/transfer/sent_note.h"

class CMailEngine;
class CMail;
class CWnd;

using CMessageIDs = CList<DWORD, DWORD>;

// The answer to "Add this person to the address book?", kept while several are asked for.
enum UserResponseType { answerYes = 0, answerYesToAll = 1, answerNo = 2, answerCancel = 3 };
using ConfirmAddPersonCallback = UserResponseType (*)(CString& name, CString& address,
                                                      int moreFollow);

class EXPORTED CMessageMgr {
 public:
  CMessageMgr() = default;
  CMessageMgr(const CMessageMgr&) = delete;
  CMessageMgr& operator=(const CMessageMgr&) = delete;

  void Initialize(MailStoreSession* session, CMailEngine* engine);
  void Uninitialize();  // the windows stay registered

  void AddNotificationWnd(DWORD folder, CWnd* window) { m_notificationWnds.Add(window, folder); }
  void RemoveNotificationWnd(DWORD folder, CWnd* window) {
    m_notificationWnds.Remove(window, folder);
  }

  // The caller deletes the record.
  int GetMessageInfo(DWORD folder, DWORD message, CMessageInfo*& info);
  int GetRawMessageInfo(DWORD folder, DWORD message, CMessageInfo*& info, CString& sourceFile);
  CString GetMessageSubject(DWORD folder, DWORD message);
  void EnumerateMessagesInFolder(DWORD folder, CWnd* window,
                                 CList<const CMessageInfo*, const CMessageInfo*>& list);
  // Of those that are there.
  std::vector<std::unique_ptr<CMessageInfo>> GetMessageInfos(DWORD folder,
                                                             const std::vector<DWORD>& messages);
  // The next ones behind a message (0: the first), in the order of adding. 0: there are no more.
  int ReadMessages(DWORD folder, DWORD behind, int count,
                   std::vector<std::unique_ptr<CMessageInfo>>& messages);

  // --- What is allowed where ---
  int CanMoveMessagesIntoFolder(DWORD from, DWORD to) const;
  int CanCopyMessagesIntoFolder(DWORD from, DWORD to) const;
  int CanJunkMessagesInFolder(DWORD folder) const;
  int MessageDeletionWillBePermanent(DWORD folder) const;
  int TrashIsEmpty() const { return 0; }  // so that emptying it is always offered
  int FolderIsEmpty(DWORD folder);

  // --- Operations ---
  [[nodiscard]] int CopyMessage(DWORD from, DWORD message, DWORD to, DWORD& newID);
  [[nodiscard]] int CopyMultipleMessages(DWORD from, const CMessageIDs& messages, DWORD to,
                                         CWnd* done);
  [[nodiscard]] int MoveMessage(DWORD from, DWORD message, DWORD to, DWORD& newID);
  [[nodiscard]] int MoveMultipleMessages(DWORD from, const CMessageIDs& messages, DWORD to,
                                         CWnd* done);
  [[nodiscard]] int MoveAllMessages(DWORD from, DWORD to);
  [[nodiscard]] int PermanentlyDeleteMessage(DWORD folder, DWORD message);
  [[nodiscard]] int DeleteMessage(DWORD folder,
                                  DWORD message);  // into Trash, or for good where that is due
  [[nodiscard]] int DeleteMultipleMessages(DWORD folder, const CMessageIDs& messages, CWnd* done);
  [[nodiscard]] int EmptyTrash(CWnd* done);
  // Blocks the sender and files the message as junk, or the other way round.
  [[nodiscard]] int JunkMessage(DWORD folder, DWORD message);
  [[nodiscard]] int JunkMultipleMessages(DWORD folder, const CMessageIDs& messages, CWnd* done);
  [[nodiscard]] int UnjunkMessage(DWORD from, DWORD to, DWORD message);
  [[nodiscard]] int UnjunkMultipleMessages(DWORD from, DWORD to, const CMessageIDs& messages,
                                           CWnd* done);
  int MarkMessage(DWORD folder, DWORD message, BOOL unread);
  int MarkMultipleMessages(DWORD folder, const CMessageIDs& messages, BOOL unread, CWnd* done);
  int CleanInbox(int days);  // read messages that are older go to Trash

  // --- Opened messages ---
  int OpenMessage(DWORD folder, DWORD message, CString& file);
  void CloseMessage(DWORD folder, DWORD message) { m_opened.Close(folder, message); }
  std::unique_ptr<COpenMessage> TakeOpenMessage(DWORD folder, DWORD message) {
    return m_opened.Take(folder, message);
  }
  CString GetCompleteMessageSourceFile(DWORD folder, DWORD message);
  EMessageBodyType GetMessageBodyType(DWORD folder, DWORD message);
  CString GetMessageBody(DWORD folder, DWORD message, DWORD form) {
    return m_opened.GetMessageBody(folder, message, form);
  }
  CString GetMessageFileName(DWORD folder, DWORD message);
  BOOL IsEncrypted(DWORD folder, DWORD message);
  int GetReplyTo(DWORD folder, DWORD message, CString& name, CString& address);
  CString GetMessageHeaders(DWORD folder, DWORD message);
  CString GetAnswerHeaders(DWORD folder, DWORD message);  // see COpenMessage
  int GetAttachmentCount(DWORD folder, DWORD message);
  void EnumerateAttachmentsInMessage(DWORD folder, DWORD message, CWnd* window) {
    m_opened.EnumerateAttachmentsInMessage(folder, message, window);
  }
  void GetAttachmentsInMessage(DWORD folder, DWORD message, CAttachmentList& attachments);
  // As text, HTML or the whole message, by the extension of the file or as asked.
  [[nodiscard]] int SaveMessageToFile(DWORD folder, DWORD message, CString& path);
  [[nodiscard]] int SaveMessageToFile(DWORD folder, DWORD message, CString& path,
                                      ESavedMessageType type) {
    return m_opened.SaveMessageToFile(folder, message, path, type);
  }

  // --- Writing: text bodies come before HTML bodies ---
  [[nodiscard]] int CreateDraftInFolder(CMessageInfo* header, CString& text, CString& html,
                                        CAttachmentList& attachments, DWORD folder, DWORD& newID,
                                        const char* baseFolder);
  [[nodiscard]] int ReplaceDraftInFolder(CMessageInfo* header, CString& text, CString& html,
                                         CAttachmentList& attachments, DWORD folder, DWORD oldID,
                                         DWORD& newID, const char* baseFolder);
  // With the person's signature; `header` says to whom it goes and what it is about.
  [[nodiscard]] int CreateDraftMessageInFolder(DWORD folder, CString& text, CString& html,
                                               DWORD& newID);
  [[nodiscard]] int CreateDraftMessageInFolder(DWORD folder, CMessageInfo& header, CString& text,
                                               CString& html, DWORD& newID);
  [[nodiscard]] int CreateEmptyReplyInFolder(DWORD from, DWORD message, DWORD to, int toAll,
                                             DWORD& newID);
  [[nodiscard]] int CreateAutoReplyInFolder(DWORD from, DWORD message, DWORD to, int toAll,
                                            CString textFile, DWORD& newID);
  [[nodiscard]] int CreateEmptyForwardInFolder(DWORD from, DWORD message, DWORD to, DWORD& newID);
  [[nodiscard]] int CreateAutoForwardInFolder(DWORD from, DWORD message, DWORD to,
                                              CString addresses, DWORD& newID);

  // --- Letters that the person is writing. While they are held, no transfer sends them ---
  // 0: it is being sent just now, or has gone.
  [[nodiscard]] int HoldMessage(DWORD folder, DWORD message);
  void ReleaseMessage(DWORD folder, DWORD message);
  [[nodiscard]] int StoreReleases();  // that the disk had no room for. 0: it still hasn't

  // --- The Outbox. A send pass takes the drafts that are there when it begins ---
  BOOL IsMailWaitingToBeSent();  // not what a server refused for good
  // Those that a server refused for good go again only when the person wants it. 0: the disk didn't
  // let all of them be marked.
  [[nodiscard]] int MarkAllDraftsInOutboxAsReadyToSend(BOOL withRefused);
  void MarkAllReadyToSendInOutboxAsDrafts();
  int GetMessageCollection(CDWordArray& messages);
  // Null when the message isn't part of the pass; else to be freed by the caller. It is on its way
  // then, until one of the two below says what became of it.
  int GetReadyToSendInOutbox(MAILSTORE_BIN*& record, DWORD message);
  void MessageSent(DWORD message, int moreFollow, UserResponseType& answer);
  void MessageNotSent(DWORD message, BOOL isRefusedForGood);
  // What went out but couldn't be filed then, or whose program ended.
  void FileSentMessagesOfOutbox();
  // Nobody is writing them any more since the program ended; nobody knows whether they are
  // finished.
  void PutHeldMessagesIntoDrafts();

  // --- Received mail ---
  // Files it through blocked senders and rules; the file is deleted in every case.
  // `mayBeStored`: by a transfer that ended before anybody took note of it.
  int MessageReceived(const char* file, int moreFollow, UserResponseType& answer,
                      CString& messageID, SYSTEMTIME& received, BOOL mayBeStored = FALSE);
  // The subjects of mail that a rule was to copy, to pass on or to answer, and couldn't.
  void NoteRuleFailure(const CString& subject);
  std::vector<CString> TakeRuleFailures();
  [[nodiscard]] int AddMessageToFolder(const char* file, DWORD folder, DWORD& newID);
  [[nodiscard]] int AddTempMessageToFolder(const char* file, DWORD folder, DWORD& newID) {
    return AddMessageToFolder(file, folder, newID);
  }
  void SetConfirmAddPersonToAddressBookCallback(ConfirmAddPersonCallback callback) {
    m_pConfirmAddPerson = callback;
  }

  // What a mail is known by: its Message-ID, or else what its header says. Empty: it can't be read.
  static CString GetIdentity(const char* file);

  static CString GetpostcoreKeyForCurrentProfile();
  // Messages that the person deleted here and that the servers are still to delete.
  static CString GetRemoveFromServerKey();
  // Before a folder goes for good: what is to go from the servers, too, if the person wants that.
  std::vector<CString> GetIdentitiesForServer(DWORD folder);
  void RemoveFromServer(const std::vector<CString>& identities);

 private:
  struct TTransfer;
  // `withoutRoom` gets those that the disk is too full for.
  bool Transfer(DWORD from, const CMessageIDs& messages, DWORD to, BOOL remove,
                DWORD* newID = nullptr, CMessageIDs* withoutRoom = nullptr);
  int TransferInStore(std::vector<TTransfer>& batch, DWORD from, DWORD to, BOOL remove);
  void TellTransferred(const std::vector<TTransfer>& done, DWORD from, DWORD to, BOOL isRemoved);
  [[nodiscard]] bool MoveToTrash(DWORD folder, const CMessageIDs& messages);
  [[nodiscard]] bool DeleteForGood(DWORD folder, const CMessageIDs& messages);
  bool JunkMessages(DWORD folder, const CMessageIDs& messages);
  bool UnjunkMessages(DWORD from, DWORD to, const CMessageIDs& messages);
  bool ChangeReadState(DWORD folder, const CMessageIDs& messages, BOOL unread, BOOL tellAlways);
  void AskAboutDamage(DWORD folder);

  [[nodiscard]] bool CreateReplyInFolder(DWORD from, DWORD message, DWORD to, int toAll,
                                         const CString& text, BOOL isAutomatic, DWORD& newID);
  [[nodiscard]] bool CreateForwardInFolder(DWORD from, DWORD message, DWORD to,
                                           const CMailAddressList& recipients, BOOL isAutomatic,
                                           DWORD& newID);
  [[nodiscard]] bool CreateAnswer(const CMessageInfo& source, CMessageInfo& header,
                                  const CString& text, DWORD to, CAttachmentList& attachments,
                                  DWORD& newID);

  bool CollectInOutbox(DWORD mask, DWORD flags, CMessageIDs& messages);
  bool ChangeFlags(DWORD folder, DWORD message, DWORD clear, DWORD set);
  bool ChangeMessageType(DWORD folder, DWORD message, EMessageType type);
  void MarkGoneMessages();
  bool IsLatestInInbox(const char* file, DWORD& message);
  bool ApplyBlockedSenderList(DWORD folder, DWORD message);
  void ApplyFilters(DWORD folder, DWORD message, DWORD& newFolder);
  bool IsToBeAskedAbout(const CString& address);  // once, until the profile is closed
  void OfferToAddressBook(const TAddress& person, int moreFollow, UserResponseType& answer);
  void AddRecipientAddressesToAddressBook(const CMailAddressList& addresses, int moreFollow,
                                          UserResponseType& answer);
  CString GetIdentity(DWORD message);  // of the open folder
  std::vector<CString> GetIdentitiesForServer(DWORD openFolder, const std::vector<DWORD>& messages);

  void Tell(DWORD folder, DWORD message, UINT notification, WPARAM wParam = 0);
  void TellDeleted(DWORD folder, DWORD message);
  void TellDone(CWnd* window, UINT notification);
  bool WasRead(DWORD folder, DWORD message) const;  // perhaps, by a list
  bool IsGone(DWORD message);                       // from the open folder

  MailStoreSession* m_pSession = nullptr;
  CMailEngine* m_pEngine = nullptr;
  CNotificationWnds m_notificationWnds;  // by folder
  std::map<DWORD, DWORD> m_lastRead;     // by folder, with ReadMessages; the store's lock guards it
  // Of the Outbox; the store's lock guards them.
  DWORD m_dwOnItsWay = 0;
  std::set<DWORD> m_gone;               // that went out, though the store doesn't know it yet
  CSentNote m_sentNote;                 // the same on the disk
  std::set<DWORD> m_released;           // though the store still holds them
  std::vector<CString> m_ruleFailures;  // the store's lock guards them, too
  ConfirmAddPersonCallback m_pConfirmAddPerson = nullptr;
  std::set<CString> m_askedAbout;  // addresses; the store's lock guards them, too
  COpenMessageMgr m_opened;
  CFilterRules m_rules;  // the last ones that were applied
};
