// A dialing location: one of the telephone system's, which says how numbers are dialed from there,
// and what the suite keeps with it: the device, the chosen access numbers and the last one dialed.
#pragma once

#include "suite/accessbook/access_number.h"
#include "suite/accessbook/area_code_rule.h"
#include "suite/accessbook/device.h"
#include "suite/basekit/telephony.h"

class EXPORTED CLocation : public CObject {
 public:
  using Numbers = CArray<CPhoneNumber, CPhoneNumber&>;
  using Rules = CArray<CAreaCodeRule, CAreaCodeRule&>;

  enum Options : DWORD { optionTone = 0x1, optionCallWaiting = 0x4, optionAlwaysAreaCode = 0x8 };

  // Loads the location when a name is given.
  explicit CLocation(const char* name = nullptr);
  CLocation(const CLocation& other) = default;
  CLocation& operator=(const CLocation& other) = default;
  ~CLocation() override = default;
  bool operator==(const CLocation& other) const;

  // Null: the own name; empty: the current location. 0, 1 when there is none, 2 when its device
  // can't be loaded, 3 when it has no access numbers though its device needs some, else the
  // telephone system's error.
  LONG Load(const char* name = nullptr);
  // 0; 1 when it has no name or another location's or the registry fails, 2 for a device without a
  // name. On failure the stored location is as it was. Letter case makes no other name.
  [[nodiscard]] LONG Save();
  // Null: the own name. When it was the current one, another becomes current.
  [[nodiscard]] LONG Delete(const char* name = nullptr);

  static CString GetDefault();  // the current location's name
  LONG SetDefault();
  static LONG SetDefault(const char* name);
  static LONG GetLocations(CStringArray& names, int loadableOnly);
  static DWORD GetLocationCount(int loadableOnly);
  // "MyLocation", "MyLocation (2)" …
  static CString GetUniqueLocationName();

  void GetPhoneNumbers(Numbers& numbers) const { numbers.Copy(m_numbers); }
  void SetPhoneNumbers(const Numbers& numbers) { m_numbers.Copy(numbers); }
  void DeletePhoneNumbers() { m_numbers.RemoveAll(); }
  // The user's own number where one is to be used, else the chosen ones.
  void GetNumbersToDial(Numbers& numbers) const;
  void GetAreaCodeRules(Rules& rules) const { rules.Copy(m_rules); }
  void SetAreaCodeRules(const Rules& rules) { m_rules.Copy(rules); }
  void GetDevice(CDevice& device) const { device = m_device; }
  void SetDevice(const CDevice& device) { m_device = device; }

  // Written at once. 1 without a name or when the write fails.
  LONG SetLastDialedNumber(DWORD id);
  // Not 0 when there is none; the number is reset then.
  LONG GetLastDialedNumber(CPhoneNumber& number);

  // Before a loaded location is saved as a new one.
  LONG ClearExtra();
  void SetDisableCallWaitingPrefix(const CString& prefix);
  // Adds the exchanges of the chosen numbers in the own area code to those that are dialed as
  // long-distance calls, or takes them out.
  void ManageTollPrefixList(int add);
  // TRUE when there are such exchanges, and all of them are dialed so.
  int CheckTollPrefixList() const;

  CLineLocationEntry m_entry;  // the telephone system's part
  DWORD m_dwLastDialedID = 0;
  BOOL m_bDialAsLongDistance = FALSE;
  BOOL m_bNewLocalNumber = FALSE;  // the local number changed: access numbers are to be fetched
  CString m_strLocalNumber;
  BOOL m_bUseCustomNumber = FALSE;
  CString m_strCustomNumber;
  BOOL m_bDialUpNetworkingInstalled = FALSE;

 protected:
  // Below HKEY_LOCAL_MACHINE.
  void LoadAreaCodeRules(const char* key);
  void SaveAreaCodeRules(const char* key) const;

 private:
  LONG LoadTelephonyPart(const CString& name);
  void LoadSettings(const CString& key);
  void LoadPhoneNumbers(const CString& key);
  [[nodiscard]] bool SaveTelephonyPart();
  [[nodiscard]] bool SaveSuitePart(const CString& key) const;
  // Of a number in the own area code; 0 for others.
  DWORD ExchangeNearby(const CPhoneNumber& number) const;

  CDevice m_device;
  Numbers m_numbers;
  Rules m_rules;
};

// Whether calls inside the country may need an area code.
EXPORTED int IsAreaCodeRequired(DWORD countryId);
// People write it with the 0 that only callers from elsewhere dial: 030 for Berlin's 30.
EXPORTED CString GetAreaCodeFrom(const CString& written, DWORD countryId);
