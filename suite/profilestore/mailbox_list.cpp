#include "suite/profilestore/mailbox_list.h"

#include "suite/profilestore/profile.h"

CMailboxList::CMailboxList(const CMailboxList& other) : CList() { *this = other; }

CMailboxList& CMailboxList::operator=(const CMailboxList& other) {
  if (this == &other) return *this;
  RemoveAll();
  for (POSITION place = other.GetHeadPosition(); place;)
    AddTail(new CProfile(*other.GetNext(place)));
  return *this;
}

CMailboxList::~CMailboxList() { RemoveAll(); }

POSITION CMailboxList::AddTail(CProfile* mailbox) { return CList::AddTail(mailbox); }

POSITION CMailboxList::Find(const CProfile* mailbox) const {
  return CList::Find(const_cast<CProfile*>(mailbox));
}

void CMailboxList::RemoveAt(POSITION position) {
  const std::unique_ptr<CProfile> removed(GetAt(position));
  CList::RemoveAt(position);
}

void CMailboxList::RemoveAll() {
  while (!IsEmpty()) RemoveAt(GetHeadPosition());
}
