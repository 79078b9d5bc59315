// Names against patterns.
#pragma once

#include "platform/classlib/classlib.h"

// "*" stands for any letters, "?" for one; letter case doesn't count. "*.*" fits all names.
bool matchesPattern(const CString& name, const CString& pattern);
