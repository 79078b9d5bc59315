// The caption of the suite's message boxes.
#pragma once

#include "platform/classlib/classlib.h"

// The title that the script gives, "Quorvanta 5.0" without one, and " Setup" behind it while the
// suite isn't installed. Returns the text.
EXPORTED const char* GetApplicationTitle(CString& title, const char* script);
// The install log of the dialer's own script; empty when it keeps none.
EXPORTED CString GetLogFile();
