// One conversation with a POP3 server at a time, which any thread can cancel.
#pragma once

#include <atomic>
#include <vector>

#include "platform/mailstore/pop3.h"
#include "suite/postcore/transfer/downloaded_message_list.h"
#include "suite/postcore/transfer/mail_account.h"

class CPop3Worker {
 public:
  // `cancelRequested`: of the whole transfer that this conversation is a part of.
  explicit CPop3Worker(const std::atomic<bool>& cancelRequested)
      : m_bCancelRequested(cancelRequested) {}
  virtual ~CPop3Worker() { Cancel(); }
  CPop3Worker(const CPop3Worker&) = delete;
  CPop3Worker& operator=(const CPop3Worker&) = delete;

  bool IsBusy() const { return m_bBusy; }
  void Cancel() {
    m_bCancel = true;
    POP3_Cancel(m_nClient);
  }
  bool WasCancelled() const { return m_bCancel; }

 protected:
  // The steps on the way to the mailbox, for those who show them or tell why there was none.
  enum class Step { Create, Connect, LogIn };
  virtual void OnStep(Step, const TMailAccount&) {}
  virtual void OnFailure(Step, int /*result*/) {}

  // Each Connect needs a Disconnect, also a failed one.
  bool Connect(const TMailAccount& account);
  int Disconnect();  // 0: the server has deleted what it was told to
  void BreakOff();   // instead of it: the server deletes nothing

  // A server may give the unique IDs of deleted messages again, so more than those is compared
  // before a message is deleted: is it the one with this identity (CMessageMgr::GetIdentity)?
  // Either of these two, else a result of POP3_…: nobody can tell.
  static constexpr int sameMessage = 0;
  static constexpr int otherMessage = 1;
  static bool IsKnown(int comparison) { return comparison <= otherMessage; }
  int CompareIdentity(int number, const CString& identity);
  // The same for many, without a pause where the server allows it: a result for each. Once nobody
  // can tell any more, all others have that result, too.
  struct TListedMessage {
    int m_nNumber;
    CString m_strIdentity;
    CString m_strUniqueID;
  };
  std::vector<int> CompareIdentities(const std::vector<TListedMessage>& messages);
  // Those whose headers will be asked for next, in this order.
  void AnnounceHeaders(const std::vector<int>& numbers) {
    POP3_AnnounceHeaders(m_nClient, numbers.data(), static_cast<DWORD>(numbers.size()));
  }

  // A server deletes what was fetched only when it lies here: `here` is the list that tells so, and
  // what it doesn't know stays. 0: all of them go when the server is left.
  int DeleteFetched(const std::vector<TListedMessage>& messages,
                    const CDownloadedMessageList& here);
  // Those that the person wants gone. `deleted`: the places of those that the server deletes when
  // it is left. False: one of the others may still be there.
  [[nodiscard]] bool DeleteThoseStillThere(const std::vector<TListedMessage>& messages,
                                           std::vector<std::size_t>& deleted);

  int GetClient() const { return m_nClient; }

 private:
  int DeleteAll(const std::vector<int>& numbers);

  const std::atomic<bool>& m_bCancelRequested;
  std::atomic<bool> m_bBusy = false;
  std::atomic<bool> m_bCancel = false;
  std::atomic<int> m_nClient = -1;
};
