// Library-internal: writes the telephone system's part of a dialing location where the telephone
// system reads it: into the registry, or on Windows 95 into TELEPHON.INI. Reading goes through the
// telephone system itself.
#pragma once

#include "suite/basekit/telephony.h"

namespace accessbook {

inline constexpr DWORD noLocation = 0xFFFFFFFF;

// Makes the location when it has no id yet, and sets the id. Gives the registry key for its area
// code rules below HKEY_LOCAL_MACHINE; empty where there are none.
CString saveToTelephony(CLineLocationEntry& location);
void deleteFromTelephony(DWORD id);
// What the telephone system has for it beyond its own lists.
CString telephonyKey(DWORD id);

}  // namespace accessbook
