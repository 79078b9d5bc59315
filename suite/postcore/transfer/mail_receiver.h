// Fetches the new mail of one account, or only counts it.
#pragma once

#include <set>
#include <vector>

#include "suite/postcore/messages/message_mgr.h"
#include "suite/postcore/transfer/downloaded_message_list.h"
#include "suite/postcore/transfer/pop3_worker.h"

class CMailCommunicator;

enum EReceiveError {
  receiveNoError = 0,
  receiveNoClient = 1,
  receiveNotConnected = 2,
  receiveLoginRefused = 3,
  receiveWrongPassword = 4,
  receiveCommandFailed = 5,
  receiveTimedOut = 6,
  receiveNoProgress = 7,  // kept for those who show it
  receiveNoUniqueIDs = 8,
  receiveNotTrusted = 9,
  receiveNotEncrypted = 10,
};

struct TReceiveStatus {
  BOOL m_bStarted = FALSE;
  COleDateTime m_odtStarted;
  BOOL m_bLoggedIn = FALSE;
  DWORD m_dwNew = 0;       // counted only
  DWORD m_dwReceived = 0;  // fetched, stored or not
  DWORD m_dwSkipped = 0;   // too large, or without a unique ID
  BOOL m_bCancelled = FALSE;
  EReceiveError m_eError = receiveNoError;
  CString m_strLastReply;
};

struct TReceiveOptions {
  BOOL m_bCheckOnly = FALSE;
  BOOL m_bLeaveOnServer = FALSE;
  BOOL m_bIncludeLarge = FALSE;
};

class EXPORTED CMailReceiver : public CPop3Worker {
 public:
  using CPop3Worker::CPop3Worker;

  void ReceiveMail(CMailCommunicator& communicator, const TMailAccount& account,
                   const TReceiveOptions& options);
  const TReceiveStatus& GetStatus() const { return m_status; }  // of the last receive

 protected:
  void OnStep(Step step, const TMailAccount& account) override;
  void OnFailure(Step step, int result) override;

 private:
  struct TServerMessage {
    int m_nNumber;
    CString m_strUniqueID;
    DWORD m_dwSize = 0;
    BOOL m_bSkipped = FALSE;  // too large, or nobody could know it again
  };

  static int OnProgress(const char* text, int kind, DWORD current, DWORD total, void* receiver);
  bool ReceiveMessages(const TMailAccount& account, const TReceiveOptions& options,
                       CDownloadedMessageList& stored);
  bool ListMessages(std::vector<TServerMessage>& messages);
  // Those that the person has already move to `known`.
  bool FindKnownMessages(std::vector<TServerMessage>& messages, std::vector<TServerMessage>& known,
                         const CDownloadedMessageList& downloaded, const TReceiveOptions& options);
  bool AnnounceMessages(std::vector<TServerMessage>& messages, const TReceiveOptions& options);
  bool FetchMessages(std::vector<TServerMessage>& messages, const TReceiveOptions& options,
                     CDownloadedMessageList& stored);
  enum class EFetched { Stored, Others, None };  // `Others`: not this one, but they may be
  EFetched FetchMessage(const TServerMessage& message, DWORD number, DWORD count,
                        UserResponseType& answer, CDownloadedMessageList& stored);
  bool ConvertLastMsgValues(const TMailAccount& account,
                            const std::vector<TServerMessage>& messages);
  int RetrieveWhole(const TServerMessage& message, CString& file);
  bool ClearKnownMessages(std::vector<TServerMessage>& messages,
                          const CDownloadedMessageList& downloaded);
  bool Succeeds(int result);  // False: the status tells why not

  CMailCommunicator* m_pCommunicator = nullptr;
  TReceiveStatus m_status;
  BOOL m_bListIsOver = FALSE;       // no message of the account's list is on the server any more
  BOOL m_bIsCleared = TRUE;         // the server deletes all that it was told to
  BOOL m_bMakesSense = TRUE;        // all that the server said so far; else it is to delete nothing
  int m_nOtherSizes = 0;            // of messages whose bytes it seems to count in another way
  BOOL m_bIsLargeTooLarge = FALSE;  // for the disk
  BOOL m_bIsListWhole = FALSE;      // of the messages that the server has
};
