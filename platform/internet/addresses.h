// Internet addresses as texts (WININET).
#pragma once

#include <string>

#include "platform/kernel/types.h"

inline constexpr DWORD ICU_DECODE = 0x10000000;     // %41 becomes A
inline constexpr DWORD ICU_NO_ENCODE = 0x20000000;  // nothing becomes %XX

// Makes an address complete and safe to send; the flags change how. `size` counts the closing zero
// going in, and coming out when the buffer is too small (ERROR_INSUFFICIENT_BUFFER).
BOOL InternetCanonicalizeUrl(LPCSTR address, LPSTR buffer, DWORD* size, DWORD flags);

namespace platform {
// Blanks, quotation marks and foreign letters become %XX.
std::string encodedAddress(const std::string& address);
}  // namespace platform
