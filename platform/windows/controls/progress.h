// The class "msctls_progress32": how far a job has come.
#pragma once

#include "platform/windows/controls/common_control_types.h"

inline constexpr const char* PROGRESS_CLASS = "msctls_progress32";

inline constexpr DWORD PBS_SMOOTH = 0x1;
inline constexpr DWORD PBS_VERTICAL = 0x4;

// Both ends of the range, written by PBM_GETRANGE if lParam points to one.
struct PBRANGE {
  int iLow;
  int iHigh;
};
// Both bounds share lParam, the low one in its lower half, so they reach from 0 to 65535.
inline constexpr UINT PBM_SETRANGE = WM_USER + 1;
inline constexpr UINT PBM_SETPOS = WM_USER + 2;
inline constexpr UINT PBM_DELTAPOS = WM_USER + 3;
inline constexpr UINT PBM_SETSTEP = WM_USER + 4;
inline constexpr UINT PBM_STEPIT = WM_USER + 5;  // begins anew behind the end
// The low bound is in wParam, the high one in lParam, both as whole ints.
inline constexpr UINT PBM_SETRANGE32 = WM_USER + 6;
inline constexpr UINT PBM_GETRANGE = WM_USER + 7;
inline constexpr UINT PBM_GETPOS = WM_USER + 8;
inline constexpr UINT PBM_SETBARCOLOR = WM_USER + 9;
inline constexpr UINT PBM_SETBKCOLOR = CCM_SETBKCOLOR;
