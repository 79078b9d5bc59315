// The marks of mail that programs write by themselves. Two of them that answer each other, or pass
// mail on to each other, would never come to an end.
#pragma once

#include "suite/postcore/store/message_info.h"

// `headers`: of a mail. Whom a program may answer: where the mail is from by the word of the last
// server, else its sender. Empty: nobody, as it is by a program or to many.
CString automaticAnswerAddress(const CString& headers, const TAddress* sender);
// Before the answer. False: this address has had one in the last days, or it can't be noted.
[[nodiscard]] bool noteAutomaticAnswer(const CString& address);

// Header lines of a mail that is passed on by itself: who passed it on before, and now `address`.
CString forwardMarks(const CString& headers, const CString& address);
// Whether this address passed it on before, or so many others that nobody can be meant.
bool wasPassedOnBy(const CString& headers, const CString& address);
