// New keys, from the system's random source.
#pragma once

#include "platform/classlib/classlib.h"

// 16 new bytes in Base64: the key text for a Ccipherkit.
extern "C" EXPORTED void BuildSeed(CString& out);
