// The cookies that sign the user on to the provider's web mail in any browser.
#pragma once

#include "platform/classlib/classlib.h"

// Nothing for a profile without account or password. `force` removes the old ones everywhere first;
// `copy` also keeps copies in the profile's folder.
EXPORTED void WriteCookies(const char* profile, int force, int copy);
// Whether the system's store holds them; with `ofThisAccount`, for the profile's own account.
EXPORTED int QvaCookieFound(const char* profile, int ofThisAccount);
