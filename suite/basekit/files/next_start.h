// Files that are in use now and get replaced at the next start of Windows.
#pragma once

#include "platform/classlib/classlib.h"

EXPORTED BOOL QVAMoveFileEx(const char* target, const char* source);
enum NextStartMode { nextStartBySystem = 0, nextStartByBootHelper = 1 };
// Puts `source` in the place of `target`; without a target, deletes it.
EXPORTED BOOL AddFileToWinInit(const char* target, const char* source, int mode);
// Gives Windows its own setup source and layout file back.
EXPORTED BOOL CleanUpTemps();
