// Passwords that settings keep themselves, beside those of the profile.
#pragma once

#include "platform/classlib/classlib.h"

// The form in which a password is stored: enciphered with this computer's key, and marked as such.
// An empty one stays empty.
EXPORTED CString KeepSecret(const CString& plain);
// Also reads what earlier versions stored, which was only encoded.
EXPORTED CString RevealSecret(const CString& stored);
EXPORTED BOOL IsKeptSecret(const CString& stored);
