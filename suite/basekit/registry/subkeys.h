// For the suite's libraries: the keys below another one.
#pragma once

#include <vector>

#include "suite/basekit/registry/stored_value.h"

namespace basekit {

// The names of those below the open key. All at once, so that the caller may change them then.
inline std::vector<CString> subkeysOf(CRegistry& registry) {
  std::vector<CString> names;
  CString name, className;
  for (DWORD index = 0; registry.EnumerateKeys(index, name, className); ++index)
    names.push_back(name);
  return names;
}

// None where the key is missing.
inline std::vector<CString> subkeysOf(HKEY root, LPCSTR key) {
  CRegistry registry;
  if (!openKey(registry, root, key, CRegistry::permissionRead)) return {};
  return subkeysOf(registry);
}

}  // namespace basekit
