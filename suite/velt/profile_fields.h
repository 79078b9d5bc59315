// What the registration server's fields mean for a profile.
#pragma once

#include "suite/profilestore/profilestore.h"

// Puts a field into the profile; one that has no place there is ignored. 0, or veltInternalFailure
// for an account that can't be used.
LONG SetRegFields(CProfile& profile, const CString& name, const CString& value);
