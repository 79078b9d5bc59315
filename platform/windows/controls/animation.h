// The class "SysAnimate32": plays a short film without sound, from a module's resources ("AVI") or
// a file. Its pictures are uncompressed or run-length encoded.
#pragma once

#include "platform/windows/controls/common_control_types.h"

inline constexpr const char* ANIMATE_CLASS = "SysAnimate32";

inline constexpr DWORD ACS_CENTER = 0x1;
inline constexpr DWORD ACS_TRANSPARENT = 0x2;  // the first picture's corner is the ground's colour
inline constexpr DWORD ACS_AUTOPLAY = 0x4;
inline constexpr DWORD ACS_TIMER = 0x8;

inline constexpr UINT ACM_OPEN = WM_USER + 100;  // wParam: a module, or 0 for the window's own
inline constexpr UINT ACM_PLAY = WM_USER + 101;  // wParam: times, -1 endless; lParam: from, to
inline constexpr UINT ACM_STOP = WM_USER + 102;

// WM_COMMAND
inline constexpr UINT ACN_START = 1;
inline constexpr UINT ACN_STOP = 2;
