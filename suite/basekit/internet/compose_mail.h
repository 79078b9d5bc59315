// Mails and lists of mail addresses that one program of the suite hands to another as a file.
#pragma once

#include "platform/classlib/classlib.h"

class CAddressEntry;
using CAddressList = CArray<CAddressEntry, CAddressEntry&>;

// One mail address with the name that is shown for it.
class EXPORTED CAddressEntry : public CObject {
  DECLARE_SERIAL(CAddressEntry)

 public:
  CAddressEntry() = default;
  CAddressEntry(const char* userName, const char* emailAddress);
  CAddressEntry(const CAddressEntry&) = default;
  const CAddressEntry* operator=(const CAddressEntry& other);

  const char* GetUserNameA() const { return m_strUserName; }
  const char* GetUserName() const { return m_strUserName; }
  const char* GetEmailAddress() const { return m_strEmailAddress; }
  void SetUserName(const char* userName) { m_strUserName = userName; }
  void SetEmailAddress(const char* emailAddress) { m_strEmailAddress = emailAddress; }

  void Serialize(CArchive& archive) override;

  // Loads or stores a whole list. FALSE: the file can't be opened; a malformed file throws.
  [[nodiscard]] BOOL FileAddresses(const char* path, CAddressList& list, int load);

 private:
  CString m_strUserName;
  CString m_strEmailAddress;
};

// A composed mail: sender, subject, body, the three lists of recipients, the application that
// sends it and the mail host.
class EXPORTED CComposeMail : public CObject {
  DECLARE_SERIAL(CComposeMail)

 public:
  CComposeMail() = default;

  const char* GetUserNameFROM() const { return m_from.GetUserNameA(); }
  void SetUserNameFROM(const char* userName) { m_from.SetUserName(userName); }
  const char* GetEmailAddressFROM() const { return m_from.GetEmailAddress(); }
  void SetEmailAddressFROM(const char* emailAddress) { m_from.SetEmailAddress(emailAddress); }

  const char* GetMailSubject() const { return m_strSubject; }
  void SetMailSubject(const char* subject) { m_strSubject = subject; }
  const char* GetMailContent() const { return m_strContent; }
  void SetMailContent(const char* content) { m_strContent = content; }
  CString& GetMailContentMember() { return m_strContent; }
  const char* GetAppName() const { return m_strAppName; }
  void SetAppName(const char* name) { m_strAppName = name; }
  const char* GetAppBuildNum() const { return m_strAppBuildNum; }
  void SetAppBuildNum(const char* number) { m_strAppBuildNum = number; }
  const char* GetMailHost() const { return m_strMailHost; }
  void SetMailHost(const char* host) { m_strMailHost = host; }

  int GetAddressesTOSize() const { return static_cast<int>(m_to.GetSize()); }
  int GetAddressesCCSize() const { return static_cast<int>(m_cc.GetSize()); }
  int GetAddressesBCCSize() const { return static_cast<int>(m_bcc.GetSize()); }
  CAddressList& GetAddressesBCC() { return m_bcc; }
  // From an address file: replaces the list. From a list: adds to it.
  BOOL SetAddressesTO(const char* path);
  BOOL SetAddressesCC(const char* path);
  BOOL SetAddressesBCC(const char* path);
  void SetAddressesTO(CAddressList& list);
  void SetAddressesCC(CAddressList& list);
  void SetAddressesBCC(CAddressList& list);
  void DeleteAddressBCC(int index) { m_bcc.RemoveAt(index); }

  void Serialize(CArchive& archive) override;

  // Loads or stores the whole mail, as CAddressEntry::FileAddresses does a list.
  [[nodiscard]] BOOL FileMail(const char* path, int load);

 private:
  CAddressList m_to;
  CAddressList m_cc;
  CAddressList m_bcc;
  CAddressEntry m_from;
  CString m_strSubject;
  CString m_strContent;
  CString m_strAppName;
  CString m_strAppBuildNum;
  CString m_strMailHost;
};
