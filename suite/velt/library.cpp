// The library's start, its end and its class.
#include "suite/accessbook/accessbook.h"
#include "suite/basekit/basekit.h"
#include "suite/installdata/installdata.h"
#include "suite/velt/resource.h"
#include "suite/velt/velt_object.h"

namespace {

const ClassEntry classes[] = {classEntry<CVelt>(CLSID_Velt, IDR_VELT)};

}  // namespace

// Thread notifications pass both tests untouched and simply report success. The end runs against
// the order of the start: the trace window was created last and goes first, and the class table in
// _Module goes after it.
extern "C" BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_ATTACH) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    _Module.Init(classes, module);
    InitSetDataDLL();
    InitProfileDLL();
    InitUtilsDLL();
    InitPhoneDLL();
    InitTraceTodialhubWindow();
  }
  if (reason == DLL_PROCESS_DETACH) {
    DestroyTraceTodialhubWindow();
    _Module.Term();
  }
  return TRUE;
}
