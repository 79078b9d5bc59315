// The library's start.
#pragma once

#include "platform/classlib/classlib.h"

// Called once by each program or library that uses this one: adds its resources and run-time
// classes to those that the caller's are searched in. Always TRUE.
extern "C" EXPORTED BOOL InitPhoneDLL();
