// A stranger's page inside of one's own. Whatever it says holds within its quotation, and what the
// person writes around it looks the same to everybody, as if there were no quotation.
#pragma once

#include "platform/classlib/classlib.h"

// The page with these two pieces of HTML around the quotation.
EXPORTED CString quotePage(const CString& page, const CString& above, const CString& below);
