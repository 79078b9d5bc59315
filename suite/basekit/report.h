// Library-internal: failures that the user is told about at once.
#pragma once

#include "platform/classlib/classlib.h"

// Shows the exception's text in an error box, frees it, and gives the system error behind it:
// never 0.
LONG reportAndDelete(CException* exception);
