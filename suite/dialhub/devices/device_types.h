// The kinds of dial-up devices: the texts that the phone book uses and the numbers in lists.
#pragma once

#include "platform/kernel/types.h"

// "modem" for a kind without a text of its own.
const char* deviceTypeName(BYTE kind);
// 0 for an unknown text, and for those that only Windows NT knows.
BYTE deviceTypeOf(const char* name);
