// Library-internal: what the server is told of the subscriber.
#pragma once

#include "platform/classlib/classlib.h"

// Names and values of the default account, as a download carries them. Empty without one.
std::string makeLoginRecord();
// "name:password", for servers that ask for it. Empty without an account.
CString getCredentials();

// How often the server has refused updates since the last one that arrived. Kept in the account.
inline constexpr DWORD mostAttempts = 20;
DWORD getAttempts();
void forgetAttempts();
void countAttempt();
