// The last transfer in words.
#include <map>

#include "platform/mailstore/smtp.h"
#include "suite/postview/resource.h"
#include "suite/postview/transfer/communication_status_dialog.h"
#include "suite/postview/widgets/app_message_box.h"
#include "suite/postview/widgets/date_text.h"

namespace {

const std::map<int, UINT> sendErrors = {
    {SMTP_NO_MESSAGE, IDS_SEND_NO_MESSAGE},
    {SMTP_NO_MEMORY, IDS_SEND_NO_MEMORY},
    {SMTP_BAD_MESSAGE, IDS_SEND_BAD_BODY},
    {SMTP_BAD_GREETING, IDS_SEND_NO_GREETING},
    {SMTP_BAD_QUIT, IDS_SEND_NO_QUIT},
    {SMTP_SENDER_REFUSED, IDS_SEND_SENDER_REFUSED},
    {SMTP_RECIPIENT_REFUSED, IDS_SEND_RECIPIENT_REFUSED},
    {SMTP_NOT_CONNECTED, IDS_SEND_NO_CONNECTION},
    {SMTP_FILE_NOT_OPENED, IDS_SEND_FILE_NOT_OPENED},
    {SMTP_FILE_NOT_READ, IDS_SEND_FILE_NOT_READ},
    {SMTP_FILE_NOT_WRITTEN, IDS_SEND_FILE_NOT_WRITTEN},
    {SMTP_NO_SERVER, IDS_SEND_NO_SERVER},
    {SMTP_NO_SOCKET, IDS_SEND_NO_SOCKET},
    {SMTP_HOST_NOT_FOUND, IDS_SEND_SERVER_UNKNOWN},
    {SMTP_BAD_REPLY, IDS_SEND_BAD_REPLY},
    {SMTP_NO_THREAD, IDS_SEND_NO_THREAD},
    {SMTP_CANCELLED, IDS_SEND_CANCELED},
    {SMTP_LOOKUP_TIMED_OUT, IDS_SEND_RESOLVING_TIMED_OUT},
    {SMTP_CONNECT_TIMED_OUT, IDS_SEND_CONNECTING_TIMED_OUT},
    {SMTP_NOT_TRUSTED, IDS_SEND_NOT_TRUSTED},
    {SMTP_NOT_ENCRYPTED, IDS_SEND_NOT_ENCRYPTED},
    {SMTP_MAY_HAVE_GONE, IDS_SEND_MAY_HAVE_GONE},
    {SMTP_TOO_LARGE, IDS_SEND_TOO_LARGE},
};
// Two refusals of the login share one text. receiveNoError has no entry, which is how
// describeServer comes to add no error line for it.
const std::map<EReceiveError, UINT> receiveErrors = {
    {receiveNoClient, IDS_RECEIVE_NO_SESSION},
    {receiveNotConnected, IDS_RECEIVE_NO_CONNECTION},
    {receiveLoginRefused, IDS_RECEIVE_NO_LOGIN},
    {receiveWrongPassword, IDS_RECEIVE_NO_LOGIN},
    {receiveCommandFailed, IDS_RECEIVE_NO_DOWNLOAD},
    {receiveTimedOut, IDS_RECEIVE_CONNECTION_LOST},
    {receiveNoProgress, IDS_RECEIVE_ERROR},
    {receiveNoUniqueIDs, IDS_RECEIVE_NO_LIST},
    {receiveNotTrusted, IDS_RECEIVE_NOT_TRUSTED},
    {receiveNotEncrypted, IDS_RECEIVE_NOT_ENCRYPTED},
};

// Gathers the lines in the order of the calls. Take moves them out, so it has to be the last call.
class CReport {
 public:
  template <class... Arguments>
  void Add(UINT textID, const Arguments&... arguments) {
    CString text;
    text.Format(LoadResourceString(textID), arguments...);
    m_lines.push_back(text);
  }
  template <class... Arguments>
  void AddIndented(UINT textID, const Arguments&... arguments) {
    Add(textID, arguments...);
    m_lines.back() = m_indent + m_lines.back();
  }
  void AddIndentedText(const CString& text) {
    // Cuts the text at its line feeds and indents each piece. Find gives -1 when none is left,
    // which adds the rest and ends the loop: for a, line feed, b, end is first 1 and then -1, so
    // two lines result. An empty text still adds one line.
    for (int begin = 0, end = 0; end >= 0; begin = end + 1) {
      end = text.Find('\n', begin);
      m_lines.push_back(m_indent + (end < 0 ? text.Mid(begin) : text.Mid(begin, end - begin)));
    }
  }
  void AddEmptyLine() { m_lines.push_back(m_indent); }
  void AddNote(std::initializer_list<UINT> textIDs) {
    AddEmptyLine();
    for (const UINT id : textIDs) m_lines.push_back(LoadResourceString(id));
  }
  std::vector<CString> Take() { return std::move(m_lines); }

