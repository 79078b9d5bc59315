// Files and locations for the tests of the access number library.
#pragma once

#include "platform/kernel/kernel.h"
#include "suite/accessbook/accessbook.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/registry/registry.h"

// Creating the file anew drops what it held, so a second call with the same path replaces the
// content instead of adding to it.
inline void writeFile(const char* path, std::string_view content) {
  CFile file(path, CFile::modeCreate | CFile::modeWrite);
  file.Write(content.data(), static_cast<UINT>(content.size()));
}

// The string gets the file's length before the read, so the bytes land straight in it and zero
// bytes among them are kept.
inline std::string contentOf(const char* path) {
  CFile file(path, CFile::modeRead);
  std::string content(file.GetLength(), '\0');
  file.Read(content.data(), static_cast<UINT>(content.size()));
  return content;
}

// A modem location in Atlanta.
inline CLocation atlanta(const char* name = "Home") {
  CLocation location;
  location.m_entry.m_strName = name;
  location.m_entry.m_strAreaCode = "404";
  location.m_entry.m_dwCountryCode = 1;
  CDevice modem;
  modem.SetName("Standard 56000 bps Modem");
  modem.SetType(CDevice::typeDialUpDevice);
  modem.SetSubType(1);
  location.SetDevice(modem);
  return location;
}

inline CPhoneNumber accessNumber(const char* areaCode, const char* exchange, const char* number,
                                 DWORD id = 0) {
  CPhoneNumber entry;
  entry.Set(areaCode, exchange, number, "Atlanta", "GA", 1, 1, 0, FALSE, FALSE);
  entry.m_dwID = id;
  return entry;
}

// The vector is passed by value, so the loop works on copies and the caller's numbers stay as they
// were.
inline void choose(CLocation& location, std::vector<CPhoneNumber> numbers) {
  CLocation::Numbers chosen;
  for (CPhoneNumber& number : numbers) chosen.Add(number);
  location.SetPhoneNumbers(chosen);
}

// A failure comes back as text, so a failed comparison shows at once whether the key could not be
// opened or only the value was not found in it.
inline std::string textIn(const CString& key, const char* name) {
  CRegistry registry;
  CString text;
  if (!registry.Connect(HKEY_LOCAL_MACHINE) || !registry.OpenKey(key)) return "no key";
  return registry.GetValue(name, text) ? std::string(text.view()) : "no value";
}

// The number starts as 0xDEAD and is returned like that when the key cannot be opened, which tells
// a missing key from a stored 0.
inline DWORD numberIn(const CString& key, const char* name) {
  CRegistry registry;
  DWORD number = 0xDEAD;
  if (registry.Connect(HKEY_LOCAL_MACHINE) && registry.OpenKey(key)) {
    registry.GetValue(name, number);
  }
  return number;
}
