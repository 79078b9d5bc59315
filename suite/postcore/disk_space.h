// The person's disk: the mail engine writes nothing more when it is nearly full.
#pragma once

#include "platform/classlib/classlib.h"

// Tells the person when it is. Never while the store lock is held: the message waits for an answer.
BOOL WarnWhenLowOnDiskSpace();
