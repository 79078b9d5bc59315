// Passwords that settings keep themselves, beside those of the profile.
#pragma once

#include "platform/classlib/classlib.h"

// The form in which a password is stored: enciphered with this computer's key, and marked as such.
// An empty one stays empty.
EXPORTED CString keepSecret(const CString& plain);
// Also reads what earlier versions stored, which was only encoded.
EXPORTED CString revealSecret(const CString& stored);
EXPORTED BOOL isKeptSecret(const CString& stored);
