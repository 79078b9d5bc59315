// Which release of the suite this is, and which of two is newer.
#pragma once

#include "platform/classlib/classlib.h"

// Each release that is handed out has a higher one. On a computer the highest stays, whether setup,
// a package or an update brought it.
inline constexpr char suiteVersion[] = "5.06.8";

// Part by part as numbers, and a version that goes on is newer. Below 0: the first is older.
EXPORTED int compareVersions(const CString& first, const CString& second);
