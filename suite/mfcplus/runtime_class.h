// Classes that are known by name only.
#pragma once

#include "platform/classlib/classlib.h"

// Whether a class or one of its bases has the name of `base`, in any letter case. So it also knows
// a class that two modules have each for themselves.
EXPORTED BOOL IsDynamicallyDerivedFrom(CRuntimeClass* cls, CRuntimeClass* base);
