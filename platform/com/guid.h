// Names of classes and interfaces: written in the source as guid("{…}"), in the registry and in
// texts the same way, in capitals.
#pragma once

#include <string>
#include <string_view>

#include "platform/kernel/types.h"

namespace platform {

constexpr bool parseGuid(std::string_view text, GUID& result) {
  if (text.size() != 38 || text[0] != '{' || text[37] != '}') return false;
  BYTE bytes[16]{};
  int digits = 0;
  for (std::size_t i = 1; i < 37; ++i) {
    const char c = text[i];
    if (i == 9 || i == 14 || i == 19 || i == 24) {
      if (c != '-') return false;
      continue;
    }
    const int value = c >= '0' && c <= '9'   ? c - '0'
                      : c >= 'A' && c <= 'F' ? c - 'A' + 10
                      : c >= 'a' && c <= 'f' ? c - 'a' + 10
                                             : -1;
    if (value < 0) return false;
    bytes[digits / 2] = static_cast<BYTE>(bytes[digits / 2] << 4 | value);
    ++digits;
  }
  result.Data1 = static_cast<DWORD>(bytes[0]) << 24 | static_cast<DWORD>(bytes[1]) << 16 |
                 static_cast<DWORD>(bytes[2]) << 8 | bytes[3];
  result.Data2 = static_cast<WORD>(bytes[4] << 8 | bytes[5]);
  result.Data3 = static_cast<WORD>(bytes[6] << 8 | bytes[7]);
  for (int i = 0; i < 8; ++i) result.Data4[i] = bytes[8 + i];
  return true;
}

// A wrong text doesn't compile.
consteval GUID guid(std::string_view text) {
  GUID result{};
  if (!parseGuid(text, result)) throw "not a GUID";
  return result;
}

std::string guidText(const GUID& guid);  // "{545BF47D-5A12-11D3-A51A-00105AC69471}"

}  // namespace platform

using OLECHAR = WCHAR;
using LPOLESTR = WCHAR*;
using LPCOLESTR = const WCHAR*;

inline constexpr GUID GUID_NULL{};
inline constexpr CLSID CLSID_NULL{};
inline constexpr IID IID_NULL{};
inline constexpr HRESULT CO_E_CLASSSTRING = static_cast<HRESULT>(0x800401F3);

// A text without braces is the name of a class in the registry ("dialhub.OHConnect").
HRESULT CLSIDFromString(LPCSTR text, CLSID* clsid);
HRESULT CLSIDFromString(LPCOLESTR text, CLSID* clsid);
HRESULT CLSIDFromProgID(LPCSTR name, CLSID* clsid);
HRESULT CLSIDFromProgID(LPCOLESTR name, CLSID* clsid);
// Characters written with the closing zero, 0 when the buffer is too small (39 are needed).
HRESULT CoCreateGuid(GUID* guid);
