// The windows of other firms' mail programs.
#pragma once

#include "platform/classlib/classlib.h"

// Brings the running program to the front and has it send and receive. `client` is a name of
// knownClients; `afterStart`: by the helper that waits for a program just started.
bool triggerClientWindow(const CString& client, BOOL afterStart);
