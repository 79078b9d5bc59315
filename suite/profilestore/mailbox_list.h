// The further mailboxes of an account.
#pragma once

#include "platform/classlib/classlib.h"

class CProfile;

// Owns its profiles: one that leaves the list is deleted, a copy has profiles of its own.
class EXPORTED CMailboxList : private CList<CProfile*, CProfile*> {
 public:
  CMailboxList() = default;
  CMailboxList(const CMailboxList& other);
  CMailboxList& operator=(const CMailboxList& other);
  ~CMailboxList() override;

  using CList::FindIndex;
  using CList::GetAt;
  using CList::GetCount;
  using CList::GetHeadPosition;
  using CList::GetNext;
  using CList::GetSize;
  using CList::IsEmpty;
  POSITION AddTail(CProfile* mailbox);
  POSITION Find(const CProfile* mailbox) const;
  void RemoveAt(POSITION position);
  void RemoveAll();
};
