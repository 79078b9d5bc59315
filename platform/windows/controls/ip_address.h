// The class "SysIPAddress32": four fields for the numbers of an address, each an "Edit".
#pragma once

#include "platform/windows/controls/common_control_types.h"

inline constexpr const char* WC_IPADDRESS = "SysIPAddress32";

inline constexpr UINT IPM_CLEARADDRESS = WM_USER + 100;
inline constexpr UINT IPM_SETADDRESS = WM_USER + 101;
inline constexpr UINT IPM_GETADDRESS = WM_USER + 102;  // gives the number of filled fields
inline constexpr UINT IPM_SETRANGE = WM_USER + 103;
inline constexpr UINT IPM_SETFOCUS = WM_USER + 104;
inline constexpr UINT IPM_ISBLANK = WM_USER + 105;

inline constexpr UINT IPN_FIELDCHANGED = IPN_FIRST - 0;
struct NMIPADDRESS {
  NMHDR hdr;
  int iField;
  int iValue;  // may be changed; -1: empty
};

constexpr LPARAM MAKEIPADDRESS(int first, int second, int third, int fourth) {
  return static_cast<LPARAM>((static_cast<DWORD>(first) << 24) |
                             (static_cast<DWORD>(second) << 16) | (static_cast<DWORD>(third) << 8) |
                             static_cast<DWORD>(fourth));
}
constexpr LPARAM MAKEIPRANGE(int low, int high) {
  return static_cast<LPARAM>((static_cast<WORD>(high) << 8) | static_cast<WORD>(low));
}
