/*
 * Looks up one named value under a registry key, either to fetch it as text or only to learn that
 * it exists. Each call opens the key for reading and closes it again itself.
 */
#include "platform/shell/registry_text.h"

#include <vector>

#include "platform/kernel/system.h"

namespace platform::shell {

std::string registryText(HKEY root, const std::string& key, const std::string& name) {
  HKEY opened;
  if (RegOpenKeyEx(root, key.c_str(), 0, KEY_READ, &opened) != ERROR_SUCCESS) return {};
  DWORD type = REG_NONE, size = 0;
  std::vector<char> text;
  if (RegQueryValueEx(opened, name.c_str(), nullptr, &type, nullptr, &size) == ERROR_SUCCESS) {
    // The first query gave only the size; the spare byte leaves room for a terminator, since
    // registry text may be stored without one.
    text.resize(size + 1);
    RegQueryValueEx(opened, name.c_str(), nullptr, &type, reinterpret_cast<BYTE*>(text.data()),
                    &size);
    text.back() = '\0';
  }
  RegCloseKey(opened);
  if (text.empty() || (type != REG_SZ && type != REG_EXPAND_SZ)) return {};
  if (type == REG_SZ) return text.data();
  // Without a buffer the call returns the length needed, terminator included.
  std::vector<char> expanded(ExpandEnvironmentStrings(text.data(), nullptr, 0));
  ExpandEnvironmentStrings(text.data(), expanded.data(), static_cast<DWORD>(expanded.size()));
  return expanded.data();
}

bool hasRegistryValue(HKEY root, const std::string& key, const std::string& name) {
  HKEY opened;
  if (RegOpenKeyEx(root, key.c_str(), 0, KEY_READ, &opened) != ERROR_SUCCESS) return false;
  const LONG result = RegQueryValueEx(opened, name.c_str(), nullptr, nullptr, nullptr, nullptr);
  RegCloseKey(opened);
  return result == ERROR_SUCCESS;
}

}  // namespace platform::shell
