// For the suite's libraries: single values of the registry, read and written by the key's path.
#pragma once

#include "suite/basekit/registry/registry.h"

namespace basekit {

inline constexpr char suiteKey[] = "SOFTWARE\\Quorvanta Network";
inline constexpr char versionKey[] = "SOFTWARE\\Quorvanta Network\\5.0";
inline constexpr char dialerKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer";
inline constexpr char windowsRunKey[] = "Software\\Microsoft\\Windows\\CurrentVersion\\Run";
inline constexpr char windowsRunOnceKey[] = "Software\\Microsoft\\Windows\\CurrentVersion\\RunOnce";
inline constexpr char windowsSetupKey[] = "Software\\Microsoft\\Windows\\CurrentVersion\\Setup";
inline constexpr char appPathsKey[] = "Software\\Microsoft\\Windows\\CurrentVersion\\App Paths";

inline bool openKey(CRegistry& registry, HKEY root, LPCSTR key,
                    CRegistry::CreatePermissions access = CRegistry::permissionReadWrite) {
  return registry.Connect(root) && registry.OpenKey(key, access);
}

inline bool createKey(CRegistry& registry, HKEY root, LPCSTR key) {
  return registry.Connect(root) && registry.CreateKey(key);
}

// The value unchanged when there is none.
template <class Value>
bool readValue(HKEY root, LPCSTR key, LPCSTR name, Value& value,
               CRegistry::CreatePermissions access = CRegistry::permissionReadWrite) {
  CRegistry registry;
  Value found{};
  if (!openKey(registry, root, key, access) || !registry.GetValue(name, found)) return false;
  value = found;
  return true;
}

inline DWORD readNumber(LPCSTR key, LPCSTR name, DWORD fallback = 0) {
  readValue(HKEY_LOCAL_MACHINE, key, name, fallback);
  return fallback;
}

inline CString readText(HKEY root, LPCSTR key, LPCSTR name,
                        CRegistry::CreatePermissions access = CRegistry::permissionReadWrite) {
  CString text;
  readValue(root, key, name, text, access);
  return text;
}

// The key is made when it is missing.
template <class Value>
[[nodiscard]] bool writeValue(HKEY root, LPCSTR key, LPCSTR name, const Value& value) {
  CRegistry registry;
  return createKey(registry, root, key) && registry.SetValue(name, value);
}

// For what nobody misses, or what is found anew; and within a transaction, whose commit tells.
template <class Value>
void noteValue(HKEY root, LPCSTR key, LPCSTR name, const Value& value) {
  static_cast<void>(writeValue(root, key, name, value));
}

// Also false when there was none.
inline bool deleteValue(HKEY root, LPCSTR key, LPCSTR name) {
  CRegistry registry;
  return openKey(registry, root, key) && registry.DeleteValue(name);
}

}  // namespace basekit
