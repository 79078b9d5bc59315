// How far a transfer is, and what became of the last one.
#pragma once

#include <vector>

#include "suite/postcore/transfer/mail_account.h"
#include "suite/postcore/transfer/mail_receiver.h"

enum EMailCommunicationState {
  communicationIdle = 0,
  communicationStarted = 1,
  communicationConnecting = 2,
  communicationLoggingIn = 3,
  communicationLooking = 4,
  communicationSending = 5,
  communicationSendingMessage = 6,
  communicationMessageSent = 7,
  communicationReceiving = 8,
  communicationReceivingMessage = 9,
  communicationMessageReceived = 10,
  communicationDeletingOnServer = 11,
  communicationRemoving = 12,
};

enum ECommunicationType {
  noCommunication = 0,
  sendAndReceiveCommunication = 1,
  sendCommunication = 2,
  receiveCommunication = 3,
  removeCommunication = 4,
  headersCommunication = 5,
};

struct TCommunicationProgress {
  EMailCommunicationState m_eState = communicationIdle;
  DWORD m_dwCounter1 = 0;
  DWORD m_dwCounter2 = 0;
  CString m_strText1;
  CString m_strText2;
  DWORD m_dwBytesTransferred = 0;
  DWORD m_dwBytesExpected = 0;
};

// One account of one receive. The password stays in memory only.
struct TReceiveServerResult {
  TMailAccount m_account;
  BOOL m_bPasswordChanged = FALSE;  // and the server took the new one
  DWORD m_dwNew = 0;
  DWORD m_dwReceived = 0;
  DWORD m_dwSkipped = 0;
  BOOL m_bCancelled = FALSE;
  EReceiveError m_eError = receiveNoError;
  CString m_strLastReply;
};

// A letter that stays in the Outbox.
struct TUnsentMessage {
  CString m_strSubject;
  int m_nError = 0;  // SMTP_…
  CString m_strRefusal;
  CString m_strRefusedRecipients;
  BOOL m_bWaitsForPerson = FALSE;  // to send it again
};

struct TLastCommunicationStatus {
  ECommunicationType m_eType = noCommunication;
  COleDateTime m_odtStarted;
  BOOL m_bCancelled = FALSE;
  BOOL m_bSendAttempted = FALSE;
  BOOL m_bSendCompleted = FALSE;
  CString m_strOutgoingServer;
  DWORD m_dwSent = 0;
  int m_nSendError = 0;                  // SMTP_…, of the last message that failed
  CString m_strSendRefusal;              // and what its server said (SmtpClient::GetRefusal)
  CString m_strRefusedRecipients;        // and of whom
  std::vector<TUnsentMessage> m_unsent;  // that the person hasn't heard of yet
  BOOL m_bReceiveAttempted = FALSE;
  DWORD m_dwNew = 0;
  DWORD m_dwReceived = 0;
  DWORD m_dwSkipped = 0;
  BOOL m_bRemoveAttempted = FALSE;
  std::vector<TReceiveServerResult> m_results;

  bool HasNoMail() const { return !m_dwNew && !m_dwReceived && !m_dwSkipped; }
};
