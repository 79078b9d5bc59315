// The suite's shell as the program that opens web addresses and pages.
#pragma once

#include "platform/kernel/types.h"

// Whether the running program is the one.
bool IsOwnShellDefaultBrowser();
// Null or empty: the running program.
void MakeDefaultBrowser(const char* program);
// Offers it to the user, unless it is the one already.
void CheckDefaultBrowserAtStart();
