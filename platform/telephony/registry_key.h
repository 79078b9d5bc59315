// An open registry key for the length of a scope, with its values as texts, numbers and bytes.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/registry/registry.h"

namespace platform {

class RegistryKey {
 public:
  RegistryKey() = default;  // none: everything is missing
  static RegistryKey open(HKEY root, const std::string& path, REGSAM access = KEY_READ) {
    RegistryKey key;
    // A failed open leaves an empty key instead of an error. Callers can test it as a bool or
    // simply read, since the readers below then give empty results or the fallback.
    if (RegOpenKeyEx(root, path.c_str(), 0, access, &key.key_) != 0) key.key_ = HKEY();
    return key;
  }
  static RegistryKey create(HKEY root, const std::string& path) {
    RegistryKey key;
    if (RegCreateKeyEx(root, path.c_str(), 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, &key.key_,
                       nullptr) != 0) {
      key.key_ = HKEY();
    }
    return key;
  }
  // Empties the source, so that one object alone closes the handle. Declaring this move also rules
  // out copies, which would close it twice.
  RegistryKey(RegistryKey&& other) noexcept : key_(std::exchange(other.key_, HKEY())) {}
  RegistryKey& operator=(RegistryKey&&) = delete;
  ~RegistryKey() {
    if (key_) RegCloseKey(key_);
  }
  explicit operator bool() const { return static_cast<bool>(key_); }

  std::vector<std::string> subKeys() const {
    std::vector<std::string> names;
    char name[300];
    // The count of names found so far is the index of the next one. The first call that fails,
    // normally at the end of the list, stops the loop.
    while (key_ && RegEnumKey(key_, static_cast<DWORD>(names.size()), name, sizeof name) == 0) {
      names.emplace_back(name);
    }
    return names;
  }
  // Empty when it is missing or of another type.
  std::string bytes(const char* name, DWORD wantedType) const {
    DWORD type = 0;
    DWORD size = 0;
    // Without a buffer the call tells just the type and size, which the second call needs.
    if (!key_ || RegQueryValueEx(key_, name, nullptr, &type, nullptr, &size) != 0) return {};
    std::string data(size, '\0');
    if (type != wantedType || RegQueryValueEx(key_, name, nullptr, &type,
                                              reinterpret_cast<BYTE*>(data.data()), &size) != 0) {
      return {};
    }
    // The value may have shrunk between the two calls, so the size from the second one counts.
    data.resize(std::min<std::size_t>(size, data.size()));
    return data;
  }
  // Going through c_str() cuts at the first zero: the stored bytes "abc\0" become "abc".
  std::string text(const char* name) const { return bytes(name, REG_SZ).c_str(); }
  DWORD number(const char* name, DWORD fallback = 0) const {
    const std::string data = bytes(name, REG_DWORD);
    DWORD value = fallback;
    // A missing value, another type or a length other than four bytes leaves the fallback.
    if (data.size() == sizeof value) std::memcpy(&value, data.data(), sizeof value);
    return value;
  }

  bool setBytes(const char* name, DWORD type, const void* data, std::size_t size) const {
    return key_ && RegSetValueEx(key_, name, 0, type, static_cast<const BYTE*>(data),
                                 static_cast<DWORD>(size)) == 0;
  }
  bool setText(const char* name, const std::string& text) const {
    // The closing zero is stored too, so "abc" takes 4 bytes.
    return setBytes(name, REG_SZ, text.c_str(), text.size() + 1);
  }
  bool setNumber(const char* name, DWORD value) const {
    return setBytes(name, REG_DWORD, &value, sizeof value);
  }
  bool removeKey(const std::string& name) const {
    return key_ && RegDeleteKey(key_, name.c_str()) == 0;
  }
  void remove(const char* name) const {
    if (key_) RegDeleteValue(key_, name);
  }

 private:
  HKEY key_;
};

}  // namespace platform
