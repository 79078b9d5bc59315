// A mail account beside the profile's own.
#pragma once

#include "platform/classlib/classlib.h"

class CRegistry;

inline constexpr int largestPort = 65535;

// One additional account of a profile: where its mail is fetched and sent, and how to log on. The
// password is never held in the clear. CMail owns the accounts of its profile.
class EXPORTED CMailServer : public CObject {
  DECLARE_SERIAL(CMailServer)

 public:
  CMailServer();
  CMailServer(const CMailServer&) = default;
  CMailServer& operator=(const CMailServer&) = default;

  bool operator==(const CMailServer& other) const;

  void Serialize(CArchive& archive) override;

  // From and to the open key. FALSE for a key that isn't a whole account; the object may have
  // changed then.
  BOOL Load(CRegistry& key);
  [[nodiscard]] BOOL Save(CRegistry& key) const;

  CString GetIncomingServer() const { return m_strIncomingServer; }
  void SetIncomingServer(const char* server) { m_strIncomingServer = server; }
  DWORD GetPortNumber() const { return m_dwPort; }
  void SetPortNumber(DWORD port) { m_dwPort = port; }
  CString GetAccountName() const { return m_strAccountName; }
  void SetAccountName(const char* name) { m_strAccountName = name; }
  CString GetAccountPassword() const;
  void SetAccountPassword(const char* password);
  // As it is stored. One that an earlier version stored is enciphered on the way in.
  CString GetEncryptedAccountPassword() const { return m_strPassword; }
  void SetEncrpytedAccountPassword(const char* stored);
  CString GetEmailAddress() const { return m_strEmailAddress; }
  void SetEmailAddress(const char* address) { m_strEmailAddress = address; }
  BOOL GetLeaveMessagesOnServer() const { return m_bLeaveOnServer; }
  void SetLeaveMessagesOnServer(BOOL leave) { m_bLeaveOnServer = leave; }
  CString GetOutgoingServer() const { return m_strOutgoingServer; }
  void SetOutgoingServer(const char* server) { m_strOutgoingServer = server; }
  DWORD GetSMTPPortNumber() const { return m_dwSmtpPort; }
  void SetSMTPPortNumber(DWORD port) { m_dwSmtpPort = port; }

 private:
  CString m_strIncomingServer;
  DWORD m_dwPort = 110;
  CString m_strAccountName;
  CString m_strPassword;  // enciphered
  CString m_strEmailAddress;
  BOOL m_bLeaveOnServer = FALSE;
  CString m_strOutgoingServer;
  DWORD m_dwSmtpPort = 25;
};
