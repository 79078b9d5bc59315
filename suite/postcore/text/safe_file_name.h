// Names of files that somebody else chose: the sender of an attachment or the writer of a subject.
#pragma once

#include "platform/classlib/classlib.h"

// The name as the person sees it, as each check reads it and as the file gets it: nothing in it is
// unseen, turns its direction or is dropped later on. Empty when nothing is left.
EXPORTED CString makeSafeFileName(const CString& text);
