// What every settings component does in the same way.
#pragma once

#include "platform/windows/framework/framework.h"

namespace prefskit {

// In the list from which settings windows load their components. The name is also the library's.
bool registerComponent(const GUID& component, const char* internalName);
bool unregisterComponent(const GUID& component);

// Tells the shell's component of the same kind that the profile's settings have changed. Its
// answer, after the user was told of a restart that it asks for.
LONG notifyComponent(const GUID& component, const char* profile, UINT rebootTextId,
                     UINT restartTextId);
LONG notifyComponent(const GUID& component, const char* profile);  // says nothing

}  // namespace prefskit
