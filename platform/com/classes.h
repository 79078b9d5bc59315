// The classes that this program has registered, each served by the thread that did so.
#pragma once

#include "platform/com/pointers.h"

namespace platform {

// The thread that serves a class to other threads and programs; 0: none does.
DWORD servingThread(REFCLSID clsid);
// On that thread, when it makes the object: null when the class was taken back meanwhile. One for
// a single use is used up by this.
CComPtr<IClassFactory> servedFactory(REFCLSID clsid);

}  // namespace platform
