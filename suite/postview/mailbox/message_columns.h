// What the list of messages shows: its columns, from the left.
#pragma once

#include <array>

#include "suite/postview/mailbox/message_order.h"

struct TMessageColumn {
  struct TContent {
    UINT m_titleID;
    TMessageOrder::EKey m_eKey;  // that a click on the title orders by
    CString (*m_getText)(const CMessageInfo& message);
  };

  int m_nTenths;  // of the list's width, until the person changes it
  TContent m_received;
  TContent m_outgoing;  // the same in folders of mail that the person wrote

  const TContent& In(BOOL outgoingFolder) const { return outgoingFolder ? m_outgoing : m_received; }
};

extern const std::array<TMessageColumn, 3> messageColumns;

int findMessageColumn(TMessageOrder::EKey key);
