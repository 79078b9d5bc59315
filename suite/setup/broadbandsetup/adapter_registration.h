// The network adapters in the registry of Windows 95, 98 and ME.
#pragma once

#include "suite/basekit/registry/registry.h"

// The names of a key's subkeys.
CStringArray& SubkeysOf(const char* key, CStringArray& names);
// Empty when there is none.
CString TextOf(const char* key, const char* name);

// Makes Windows forget an adapter, so that it installs it anew.
void RemoveAdapterRegistration(const char* description, const char* compatibleId);
