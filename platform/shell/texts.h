// Sizes as people read them, and paths.
#pragma once

#include "platform/kernel/types.h"

// "532 bytes", "1.30 KB", "2.79 GB": three digits, cut and not rounded.
LPSTR StrFormatByteSizeA(DWORD bytes, LPSTR buffer, UINT size);
LPWSTR StrFormatByteSizeW(LONGLONG bytes, LPWSTR buffer, UINT size);
