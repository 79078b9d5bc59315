#pragma once

#include "suite/basekit/basekit.h"
#include "suite/profilestore/profilestore.h"

// The letter that tells the user's contacts the new address, with the files that it is made from.
class CNotice {
 public:
  // An unknown or incomplete profile gives way to the default one.
  explicit CNotice(const CString& profile);

  // One that couldn't be sent is kept for the next connection.
  static bool IsPending();
  void Prepare();
  CAddressList& GetPeople() { return m_mail.GetAddressesBCC(); }
  CString GetSender() const { return m_mail.GetEmailAddressFROM(); }

  void SetOldAddress(const CString& address);
  CString GetOldAddress() const { return m_strOldAddress; }
  // With what is known of the user filled in.
  CString GetLetter();
  void SetLetter(const CString& text);

  // False: the disk has no room for the letter.
  [[nodiscard]] bool Store();
  // False: it stays, and the connection manager starts this program at the next connection.
  static bool SendPending();
  static void RemoveWorkFiles();

 private:
  void FillIn();

  CProfile m_profile;
  BOOL m_bHasProfile = FALSE;
  CComposeMail m_mail;
  CString m_strOldAddress;
  BOOL m_bIsLetterInFile = FALSE;  // on a full disk it is in the mail only
};
