// A page as it can stand in the answer to it: what it says of its own text, colours and sizes holds
// there for it alone, and what the person writes around it looks like any other letter.
#pragma once

#include "platform/classlib/classlib.h"

EXPORTED CString makeQuotablePage(const CString& page);
