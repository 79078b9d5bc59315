/*
 * Describes the three columns of the message list, each once for received mail and once for mail
 * that the person wrote, with title, sort key and a function for the text. Other code refers to a
 * column by its place in this table.
 */
#include "suite/postview/mailbox/message_columns.h"

#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/module/mail_message_frame_mgr.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/date_text.h"

namespace {

CString getSubject(const CMessageInfo& message) { return message.m_strSubject; }

CString getSubjectOfLetter(const CMessageInfo& message) {
  if (!message.m_strSubject.IsEmpty()) return message.m_strSubject;
  // An empty subject reads differently while the message is open in a window.
  const BOOL isOpen = GetMailFrameMgr().IsMessageOpen(message.m_dwFolderID, message.m_dwMessageID);
  return CString(MAKEINTRESOURCE(isOpen ? IDS_BEING_WRITTEN : IDS_WITHOUT_SUBJECT));
}

CString getReceivedText(const CMessageInfo& message) {
  return FormatDateTimeAsLocal(getReceivedDate(message), TRUE, TRUE);
}

CString getSentText(const CMessageInfo& message) {
  return FormatDateTimeAsLocal(message.m_odtAdded, TRUE, TRUE);
}

}  // namespace

// The tenths add up to ten: of 600 pixels the columns get 180, 240 and 180.
const std::array<TMessageColumn, 3> messageColumns = {{
    {3,
     {IDS_COLUMN_FROM, TMessageOrder::bySender, getSenderText},
     {IDS_COLUMN_TO, TMessageOrder::byRecipients, getRecipientsText}},
    {4,
     {IDS_COLUMN_SUBJECT, TMessageOrder::bySubject, getSubject},
     {IDS_COLUMN_SUBJECT, TMessageOrder::bySubject, getSubjectOfLetter}},
    {3,
     {IDS_COLUMN_RECEIVED, TMessageOrder::byReceivedDate, getReceivedText},
     {IDS_COLUMN_SENT, TMessageOrder::bySentDate, getSentText}},
}};

// Both contents count, so sender and recipients both give 0. A key that no column has gives 3,
// which is no valid index.
int findMessageColumn(TMessageOrder::EKey key) {
  const auto column = std::ranges::find_if(messageColumns, [=](const TMessageColumn& each) {
    return each.m_received.m_eKey == key || each.m_outgoing.m_eKey == key;
  });
  return static_cast<int>(column - messageColumns.begin());
}
