// Counts this product among the users of a file that several products share.
#pragma once

#include "platform/classlib/classlib.h"

// Count and install log can't change in one step: a kill may fall between them. The registry keeps
// the file whose count has changed last, so that the next run doesn't change it once more.
// `isLogged`: the log names this product as a user already. 0, or why it isn't counted.
[[nodiscard]] LONG countUse(const CString& file, bool isLogged);
// How many others use the file.
DWORD giveFree(const CString& file);
// A removal was killed since it gave its last file free.
bool isRemovalCutOff();
// The log agrees with the counts.
void forgetLastUse();
