// What the product's previous generation left on this computer, and connections that are up.
#pragma once

#include "platform/classlib/classlib.h"

// Removes its shortcuts, takes over the links of its toolbar, and runs its install script.
void reconfigurePreviousGeneration();
// Makes profiles of its accounts, once. With `reset` the next call does so again.
void ConvertOldAccounts(bool reset);

// "Quoted program" and arguments; without quotes, the longest beginning that is a file.
std::pair<CString, CString> splitLinkTarget(const CString& command);

bool isConnectionActive(const CString& name);
std::vector<CString> getActiveConnections();
