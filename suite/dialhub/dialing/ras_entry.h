// An entry of the system's phone book through which the suite goes on line.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/telephony/ras.h"

class CLocation;
class CPhoneNumber;

inline constexpr char entryPrefix[] = "Quorvanta ";
inline constexpr char guestEntryName[] = "Quorvanta Guest";  // reaches the registration server

// Works on the entry that was selected by a name, created or found last. An operation without one
// gives E_UNEXPECTED, one that the dial-up system refuses E_FAIL, and GetLastError tells why.
class CRasEntry {
 public:
  static constexpr HRESULT entryExists = static_cast<HRESULT>(0x80040000);
  static constexpr HRESULT noSuchEntry = static_cast<HRESULT>(0x800401BF);

  CRasEntry() = default;
  explicit CRasEntry(const CString& name) : m_strName(name) {}
  const CString& GetName() const { return m_strName; }
  DWORD GetLastError() const { return m_dwError; }

  HRESULT FindByName(const CString& name);
  HRESULT Create(const CString& name, const CString& profile, const CString& location);
  HRESULT Update(const CString& name, const CString& profile, const CString& location);
  HRESULT Delete();
  [[nodiscard]] HRESULT Rename(const CString& oldName, const CString& newName);

  // Writes the selected entry from a profile and a location, whether it exists or not.
  HRESULT CreateCpp(const CString& profile, const CString& location);
  // The guest entry, for the registration server.
  HRESULT CreateCppDefault(const CLocation& location);

  // An entry that doesn't exist reads as zeros.
  HRESULT ReadProperties(RASENTRY& properties, bool showError = true);
  [[nodiscard]] HRESULT WriteProperties(const RASENTRY& properties);
  HRESULT ReadDialParams(RASDIALPARAMS& parameters, BOOL& hasPassword);
  HRESULT WriteDialParams(RASDIALPARAMS parameters, BOOL removePassword);

 private:
  HRESULT Check(DWORD error);
  HRESULT Write(const RASENTRY& properties, const CString& userName);

  CString m_strName;
  DWORD m_dwError = 0;
};

// "ann" as the provider's dial-up servers know her: "p/ann@isp.example".
CString accessName(CString user, const CString& prefix, const CString& domain);
// Of ten digits; it isn't shown to people.
CPhoneNumber tollFreeNumber(const CString& digits);
