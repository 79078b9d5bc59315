// Moving, copying, deleting and renaming files and folders as the user's desktop does it: with its
// questions and error boxes. What is deleted with FOF_ALLOWUNDO goes to the host's trash.
#pragma once

#include "platform/kernel/types.h"

inline constexpr UINT FO_MOVE = 1;
inline constexpr UINT FO_COPY = 2;
inline constexpr UINT FO_DELETE = 3;
inline constexpr UINT FO_RENAME = 4;

inline constexpr WORD FOF_MULTIDESTFILES = 0x1;
inline constexpr WORD FOF_NOCONFIRMATION = 0x10;
inline constexpr WORD FOF_ALLOWUNDO = 0x40;
inline constexpr WORD FOF_FILESONLY = 0x80;
inline constexpr WORD FOF_NOERRORUI = 0x400;

// Both lists end with an empty text. A pattern in the last part of a name stands for all files
// that match.
struct SHFILEOPSTRUCT {
  HWND hwnd;
  UINT wFunc;
  LPCSTR pFrom;
  LPCSTR pTo;
  WORD fFlags;
  BOOL fAnyOperationsAborted;
  LPVOID hNameMappings;
  LPCSTR lpszProgressTitle;
};
// 0 on success. What the user refuses is left out and noted in the structure.
int SHFileOperation(SHFILEOPSTRUCT* operation);
