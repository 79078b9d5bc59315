/*
 * Builds a library with a single class that answers with a fixed name; loading the library hands
 * the class table to _Module, and unloading ends _Module.
 */
#include "tests/platform/com/converter.h"

#include "platform/com/module.h"
#include "platform/kernel/kernel.h"

namespace {

class CNSBookmark : public CComObjectRoot<IConverter> {
 public:
  HRESULT GetName(LPSTR name, DWORD size) override {
    // A longer name would be cut to size - 1 letters and still end with a zero.
    lstrcpyn(name, "Netscape", static_cast<int>(size));
    return S_OK;
  }
};

const ClassEntry classes[] = {classEntry<CNSBookmark>(CLSID_NSBookmark, 101)};

}  // namespace

BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_ATTACH) _Module.Init(classes, module);
  if (reason == DLL_PROCESS_DETACH) _Module.Term();
  return TRUE;
}
