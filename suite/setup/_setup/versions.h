// Versions of any number of parts with points between them.
#pragma once

#include "platform/classlib/classlib.h"

// What this setup program installs.
inline constexpr char product[] = "Quorvanta 5.0";
inline constexpr char productVersion[] = "5.06.8";

// Part by part as numbers; parts that only one of them has don't count. Below 0: the first is
// older.
int compareCommonParts(const CString& first, const CString& second);
// The same, but a version that goes on is newer.
int compareVersions(const CString& first, const CString& second);
