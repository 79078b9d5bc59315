// Library-internal: the connections and phone-book entries of profiles, which the connection
// manager keeps.
#pragma once

#include "suite/accessbook/access_number.h"
#include "suite/interfaces/connection_manager.h"
#include "suite/profilestore/profile.h"

namespace dialprefs {

CComPtr<IConnectoid> phoneBook();  // null when the connection manager can't be started

// Whether a connection is up whose entry the test holds for.
bool hasConnection(const std::function<bool(const CString& entry)>& test);
// Unless the profile is connected.
void deletePhoneBookEntry(const CString& profile);
// For a profile that was stored anew: makes its entry, unless that one is in use, and the system's
// default connection of it. The profile is loaded anew.
void renewPhoneBookEntry(CProfile& profile);

// Entries that dial one access number dial another one from now on.
void replaceInPhoneBook(const CPhoneNumber& from, const CPhoneNumber& to);

// Puts the account's name and password into an entry for one dial; at the end, whether a password
// is kept there is as it was before.
class LentPassword {
 public:
  LentPassword(const CString& entry, const CProfile& profile);
  ~LentPassword();
  LentPassword(const LentPassword&) = delete;
  LentPassword& operator=(const LentPassword&) = delete;

 private:
  bool Store(bool removePassword);

  const CString m_entry;
  const CProfile& m_profile;
  bool m_found = false;
  LONG m_hadPassword = FALSE;
};

}  // namespace dialprefs
