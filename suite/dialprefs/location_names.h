// Library-internal: names of dialing locations. Letter case makes no other name.
#pragma once

#include "suite/accessbook/location.h"

namespace dialprefs {

// As that location writes it; empty when there is none.
CString findLocation(const CString& name);
inline constexpr int longestLocationName = 50;
// New ones are part of a registry key's path.
bool isUsableLocationName(const CString& name);
// Stores the location under another name. False, and all as it was, when that fails.
[[nodiscard]] bool renameLocation(CLocation& location, const CString& name);

// Restarts Windows when a change of settings has asked for it.
void restartIfDue();

}  // namespace dialprefs
