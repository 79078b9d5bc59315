// The messages that stay on a server: deleting those that the person deleted here, and showing and
// deleting them in the window for it.
#pragma once

#include <map>
#include <vector>

#include "suite/postcore/transfer/downloaded_message_list.h"
#include "suite/postcore/transfer/pop3_worker.h"

class CMail;
class CMailCommunicator;

// Removes from one account what stands in the list of messages to remove (CMessageMgr).
class EXPORTED CMailDeleter : public CPop3Worker {
 public:
  using CPop3Worker::CPop3Worker;

  // FALSE when some of it may still be there: to be tried again.
  BOOL Run(CMailCommunicator& communicator, const TMailAccount& account);
  // Whether the person wants that: mail stays on the server until it is deleted from Trash here.
  static BOOL IsWanted(const CMail& settings);
  static DWORD GetMessagesToRemoveCount();
  static std::vector<CString> GetMessagesToRemove();  // their identities
  [[nodiscard]] static BOOL Forget(const std::vector<CString>& identities);

 protected:
  void OnStep(Step step, const TMailAccount& account) override;

 private:
  [[nodiscard]] bool RemoveMessages(const std::vector<TDownloadedMessage>& wanted,
                                    std::vector<TDownloadedMessage>& removed);

  CMailCommunicator* m_pCommunicator = nullptr;
};

// One message on a server. The window that is given it owns it.
struct CMessageHeader {
  LONG m_nNumber = 0;
  DWORD m_dwSize = 0;
  CString m_strSubject;
  CString m_strRecipient;
  CString m_strIdentity;  // CMessageMgr::GetIdentity
  CString m_strSender;
  CTime m_serverDate{0};  // 0: none
  CString m_strUniqueID;
};
using CMessageHeaders = CList<CMessageHeader*, CMessageHeader*>;

class EXPORTED CMailHeaderReceiver : public CPop3Worker {
 public:
  using CPop3Worker::CPop3Worker;

  // Gives the window each header. FALSE: there are more, though nobody cancelled it.
  BOOL ListHeaders(const TMailAccount& account, HWND window);
  // TRUE when none of them is there any more.
  [[nodiscard]] BOOL DeleteHeaders(const TMailAccount& account, const CMessageHeaders& headers);

 private:
  CMessageHeader* ReadHeader(int number);
  static void ReadFile(const char* file, CMessageHeader& header);  // which goes then
};

// The numbers of the messages on the server by their unique IDs, without regard to letter case.
class CServerNumbers {
 public:
  explicit CServerNumbers(int client);
  int Find(const CString& uniqueID) const;  // 0: it isn't there
  bool IsComplete() const { return m_bComplete; }

 private:
  std::map<CString, int> m_numbers;
  BOOL m_bComplete;
};
