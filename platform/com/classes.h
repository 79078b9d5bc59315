// The classes that this program has registered, each served by the thread that did so.
#pragma once

#include "platform/com/pointers.h"

namespace platform {

struct ServedClass {
  CComPtr<IClassFactory> factory;
  DWORD thread = 0;
};

// Of those that other threads and programs may use. A class for a single use is taken by this.
std::optional<ServedClass> findServedClass(REFCLSID clsid);

}  // namespace platform
