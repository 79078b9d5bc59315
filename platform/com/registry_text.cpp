/*
 * Reads a default value in two steps, first its size and then its bytes; a missing key and a type
 * other than REG_SZ also give an empty text.
 */
#include "platform/com/registry_text.h"

#include "platform/registry/registry.h"

namespace platform {

std::string classesText(const std::string& path) {
  HKEY key;
  if (RegOpenKeyEx(HKEY_CLASSES_ROOT, path.c_str(), 0, KEY_READ, &key) != 0) return {};
  std::string text;
  DWORD type = 0;
  DWORD size = 0;
  if (RegQueryValueEx(key, nullptr, nullptr, &type, nullptr, &size) == 0 && type == REG_SZ) {
    text.resize(size);
    if (RegQueryValueEx(key, nullptr, nullptr, nullptr, reinterpret_cast<LPBYTE>(text.data()),
                        &size) != 0) {
      text.clear();
    }
    // The stored size may include closing zeros, so the text ends at the first one.
    text.resize(std::strlen(text.c_str()));
  }
  RegCloseKey(key);
  return text;
}

}  // namespace platform
