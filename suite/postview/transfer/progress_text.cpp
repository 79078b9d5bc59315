/*
 * Turns the state of a transfer into text, both while it runs and afterwards. getProgressText
 * handles the states that carry message numbers in its switch and looks up the others in
 * stateTexts, where a server name may be filled in. summarizeTransfer condenses the finished
 * transfer into one line, with a suffix for a cancelled or faulty run.
 */
#include "suite/postview/transfer/progress_text.h"

#include <algorithm>

#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

namespace {

template <class... Arguments>
CString fill(UINT textID, const Arguments&... arguments) {
  CString text;
  text.Format(LoadResourceString(textID), arguments...);
  return text;
}

struct TStateText {
  EMailCommunicationState m_eState;
  UINT m_text;  // with the server's name in it, or nothing
};
constexpr TStateText stateTexts[] = {
    {communicationStarted, IDS_STARTING},
    {communicationConnecting, IDS_CONNECTING},
    {communicationLoggingIn, IDS_LOGGING_IN},
    {communicationLooking, IDS_CHECKING},
    {communicationSending, IDS_SENDING},
    {communicationReceiving, IDS_RECEIVING},
    {communicationDeletingOnServer, IDS_DELETING_OLD},
    {communicationRemoving, IDS_DELETING},
};

// How much of a message has passed.
struct TPart {
  // Some servers announce less than they send.
  explicit TPart(const TCommunicationProgress& progress)
      : TPart(progress.m_dwBytesTransferred,
              std::max(progress.m_dwBytesTransferred, progress.m_dwBytesExpected)) {}
  // The constructor above makes expected at least as large as transferred, so the percentage
  // doesn't pass 100. The product needs 64 bits, since a DWORD would overflow from about 43
  // million bytes. Kilobytes are rounded up: 1500 of 2049 bytes gives 73 percent and 3 KB. An
  // expected size of 0 gives 0 for both.
  TPart(DWORD transferred, DWORD expected)
      : m_dwPercent(expected ? static_cast<DWORD>(ULONGLONG{transferred} * 100 / expected) : 0),
        m_dwKilobytes(expected / 1024 + (expected % 1024 != 0)) {}
  DWORD m_dwPercent;
  DWORD m_dwKilobytes;
};

}  // namespace

CString getProgressText(const TCommunicationProgress& progress, BOOL& moves) {
  const DWORD number = progress.m_dwCounter1, count = progress.m_dwCounter2;
  const BOOL hasBegun = progress.m_dwBytesTransferred != 0;
  const TPart part(progress);
  moves = progress.m_eState == communicationSendingMessage ||
          progress.m_eState == communicationReceivingMessage;
  switch (progress.m_eState) {
    case communicationSendingMessage:
      return hasBegun ? fill(IDS_SENDING_PART, number, part.m_dwPercent, part.m_dwKilobytes)
                      : fill(IDS_SENDING_MESSAGE, number);
    case communicationMessageSent:
      return fill(IDS_SENT_MESSAGE, number);
    case communicationReceivingMessage:
      return hasBegun
                 ? fill(IDS_RECEIVING_PART, number, count, part.m_dwPercent, part.m_dwKilobytes)
                 : fill(IDS_RECEIVING_MESSAGE, number, count);
    case communicationMessageReceived:
      return fill(IDS_RECEIVED_MESSAGE, number, count);
    default:
      break;
  }
  const auto found = std::ranges::find(stateTexts, progress.m_eState, &TStateText::m_eState);
  if (found == std::end(stateTexts)) return LoadResourceString(IDS_NO_PROGRESS);
  CString text = LoadResourceString(found->m_text);
  // Replace leaves a text without the placeholder as it is, so the table can hold both kinds.
  text.Replace("%s", progress.m_strText1);
  return text;
}

// --- Afterwards ---

static bool hasError(const TLastCommunicationStatus& status) {
  // A send error counts only if sending was attempted; one failed server is enough to mark the
  // whole transfer.
  return (status.m_bSendAttempted && status.m_nSendError) ||
         std::ranges::any_of(status.m_results,
                             [](const auto& result) { return result.m_eError != receiveNoError; });
}

static CString describeReceived(const TLastCommunicationStatus& status, const CString& suffix) {
  // A count in m_dwNew takes precedence, and the received and skipped counts are then left out.
  if (status.m_dwNew) return fill(IDS_SUM_AVAILABLE, status.m_dwNew, suffix);
  return status.m_dwSkipped
             ? fill(IDS_SUM_RECEIVED_SKIPPED, status.m_dwReceived, status.m_dwSkipped, suffix)
             : fill(IDS_SUM_RECEIVED, status.m_dwReceived, suffix);
}

TTransferSummary summarizeTransfer(const TLastCommunicationStatus& status) {
  const BOOL isTroubled = status.m_bCancelled || hasError(status);
  // Cancelling wins over errors, so a run with both gets the suffix for cancelled.
  const CString suffix = status.m_bCancelled ? LoadResourceString(IDS_CANCELED)
                         : isTroubled        ? LoadResourceString(IDS_WITH_ERRORS)
                                             : CString();
  if (!status.m_bReceiveAttempted) {
    // Without a receive there is nothing to tell if no send was tried, or if it sent nothing and
    // had no trouble. A failed send that sent nothing still yields a line, with 0 and the error
    // suffix.
    if (!status.m_bSendAttempted || (!status.m_dwSent && !isTroubled)) return {"", FALSE};
    return {fill(IDS_SUM_SENT, status.m_dwSent, suffix), TRUE};
  }
  // Anything sent, a cancellation or an error rules out the plain text, since it would hide them.
  if (status.HasNoMail() && !status.m_dwSent && !isTroubled)
    return {LoadResourceString(IDS_NO_NEW_MESSAGES), TRUE};
  if (!status.m_dwSent) return {describeReceived(status, suffix), TRUE};
  return {status.m_dwSkipped
              ? fill(IDS_SUM_SENT_RECEIVED_SKIPPED, status.m_dwSent, status.m_dwReceived,
                     status.m_dwSkipped, suffix)
              : fill(IDS_SUM_SENT_RECEIVED, status.m_dwSent, status.m_dwReceived, suffix),
          TRUE};
}
