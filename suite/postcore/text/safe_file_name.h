// Names that somebody else chose: of files, by the sender of an attachment or the writer of a
// subject, and his own.
#pragma once

#include "platform/classlib/classlib.h"

// Without what is unseen or turns the direction; of many blanks one is left.
EXPORTED CString withoutTricks(const CString& text);

// The name as the person sees it, as each check reads it and as the file gets it: nothing in it is
// unseen, turns its direction or is dropped later on. Empty when nothing is left.
EXPORTED CString makeSafeFileName(const CString& text);
