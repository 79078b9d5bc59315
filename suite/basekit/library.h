// The library's start and its own resources.
#pragma once

#include "platform/classlib/classlib.h"

// Called once by each program or library that uses this one: adds its resources and run-time
// classes to those that the caller's are searched in. Always TRUE.
extern "C" EXPORTED BOOL InitUtilsDLL();

// Library-internal: a string of this library, whatever else has that number.
CString libraryString(UINT id);
