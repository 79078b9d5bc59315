// One access number: a telephone number of the provider that a computer dials to go on line, with
// everything that the provider's list tells about it.
#pragma once

#include "platform/classlib/classlib.h"

class EXPORTED CPhoneNumber : public CObject {
 public:
  enum DeploymentStatus : LONG { statusNone, statusD, statusR, statusM, statusS };

  CPhoneNumber() = default;
  // From the comma-separated form in which a location keeps its numbers: id, area code, exchange,
  // number, city, state, country code, country id, login script. "555-1212" as exchange is both.
  CPhoneNumber(const char* text);
  CPhoneNumber(const CPhoneNumber& other) = default;
  CPhoneNumber(CPhoneNumber&& other) = default;
  CPhoneNumber& operator=(const CPhoneNumber& other) = default;
  CPhoneNumber& operator=(CPhoneNumber&& other) = default;
  ~CPhoneNumber() override = default;

  // With the place it is the same number in the same city; without it, only the same number.
  int IsEqual(const CPhoneNumber& other, int withPlace) const;
  bool operator==(const CPhoneNumber& other) const { return IsEqual(other, TRUE); }
  // Compares digits only.
  int IsPhoneNumberEqual(const char* number) const;

  // Zeroes the numbers and flags; texts stay.
  void Reset();
  void Set(const char* areaCode, const char* exchange, const char* number, const char* city,
           const char* state, DWORD countryCode, DWORD countryId, DWORD loginScript,
           int userEntered, int maskedDisplay);

  // "+1 (404) 555-1212"; without a country code the number as it stands.
  void GetCanonical(CString& text) const;
  // "555-1212"
  CString GetExPhoneNumber() const;
  // What the modem dials from the current location. A user's own number is dialed as it was
  // entered. 0 on success.
  LONG GetDialPhone(CString& text) const;
  // The same for people. `mask` hides the digits of a number that must not be shown.
  LONG GetDisplayPhone(CString& text, int mask) const;

  // The index of the first element with the same digits, -1 for none. `full` compares country,
  // area code and exchange too.
  int Lookup(const CArray<CPhoneNumber, CPhoneNumber&>& numbers, int full) const;
  // The file name of the script that logs in at this number; mostly empty.
  CString GetLoginScript() const;

  DWORD m_dwCountryID = 0;
  DWORD m_dwCountryCode = 0;  // 0: none, the number is used as it stands
  CString m_strState;
  CString m_strCity;
  CString m_strAreaCode;
  CString m_strExchange;
  CString m_strNumber;
  CString m_strServices;
  CString m_strBillType;
  DWORD m_dwID = 0;  // in the provider's list; 0 for a number that the user entered
  CString m_strSpeed;
  LONG m_lDeploymentStatus = statusNone;
  LONG m_lMigrationID = 0;
  BOOL m_bDisplay = FALSE;
  LONG m_lShortMsgID = 0;
  LONG m_lSelectionMsgID = 0;
  LONG m_lLoginScriptID = 0;
  BOOL m_bUserEntered = FALSE;
  BOOL m_bMaskedDisplay = FALSE;
};

// "404-555-1212", or the bare number without an area code.
EXPORTED CString GetDisplayPhoneNumber(const CPhoneNumber& number);
