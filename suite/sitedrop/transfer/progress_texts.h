// What a transfer says of its size and speed.
#pragma once

#include "platform/classlib/classlib.h"

CString FormatTransferSize(ULONGLONG bytes);           // " 50.00 MB"
CString formatRemainingTime(ULONGLONG seconds);        // "2 mins 1 sec"
CString formatTransferRate(ULONGLONG bytesPerSecond);  // "25.60 kb/sec"
