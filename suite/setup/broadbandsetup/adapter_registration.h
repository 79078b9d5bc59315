// The network adapters in the registry of Windows 95, 98 and ME.
#pragma once

#include "suite/basekit/registry/registry.h"

// Of a key of the computer; empty when there is none.
CString textOf(const char* key, const char* name);

// Makes Windows forget an adapter, so that it installs it anew.
void removeAdapterRegistration(const char* description, const char* compatibleId);
