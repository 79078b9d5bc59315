// What the user is told when a server or the line fails.
#pragma once

#include "platform/kernel/types.h"

class CFtpSite;

// `reply` is what the server said last. The site's current file is named where it matters. False:
// that was no error.
bool ReportInternetError(DWORD error, const char* reply, CFtpSite* site);
