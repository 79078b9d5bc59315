#include "suite/basekit/registry/registry_tree.h"

#include "suite/basekit/registry/registry_handle.h"

namespace {

constexpr REGSAM readWrite = KEY_READ | KEY_WRITE;

struct Contents {
  DWORD keys = 0;
  DWORD longestKey = 0;
  DWORD values = 0;
  DWORD longestValueName = 0;
  DWORD longestValueData = 0;

  LONG read(HKEY key) {
    return RegQueryInfoKey(key, nullptr, nullptr, nullptr, &keys, &longestKey, nullptr, &values,
                           &longestValueName, &longestValueData, nullptr, nullptr);
  }
};

LONG keyName(HKEY key, DWORD index, DWORD longest, std::string& name) {
  name.resize(longest + 1);
  DWORD size = longest + 1;
  const LONG result =
      RegEnumKeyEx(key, index, name.data(), &size, nullptr, nullptr, nullptr, nullptr);
  name.resize(result == ERROR_SUCCESS ? size : 0);
  return result;
}

LONG copyValues(HKEY source, HKEY target, const Contents& contents) {
  std::string name(contents.longestValueName + 1, '\0');
  std::vector<BYTE> data(contents.longestValueData + 1);
  for (DWORD index = 0; index < contents.values; ++index) {
    DWORD nameSize = static_cast<DWORD>(name.size());
    DWORD dataSize = static_cast<DWORD>(data.size());
    DWORD type = 0;
    LONG result =
        RegEnumValue(source, index, name.data(), &nameSize, nullptr, &type, data.data(), &dataSize);
    if (result == ERROR_SUCCESS) {
      result = RegSetValueEx(target, name.c_str(), 0, type, data.data(), dataSize);
    }
    if (result != ERROR_SUCCESS) return result;
  }
  return ERROR_SUCCESS;
}

}  // namespace

LONG copyRegistryTree(HKEY source, HKEY target) {
  Contents contents;
  if (const LONG result = contents.read(source)) return result;
  if (const LONG result = copyValues(source, target, contents)) return result;
  std::string name;
  for (DWORD index = 0; index < contents.keys; ++index) {
    if (const LONG result = keyName(source, index, contents.longestKey, name)) return result;
    RegistryHandle from, to;
    LONG result = RegOpenKeyEx(source, name.c_str(), 0, KEY_READ, from.receive());
    if (result == ERROR_SUCCESS) {
      result = RegCreateKeyEx(target, name.c_str(), 0, "", REG_OPTION_NON_VOLATILE, readWrite,
                              nullptr, to.receive(), nullptr);
    }
    if (result == ERROR_SUCCESS) result = copyRegistryTree(from.get(), to.get());
    if (result != ERROR_SUCCESS) return result;
  }
  return ERROR_SUCCESS;
}

LONG emptyRegistryKey(HKEY key) {
  Contents contents;
  if (const LONG result = contents.read(key)) return result;
  // Always the first one: to find those behind it takes longer the more there are.
  std::string name(contents.longestValueName + 1, '\0');
  for (; contents.values > 0; --contents.values) {
    DWORD size = static_cast<DWORD>(name.size());
    LONG result = RegEnumValue(key, 0, name.data(), &size, nullptr, nullptr, nullptr, nullptr);
    if (result == ERROR_SUCCESS) result = RegDeleteValue(key, name.c_str());
    if (result != ERROR_SUCCESS) return result;
  }
  for (; contents.keys > 0; --contents.keys) {
    LONG result = keyName(key, 0, contents.longestKey, name);
    if (result == ERROR_SUCCESS) result = SHDeleteKey(key, name.c_str());
    if (result != ERROR_SUCCESS) return result;
  }
  return ERROR_SUCCESS;
}
