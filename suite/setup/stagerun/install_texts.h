// The engine's texts and the boxes that tell of its errors.
#pragma once

#include "platform/windows/framework/framework.h"

// A string of this library with %1 and %2 filled in.
CString installText(UINT id, const char* first = "", const char* second = "");
// The same for strings with %s.
CString installTextOf(UINT id, const char* text);

// Fills the path and the system's words for the error into the string. The owner may be null.
void ShowSystemError(CWnd* owner, UINT id, const char* path, LONG error);
