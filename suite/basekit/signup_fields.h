// Checks of the fields that a user types at sign-up or for a change-of-address notice. A refused
// field gets the message to show.
#pragma once

#include "platform/classlib/classlib.h"

// 0 when valid, else a system error code.
EXPORTED LONG IsValidPassword(const CString& password, CString& message);
EXPORTED LONG IsValidUsername(const CString& userName, CString& message);

// TRUE when valid.
// For whatever the provider is to keep, which it does in Windows-1252.
EXPORTED int isKnownToProvider(const CString& text, CString& message);
// "MM/YYYY"; `expiry` becomes the first of that month.
EXPORTED int IsValidCCExpDate(const CString& date, CTime& expiry, CString& message);
// Takes leading blanks off the number and names the card's type; any number that isn't empty is
// accepted.
EXPORTED int IsValidCCNumber(CString& number, CString& cardType, CString& message);
EXPORTED int IsValidCity(const CString& city, CString& message);
EXPORTED int IsValidState(const CString& state, CString& message);
EXPORTED int IsValidZip(const CString& zip, CString& message);
EXPORTED int IsValidPhoneNumber(const CString& number, CString& message, int requireFullNumber);
// These leave the message alone when the field is valid.
EXPORTED int IsValidPath(const CString& path, CString& message);
EXPORTED int IsValidEmailAddress(const CString& address, CString& message);
EXPORTED int IsValidNotifyEmailAddress(const CString& address, CString& message);