 private:
  const CString m_indent = "   ";
  std::vector<CString> m_lines;
};

// False: there was nothing to say.
bool describeSending(CReport& report, const TLastCommunicationStatus& status) {
  // Silent only if nothing was sent, there was no error and sending was completed. An unfinished
  // send with 0 messages and no error code is still reported.
  if (!status.m_dwSent && !status.m_nSendError && status.m_bSendCompleted) return false;
  report.Add(IDS_RESULT_SENT, status.m_dwSent, status.m_strOutgoingServer);
  const auto error = sendErrors.find(status.m_nSendError);
  // A code missing from the table gets the general text. The comparison with end() has to stand
  // before error->second, which is valid only for a found entry.
  report.AddIndented(!status.m_nSendError        ? IDS_RESULT_NO_ERRORS
                     : error == sendErrors.end() ? IDS_SEND_ERROR
                                                 : error->second);
  const CString& refusal = status.m_strSendRefusal;
  if (!refusal.IsEmpty()) report.AddIndentedText(refusal);
  if (!status.m_strRefusedRecipients.IsEmpty())
    report.AddIndented(IDS_SEND_NOT_ACCEPTED, status.m_strRefusedRecipients);
  // In SMTP a reply that begins with 4 is a temporary refusal and one with 5 a permanent one. A
  // reply such as 451 therefore suggests another try later; any other first character gets the
  // text against it.
  if (!refusal.IsEmpty())
    report.AddIndented(refusal[0] == '4' ? IDS_SEND_AGAIN_LATER : IDS_SEND_NOT_AGAIN);
  return true;
}

void describeServer(CReport& report, const TReceiveServerResult& result) {
  report.Add(IDS_RESULT_CHECKED, result.m_account.m_strEmailAddress, result.m_account.m_strAccount);
  // A server that failed or was cancelled isn't quiet, even with all counts at 0. It gets the
  // received line with 0, followed by the reason.
  const BOOL isQuiet = !result.m_dwNew && !result.m_dwReceived && !result.m_dwSkipped &&
                       !result.m_bCancelled && result.m_eError == receiveNoError;
  if (isQuiet) {
    report.AddIndented(IDS_RESULT_NOTHING_NEW);
  } else if (result.m_dwNew) {
    // A count in m_dwNew replaces the received and skipped lines of this server.
    report.AddIndented(IDS_RESULT_AVAILABLE, result.m_dwNew);
  } else {
    report.AddIndented(IDS_RESULT_RECEIVED, result.m_dwReceived);
    if (result.m_dwSkipped) report.AddIndented(IDS_RESULT_SKIPPED, result.m_dwSkipped);
  }
  if (const auto error = receiveErrors.find(result.m_eError); error != receiveErrors.end())
    report.AddIndented(error->second);
  if (!result.m_strLastReply.IsEmpty()) report.AddIndentedText(result.m_strLastReply);
  if (result.m_bCancelled) report.AddIndented(IDS_RESULT_CANCELED);
}

void describeReceiving(CReport& report, const TLastCommunicationStatus& status) {
  BOOL isFirst = TRUE, isAnyLeft = FALSE;
  for (const TReceiveServerResult& result : status.m_results) {
    // exchange returns the old value, so the first server has no empty line before it and each
    // later one has.
    if (!std::exchange(isFirst, FALSE)) report.AddEmptyLine();
    describeServer(report, result);
    isAnyLeft |= result.m_dwNew != 0;
  }
  const struct {
    DWORD m_dwCount;
    UINT m_text;
  } totals[] = {{status.m_dwNew, IDS_TOTAL_AVAILABLE},
                {status.m_dwReceived, IDS_TOTAL_RECEIVED},
                {status.m_dwSkipped, IDS_TOTAL_SKIPPED}};
  BOOL isFirstTotal = TRUE;
  for (const auto& total : totals) {
    // With a single server the totals would only repeat its lines. With two servers, 3 received
    // and nothing new or skipped, just the received total appears.
    if (status.m_results.size() < 2 || !total.m_dwCount) continue;
    // The other way round than above: only the first total that is shown gets an empty line before
    // it.
    if (std::exchange(isFirstTotal, FALSE)) report.AddEmptyLine();
    report.Add(total.m_text, total.m_dwCount);
  }
  // Gathered over the servers, so the note stands once at the end, however many of them have such
  // messages.
  if (isAnyLeft) report.AddNote({IDS_AVAILABLE_NOTE_1, IDS_AVAILABLE_NOTE_2, IDS_AVAILABLE_NOTE_3});
  if (status.m_dwSkipped)
    report.AddNote({IDS_SKIPPED_NOTE_1, IDS_SKIPPED_NOTE_2, IDS_SKIPPED_NOTE_3});
}

}  // namespace

// Puts the report together from top to bottom: start time, sending, receiving and, on request, the
// support note. A part that wasn't attempted is left out.
std::vector<CString> describeTransfer(const TLastCommunicationStatus& status, BOOL suggestSupport) {
  CReport report;
  report.Add(IDS_RESULT_STARTED, FormatDateTime(status.m_odtStarted, TRUE, TRUE));
  report.AddEmptyLine();
  // Tells whether the sending part wrote any lines, not whether a message went out. It decides on
  // the empty line between the two parts, so a silent send leaves no double gap after the start
  // time.
  const BOOL hasSent = status.m_bSendAttempted && describeSending(report, status);
  if (status.m_bReceiveAttempted) {
    if (hasSent) report.AddEmptyLine();
    describeReceiving(report, status);
  }
  if (suggestSupport) report.AddNote({IDS_SUPPORT_NOTE_1, IDS_SUPPORT_NOTE_2, IDS_SUPPORT_NOTE_3});
  return report.Take();
}
