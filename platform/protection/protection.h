// Keeps secrets unreadable where they are stored: enciphered with a key that only this user has.
// What was damaged, what belongs to another user and what was never enciphered is told apart.
#pragma once

#include <optional>
#include <string>

#include "platform/kernel/types.h"

namespace platform {

// Nothing when there is no key and none can be made (GetLastError says why).
std::optional<std::string> protectSecret(const std::string& secret);
// Nothing when it is not this user's.
std::optional<std::string> revealSecret(const std::string& enciphered);

}  // namespace platform

struct DATA_BLOB {
  DWORD cbData;
  BYTE* pbData;
};

// The same for callers who bring their own memory. The result is freed with LocalFree. Nobody needs
// a description or a second secret: they are null.
BOOL CryptProtectData(DATA_BLOB* data, LPCWSTR description, DATA_BLOB* secondSecret, PVOID reserved,
                      PVOID prompt, DWORD flags, DATA_BLOB* result);
// ERROR_INVALID_DATA: it is not this user's.
BOOL CryptUnprotectData(DATA_BLOB* data, LPWSTR* description, DATA_BLOB* secondSecret,
                        PVOID reserved, PVOID prompt, DWORD flags, DATA_BLOB* result);
