// The library's class.
#include "platform/kernel/kernel.h"
#include "suite/import/itemstore/item_store.h"
#include "suite/import/itemstore/resource.h"

namespace {

const ClassEntry classes[] = {classEntry<CItemStore>(CLSID_ItemStore, IDR_ITEM_STORE)};

}  // namespace

extern "C" BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_ATTACH) _Module.Init(classes, module);
  if (reason == DLL_PROCESS_DETACH) _Module.Term();
  return TRUE;
}
