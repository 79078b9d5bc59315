// The addresses of an account's services, as the provider's list has them for the account's domain.
#pragma once

#include "suite/profilestore/profile.h"

// Fills in what follows from user name, password and domain. False when there is no list, or its
// line isn't whole.
bool FillServiceUrls(CProfile& profile);
// "scheme://user:password@host:port" without its scheme: one to four parts.
std::vector<CString> splitAddress(CString address);
