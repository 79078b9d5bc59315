// Library-internal: writes the telephone system's part of a dialing location where the telephone
// system reads it: into the registry, or on Windows 95 into TELEPHON.INI. Reading goes through the
// telephone system itself.
#pragma once

#include "suite/basekit/telephony.h"

namespace accessbook {

inline constexpr DWORD noLocation = 0xFFFFFFFF;

// What goes into the registry joins the caller's transaction, whose commit tells the rest.
// Makes the location when it has no id yet, and sets the id.
[[nodiscard]] bool saveToTelephony(CLineLocationEntry& location);
[[nodiscard]] bool deleteFromTelephony(DWORD id);
// What the telephone system has for it beyond its own lists: a key below HKEY_LOCAL_MACHINE, empty
// where there is none.
CString telephonyKey(DWORD id);

}  // namespace accessbook
