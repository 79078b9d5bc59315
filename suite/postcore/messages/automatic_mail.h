// The marks of mail that programs write by themselves. Two of them that answer each other, or pass
// mail on to each other, would never come to an end.
#pragma once

#include "platform/classlib/classlib.h"

// `headers`: of a mail. Whether a program wrote it, so that no other should answer.
BOOL isAutomatic(const CString& headers);

// Header lines of a mail that is passed on by itself: who passed it on before, and now `address`.
CString forwardMarks(const CString& headers, const CString& address);
// Whether this address passed it on before, or so many others that nobody can be meant.
BOOL wasPassedOnBy(const CString& headers, const CString& address);
