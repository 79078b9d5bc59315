/*
 * Wraps the registry calls for the tests, so that they can compare plain strings, lists and error
 * codes. A creation or a write that fails is reported in the running test at once, while a failed
 * open or read comes back as a value that a test may expect.
 */
#pragma once

#include <string>
#include <vector>

#include "platform/registry/registry.h"

/* The handle is the caller's to close. */
inline HKEY made(HKEY root, const std::string& path) {
  HKEY key;
  EXPECT_EQ(RegCreateKey(root, path.c_str(), &key), ERROR_SUCCESS) << path;
  return key;
}

inline LONG opening(HKEY root, const std::string& path, REGSAM access = KEY_READ) {
  HKEY key;
  const LONG result = RegOpenKeyEx(root, path.c_str(), 0, access, &key);
  if (result == ERROR_SUCCESS) RegCloseKey(key);
  return result;
}

inline void setText(HKEY key, const std::string& name, const std::string& text) {
  EXPECT_EQ(RegSetValueEx(key, name.c_str(), 0, REG_SZ, reinterpret_cast<const BYTE*>(text.c_str()),
                          static_cast<DWORD>(text.size() + 1)),
            ERROR_SUCCESS)
      << name;
}

inline std::string textOf(HKEY key, const std::string& name) {
  char text[300] = "";
  DWORD size = sizeof text;
  const LONG result =
      RegQueryValueEx(key, name.c_str(), nullptr, nullptr, reinterpret_cast<BYTE*>(text), &size);
  /* A failure is text as well: a missing value gives "error 2". */
  return result == ERROR_SUCCESS ? text : "error " + std::to_string(result);
}

inline std::vector<std::string> subKeys(HKEY key) {
  std::vector<std::string> names;
  char name[300];
  /* The number of names found so far is the next index. */
  while (RegEnumKey(key, static_cast<DWORD>(names.size()), name, sizeof name) == ERROR_SUCCESS) {
    names.emplace_back(name);
  }
  return names;
}
