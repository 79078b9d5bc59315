// The exports of a library that serves COM classes. Its own DllMain gives _Module the table of
// them.
#include "platform/com/module.h"

extern "C" {

HRESULT DllGetClassObject(REFCLSID clsid, REFIID iid, void** object) {
  return _Module.GetClassObject(clsid, iid, object);
}
HRESULT DllCanUnloadNow() { return _Module.CanUnloadNow(); }
HRESULT DllRegisterServer() { return _Module.RegisterServer(); }
HRESULT DllUnregisterServer() { return _Module.UnregisterServer(); }

}  // extern "C"
