// Memory that travels between programs' parts by handle: clipboard data, dropped files, streams.
// And what frees the blocks that some functions give their caller.
#pragma once

#include "platform/kernel/types.h"

inline constexpr UINT GMEM_MOVEABLE = 0x2;
inline constexpr UINT GMEM_ZEROINIT = 0x40;
inline constexpr UINT GMEM_SHARE = 0x2000;
inline constexpr UINT GHND = GMEM_MOVEABLE | GMEM_ZEROINIT;

HGLOBAL GlobalAlloc(UINT flags, SIZE_T size);
HGLOBAL GlobalReAlloc(HGLOBAL memory, SIZE_T size, UINT flags);
HGLOBAL GlobalFree(HGLOBAL memory);  // null: done
LPVOID GlobalLock(HGLOBAL memory);   // the address stays until the size is changed
BOOL GlobalUnlock(HGLOBAL memory);
SIZE_T GlobalSize(HGLOBAL memory);

PVOID LocalFree(PVOID block);  // null: done
