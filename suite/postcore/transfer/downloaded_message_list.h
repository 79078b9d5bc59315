// Which messages of a server the person has already, for each account: the file "<account>.uidl" in
// the mailbox folder. Where several servers have mail for one address, each has a file of its own:
// "<account> <name there>@<server>:<port>.uidl". What is added during a transfer is also noted in
// the registry at once, so that a transfer that ends without saving loses nothing.
// What stands here counts as fetched, and may be deleted on the server: a list is worth only as
// much as the mailbox that it was written for, and begins with it.
#pragma once

#include <map>
#include <set>

#include "platform/classlib/classlib.h"
#include "platform/kernel/kernel.h"
#include "suite/postcore/transfer/mail_account.h"

struct TDownloadedMessage {
  CString m_strUniqueID;   // the server's
  CString m_strMessageID;  // may be empty
  SYSTEMTIME m_received;
};

class EXPORTED CDownloadedMessageList {
 public:
  // For a mailbox that begins anew in this folder. FALSE: one of them can't be deleted.
  [[nodiscard]] static BOOL ForgetAll(const CString& mailbox);

  // Neither reads anything.
  explicit CDownloadedMessageList(const char* account);
  explicit CDownloadedMessageList(const TMailAccount& account);

  // `lastStored`: the latest message of the Inbox. What was noted of later ones doesn't count: a
  // failure of the power has taken them before they lay on the disk.
  BOOL Load(DWORD lastStored = 0xFFFFFFFF);
  // The file then holds exactly the messages of this object, or these behind its old ones.
  [[nodiscard]] BOOL SaveAll() { return Save(TRUE); }
  [[nodiscard]] BOOL SaveNew() { return Save(FALSE); }

  enum class Journal { Leave, Note };
  void Add(const char* uniqueID, const char* messageID, const SYSTEMTIME& received, Journal journal,
           DWORD lastStored = 0);
  BOOL Remove(const char* uniqueID);
  // Forgets all others, and saves the rest when there were some.
  void KeepOnly(const std::set<CString>& uniqueIDs);
  const TDownloadedMessage* Find(const char* uniqueID) const;
  const TDownloadedMessage* FindByMessageId(const char* messageID) const;
  int GetCount() const { return static_cast<int>(m_messages.size()); }
  void ForgetJournal() const;

 private:
  [[nodiscard]] bool Save(BOOL rewrite);
  void ReadRecords(const CString& content);
  int ReadJournal(DWORD lastStored);
  CString GetJournalKey() const;

  const CString m_strAccount;
  CString m_strPath;
  CString m_strCommonAccount;                        // whose list this one began as, if it did
  std::map<CString, TDownloadedMessage> m_messages;  // by unique ID
};
