// What the mail engine tells and asks the person, on any thread. Never while the store lock is
// held: the threads that would have to draw the box may be waiting for the store.
#pragma once

#include <vector>

#include "platform/classlib/classlib.h"

struct TUnsentMessage;

// The mail engine writes nothing more when the disk is nearly full. True when it is, or would be
// with a message of this size.
bool warnWhenLowOnDiskSpace(DWORD messageSize = 0);
// True for yes.
bool askPerson(UINT textID);
// Says which mail a rule was to copy, to pass on or to answer, and couldn't.
void tellRuleFailures(const std::vector<CString>& subjects);
// Says which letters couldn't be sent, and why.
void tellUnsent(const std::vector<TUnsentMessage>& unsent);
// Says that mail was sent, until the person has seen that often enough.
void confirmDelivery(const CString& profile);
