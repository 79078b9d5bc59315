// What Windows starts at log-on. Without a name a value is called "Quorvanta 5.0 Setup".
#pragma once

#include "platform/classlib/classlib.h"

[[nodiscard]] EXPORTED BOOL SetRunOnce(const char* command, const char* name = nullptr);
EXPORTED BOOL ResetRunOnce(const char* name = nullptr);
// The program is put in double quotes.
EXPORTED BOOL SetAutoRun(const char* name, const char* program, const char* arguments);
EXPORTED BOOL GetAutoRun(const char* name, CString& command);
EXPORTED BOOL ResetAutoRun(const char* name = nullptr);
