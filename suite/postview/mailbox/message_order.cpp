/*
 * Turns messages into texts or dates and orders rows by them. Sort puts a whole list in order, and
 * FindPlaceFor then finds by Compare where one more message belongs in it. Both therefore have to
 * follow the same order, in the same direction.
 */
#include "suite/postview/mailbox/message_order.h"

#include <algorithm>

#include "platform/windows/controls/lists/sorting.h"
#include "suite/postview/address/address_format.h"

static CString joinRecipients(const CMessageInfo& message, const char* separator) {
  CString text;
  for (POSITION position = message.m_lstTo.GetHeadPosition(); position;) {
    // Recipients without a text at the start leave no separator in front.
    if (!text.IsEmpty()) text += separator;
    text += getShownText(*message.m_lstTo.GetNext(position));
  }
  return text;
}

CString getSenderText(const CMessageInfo& message) {
  if (!message.m_pFrom) return CString();
  return looksLikeAddress(message.m_pFrom->m_strDisplayName) ? getTrueText(*message.m_pFrom)
                                                             : getShownText(*message.m_pFrom);
}
CString getRecipientsText(const CMessageInfo& message) { return joinRecipients(message, "; "); }

// New mail that tells no date stands at the top too, not below that of many years.
COleDateTime getReceivedDate(const CMessageInfo& message) {
  const COleDateTime* const date = message.GetFirstValidDate();
  return date ? *date : COleDateTime();
}

// The tab stands before all other characters, so a shorter list of recipients comes first.
CString TMessageOrder::GetSortText(const CMessageInfo& message) const {
  return m_eKey == bySender       ? getSenderText(message)
         : m_eKey == byRecipients ? joinRecipients(message, "\t")
                                  : message.m_strSubject;
}

// Messages that were never sent stand at the top, whichever way the dates run.
int TMessageOrder::CompareDates(const CMessageInfo& first, const CMessageInfo& second) const {
  const BOOL isSent = m_eKey == bySentDate;
  const COleDateTime a = isSent ? first.m_odtAdded : getReceivedDate(first);
  const COleDateTime b = isSent ? second.m_odtAdded : getReceivedDate(second);
  const BOOL hasA = a.GetStatus() == COleDateTime::valid;
  const BOOL hasB = b.GetStatus() == COleDateTime::valid;
  if (!hasA || !hasB) {
    // With just one date missing this is -1 or 1: if the first lacks it, 0 - 1 = -1 puts it above.
    // For sent dates Directed is left out, so a descending order doesn't turn that round. Two
    // missing dates give 0.
    const int result = hasA - hasB;
    return isSent ? result : Directed(result);
  }
  // An older first message gives 0 - 1 = -1 and stands above; descending makes it 1, and the newer
  // one stands above.
  return Directed((a.m_dt > b.m_dt) - (a.m_dt < b.m_dt));
}

int TMessageOrder::Compare(const CMessageInfo& first, const CMessageInfo& second) const {
  return IsByDate() ? CompareDates(first, second)
                    : Directed(platform::compareForSorting(GetSortText(first).view(),
                                                           GetSortText(second).view()));
}

void TMessageOrder::Sort(CMessageRows& rows) const {
  if (IsByDate()) {
    std::ranges::stable_sort(rows, [this](const auto& first, const auto& second) {
      return CompareDates(*first, *second) < 0;
    });
    return;
  }
  // Each key is made once, not at each comparison.
  std::vector<std::pair<std::string, std::shared_ptr<CMessageInfo>>> keyed;
  keyed.reserve(rows.size());
  for (auto& row : rows) {
    // Comparing these keys byte by byte must agree with compareForSorting in Compare, or
    // FindPlaceFor would search rows that are not in its order.
    std::string key = platform::sortKey(GetSortText(*row).view());
    // The rows are empty pointers from here until the loop at the end puts the messages back in
    // their new order.
    keyed.emplace_back(std::move(key), std::move(row));
  }
  std::ranges::stable_sort(keyed, [this](const auto& first, const auto& second) {
    return Directed(first.first.compare(second.first)) < 0;
  });
  for (std::size_t i = 0; i < rows.size(); ++i) rows[i] = std::move(keyed[i].second);
}

std::size_t TMessageOrder::FindPlaceFor(const CMessageInfo& message,
                                        const CMessageRows& rows) const {
  // A binary search, right just for rows already sorted by this same order. With ascending
  // subjects a, c, c a new c gets place 1, before its equals. An empty list gives 0, and a message
  // below all others gives the number of rows.
  const auto place = std::ranges::partition_point(
      rows, [&](const auto& row) { return Compare(*row, message) < 0; });
  return static_cast<std::size_t>(place - rows.begin());
}
