// Recognises mail that a folder has already, by its content.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "platform/classlib/classlib.h"
#include "platform/mailstore/store.h"

bool isSameMail(const char* file, const char* other);

// For one folder at a time, which must be open. A message is only read when a new one has its size.
class CKnownMails {
 public:
  bool Contains(MailStoreSession* session, DWORD folder, const CString& mail);
  void Add(const CString& mail) { m_known.insert(KeyOf(mail)); }

 private:
  static std::size_t KeyOf(const CString& mail) {
    return std::hash<std::string_view>()(mail.view());
  }
  void ListSizes(MailStoreSession* session);

  DWORD m_dwFolder = 0;
  std::map<DWORD, std::vector<DWORD>> m_unread;  // messages by their size
  std::set<std::size_t> m_known;
};
