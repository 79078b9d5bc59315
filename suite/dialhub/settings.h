// The connection manager's settings: the values of the suite's dialer key and of keys below it.
#pragma once

#include "suite/basekit/registry/stored_value.h"

namespace settings {

inline CString keyOf(const char* subKey) {
  return subKey && *subKey ? CString(basekit::dialerKey) + "\\" + subKey
                           : CString(basekit::dialerKey);
}

inline DWORD number(const char* subKey, const char* name, DWORD otherwise = 0) {
  basekit::readValue(HKEY_LOCAL_MACHINE, keyOf(subKey), name, otherwise, CRegistry::permissionRead);
  return otherwise;
}

// An empty text counts as missing.
inline CString text(const char* subKey, const char* name, const char* otherwise = "") {
  const CString found =
      basekit::readText(HKEY_LOCAL_MACHINE, keyOf(subKey), name, CRegistry::permissionRead);
  return found.IsEmpty() ? CString(otherwise) : found;
}

template <class Value>
bool write(const char* subKey, const char* name, const Value& value) {
  return basekit::writeValue(HKEY_LOCAL_MACHINE, keyOf(subKey), name, value);
}

// In the order of the registry. The key is made when it is missing.
inline CStringArray names(const char* subKey) {
  CStringArray names;
  CRegistry registry;
  if (!basekit::createKey(registry, HKEY_LOCAL_MACHINE, keyOf(subKey))) return names;
  CString name;
  CRegistry::KeyValueTypes type;
  for (DWORD i = 0;; ++i) {
    DWORD size = 0;
    if (!registry.EnumerateValues(i, name, type, nullptr, size)) break;
    names.Add(name);
  }
  return names;
}

}  // namespace settings
