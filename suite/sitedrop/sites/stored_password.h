// Passwords of sites as files and the registry keep them: only this user of this computer can read
// them.
#pragma once

#include <optional>

#include "platform/classlib/classlib.h"

// One word; empty for an empty password. Nothing when it can't be protected now, as on a full disk.
std::optional<CString> protectPassword(const CString& password);
// Empty when it belongs to another user, or the key to it is lost. Also takes the plain Base64 of
// earlier versions.
CString unprotectPassword(const CString& stored);
