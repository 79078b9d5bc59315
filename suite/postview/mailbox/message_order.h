// In which order a list shows messages, and the texts by which they are ordered.
#pragma once

#include <memory>
#include <vector>

#include "suite/postcore/store/message_info.h"

// Shared with whoever brings them into another order.
using CMessageRows = std::vector<std::shared_ptr<CMessageInfo>>;

// A name, or the address where there is none.
CString getSenderText(const CMessageInfo& message);
CString getRecipientsText(const CMessageInfo& message);
COleDateTime getReceivedDate(const CMessageInfo& message);

struct TMessageOrder {
  enum EKey { bySender = 0, byRecipients = 1, bySubject = 2, byReceivedDate = 3, bySentDate = 4 };

  EKey m_eKey = byReceivedDate;
  BOOL m_bDescending = TRUE;

  // Less than 0: the first one stands above.
  int Compare(const CMessageInfo& first, const CMessageInfo& second) const;
  void Sort(CMessageRows& rows) const;  // equal ones stay as they are
  // Above those that equal it.
  std::size_t FindPlaceFor(const CMessageInfo& message, const CMessageRows& rows) const;

 private:
  bool IsByDate() const { return m_eKey == byReceivedDate || m_eKey == bySentDate; }
  CString GetSortText(const CMessageInfo& message) const;
  int CompareDates(const CMessageInfo& first, const CMessageInfo& second) const;
  int Directed(int result) const { return m_bDescending ? -result : result; }
};
