// Finds the person that a typed name means.
#pragma once

#include "platform/classlib/classlib.h"

struct TAddress;

// Asks where the name isn't clear. FALSE: the person broke off.
BOOL ResolveName(const CString& typedName, TAddress& result);
// The one person whose name begins like this.
BOOL FindUniquePrefixMatch(const CString& text, CString& name, CString& address);
// The first of them, for completion.
BOOL FindFirstPrefixMatch(const CString& text, CString& name, CString& address);
