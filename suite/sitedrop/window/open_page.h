// Showing a web page.
#pragma once

#include "platform/classlib/classlib.h"

// In a new window of the suite's browser, if it is there.
void openPage(const CString& address);
