// Parts of local and remote paths.
#pragma once

#include "platform/classlib/classlib.h"

// Behind the last separator; the whole text without one, or when nothing follows it.
CString GetLastPathPart(const CString& path, char separator);
// Before the last "\", or without one before the last "/"; "/" instead of nothing.
CString GetParentPath(const CString& path);
// Without the folder in which the provider keeps all web pages.
CString StripWebRoot(const CString& path);
CString WithSlash(CString path, char separator);  // exactly one at its end

// Whether this computer's disks take a name that a server sent, as it is. None that leads to
// another folder.
bool IsSafeName(const CString& name);
