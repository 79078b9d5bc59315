// Classes in libraries: found by the registry, made by the library's own DllGetClassObject.
#pragma once

#include "platform/com/unknown.h"

namespace platform {

HRESULT findLibraryClass(REFCLSID clsid, IClassFactory** factory);

}  // namespace platform
