// All that the registry holds below a key, to be compared with what it held before.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/registry/registry.h"

// Each value with its kind, by its path; keys without values too.
using RegistryContent = std::map<std::string, std::string>;

inline void readRegistry(HKEY root, const std::string& path, RegistryContent& content) {
  HKEY key;
  if (RegOpenKeyEx(root, path.c_str(), 0, KEY_READ, &key) != 0) return;
  content[path + "\\"];
  char name[1000];
  std::string data(100'000, '\0');
  for (DWORD index = 0;; ++index) {
    DWORD length = sizeof name, size = static_cast<DWORD>(data.size()), type = 0;
    if (RegEnumValue(key, index, name, &length, nullptr, &type,
                     reinterpret_cast<LPBYTE>(data.data()), &size) != 0)
      break;
    content[path + '\\' + name] = std::to_string(type) + ':' + data.substr(0, size);
  }
  std::vector<std::string> inner;
  for (DWORD index = 0; RegEnumKey(key, index, name, sizeof name) == 0; ++index)
    inner.emplace_back(name);
  RegCloseKey(key);
  for (const std::string& each : inner) readRegistry(root, path + '\\' + each, content);
}

inline RegistryContent registryContent() {
  RegistryContent content;
  readRegistry(HKEY_LOCAL_MACHINE, "Software", content);
  readRegistry(HKEY_CURRENT_USER, "Software", content);
  readRegistry(HKEY_CURRENT_USER, "RemoteAccess", content);
  return content;
}

// What is other, new or gone, with both values.
inline std::vector<std::string> registryChanges(const RegistryContent& before,
                                                const RegistryContent& after) {
  std::vector<std::string> changes;
  for (const auto& [path, value] : before)
    if (const auto now = after.find(path); now == after.end())
      changes.push_back(path + " is gone: " + value);
    else if (now->second != value)
      changes.push_back(path + ": " + value + " -> " + now->second);
  for (const auto& [path, value] : after)
    if (!before.contains(path)) changes.push_back(path + " is new: " + value);
  return changes;
}
