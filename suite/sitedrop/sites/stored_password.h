// Passwords of sites as files and the registry keep them: only this user of this computer can read
// them.
#pragma once

#include "platform/classlib/classlib.h"

// Text of letters and digits; empty for an empty password.
CString ProtectPassword(const CString& password);
// Also takes the plain Base64 of earlier versions.
CString UnprotectPassword(const CString& stored);
