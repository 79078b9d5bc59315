// The account's data on their way to the registration server and back.
#pragma once

#include <initializer_list>

#include "suite/profilestore/profilestore.h"
#include "suite/velt/server_session.h"

// Sends the groups of fields that the server asks for at its commands, and takes what it answers
// into the profile, which is then handed back through the standard archive. Results are those of
// IVelt::GetResult.
class CAccountExchange {
 public:
  CAccountExchange(CServerSession& session, CProfile& profile, LONG action)
      : m_session(session), m_profile(profile), m_action(action) {}

  LONG LoginInfo();
  LONG MailboxLoginInfo();
  LONG LoginChange();
  // Signs in again as whoever the user is after the change.
  LONG ChangedLoginInfo();
  LONG PaymentInfo();
  LONG MemberInfo();
  LONG NewMemberInfo();
  LONG RegistrationNumber();
  LONG Order();
  LONG GetAllFields();
  LONG GetInternetFields();

 private:
  struct Field {
    CString name;
    CString value;
  };
  // The server answers nothing before the end of a group.
  [[nodiscard]] LONG SendFields(std::initializer_list<Field> fields);
  [[nodiscard]] LONG SendGroup(std::initializer_list<Field> fields);
  [[nodiscard]] LONG SendRegistrationNumbers();
  [[nodiscard]] LONG SendOrder();
  [[nodiscard]] LONG DownloadFields(const char* command, bool allMustFit);
  bool HasUsableNames() const;

  CString Text(CProfile::ProfileStringEnum id) const { return m_profile.GetSTR(id); }
  CString Text(CProfile::ProfileStringEncodeEnum id) const { return m_profile.GetSTR(id, TRUE); }
  bool IsUnchanged(LONG mark) const;

  CServerSession& m_session;
  CProfile& m_profile;
  const LONG m_action;
};
