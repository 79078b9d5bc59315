// The dial-up connections of all programs.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/telephony/ras.h"

// By the entry's name, in any letter case; null when it isn't connected.
HRASCONN findConnection(const CString& entry);
bool isAnyDialed();
// E_FAIL when the connections can't be listed.
HRESULT hangUpAll();
