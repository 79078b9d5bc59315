// Windows itself: its version, the user's rights, its libraries, and its end.
#pragma once

#include "platform/classlib/classlib.h"

EXPORTED BOOL WindowsNT();
// All of these are FALSE on Windows NT and 2000.
EXPORTED BOOL IsWin98();  // 98, 98 SE or ME
EXPORTED BOOL IsWin95();
EXPORTED BOOL IsAnyWindows95();
EXPORTED BOOL IsWindows98();
EXPORTED BOOL IsWindows98SE();
EXPORTED BOOL IsWindowsMe();
// 1 for Windows 95 and 2, 3, 4 for its releases A, B, C; 5 for 98, 6 for ME; 0 for all others.
EXPORTED int GetWindowsVersion();

EXPORTED HINSTANCE LoadSystemDLL(const char* name);
EXPORTED HINSTANCE LoadRasapi32Library();

// TRUE on Windows 95, 98 and ME. Unless `quiet`, a user without the right is told so.
EXPORTED BOOL HasAdminRights(int quiet);
EXPORTED BOOL HasAccessRights(int quiet);

// Ends or restarts Windows; asks for the right to do so first.
EXPORTED BOOL QVAExitWindowsEx(UINT flags, DWORD reserved = 0);
inline BOOL QvaExitWindowsEx(UINT flags, DWORD reserved = 0) {
  return QVAExitWindowsEx(flags, reserved);
}
