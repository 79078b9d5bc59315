// The telephone system's dialing locations and countries. Results are 0, a telephony error, or
// 0x80000049 where there is no telephony.
#pragma once

#include "platform/classlib/classlib.h"

class CComboBox;

// One dialing location.
class EXPORTED CLineLocationEntry : public CObject {
 public:
  CLineLocationEntry() = default;
  CLineLocationEntry(const CLineLocationEntry& other);
  CLineLocationEntry& operator=(const CLineLocationEntry& other);
  ~CLineLocationEntry() override = default;
  bool operator==(const CLineLocationEntry& other) const;

  DWORD m_dwPermanentLocationID = 0;
  DWORD m_dwCountryCode = 0;
  DWORD m_dwPreferredCardID = 0;
  DWORD m_dwCountryID = 0;
  DWORD m_dwOptions = 0;
  CString m_strName;
  CString m_strAreaCode;
  CString m_strOutsideAccess;
  CString m_strLongDistanceAccess;
  CString m_strCancelCallWaiting;
  CDWordArray m_arTollPrefixes;
  CDWordArray m_arNoPrefixAreaCodes;  // kept by the suite, not by the telephone system
};

EXPORTED int IsLocationInitialized();
// The named location, or the current one without a name. 259: there is none of that name.
EXPORTED LONG GetLocation(CLineLocationEntry& location, const char* name, int nameOnly);
EXPORTED LONG GetLocations(CStringArray& names);
EXPORTED LONG GetLocations(CComboBox& combo);  // 1: none
EXPORTED LONG GetCurrentLocation(CString& name);
EXPORTED LONG SetCurrentLocation(CString& name);

// A country's entry holds its name and, far to the right, its dialing code; its data is the id.
EXPORTED LONG GetCountries(CComboBox& combo, DWORD countryId, CDWordArray* filter = nullptr);
EXPORTED DWORD GetCountryID(CComboBox& combo);
EXPORTED DWORD GetCountryCode(CComboBox& combo);
// The entry's index, or -1.
EXPORTED int SetCurCountry(CComboBox& combo, DWORD countryId);
// From ids to dialing codes, both as texts.
EXPORTED LONG GetCountryCodeMap(CMapStringToString& codes);
// Two-letter codes of the states or provinces; 1 for other countries.
EXPORTED LONG GetStates(CStringArray& states, UINT countryId);
EXPORTED LONG GetStates(CComboBox& combo, UINT countryId);

// What is dialed for a canonical number from the current location, and what is shown of it.
EXPORTED LONG GetDialAddress(CString& canonical, CString& dialable);
EXPORTED LONG GetDisplayAddress(CString& canonical, CString& displayable);

// For lineInitialize: ignores every message.
EXPORTED void CALLBACK _TapiCallback(DWORD device, DWORD message, DWORD_PTR instance,
                                     DWORD_PTR parameter1, DWORD_PTR parameter2,
                                     DWORD_PTR parameter3);
