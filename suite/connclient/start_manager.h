// The start of the connection manager by a program that needs it.
#pragma once

#include "platform/kernel/types.h"

bool IsManagerRunning();

// True once it runs and answers. Without `startIfAbsent` it only waits for somebody else to start
// it. The calling thread's windows stay alive meanwhile; after ten seconds the user is told.
bool Startdialhub(BOOL startIfAbsent);
