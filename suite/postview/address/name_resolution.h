// Finds the person that a typed name means.
#pragma once

#include "platform/classlib/classlib.h"

struct TAddress;

// Asks where the name isn't clear. False: the person broke off.
bool ResolveName(const CString& typedName, TAddress& result);
// The one person whose name begins like this.
bool FindUniquePrefixMatch(const CString& text, CString& name, CString& address);
// The first of them, for completion.
bool FindFirstPrefixMatch(const CString& text, CString& name, CString& address);
