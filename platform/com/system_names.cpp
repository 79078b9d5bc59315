// What programs look up by name in OLE32.DLL.
#include "platform/com/com.h"
#include "platform/kernel/modules/modules.h"

namespace platform {
namespace {

using CreateInstance = HRESULT (*)(REFCLSID, IUnknown*, DWORD, REFIID, void**);

// The variable exists only so that its initialisation makes the call; nothing reads it. The cast
// picks the form of CoCreateInstance with five parameters, which is the signature that a program
// looking it up by name has to use. A new export needs an entry in this list.
const bool registered = registerSystemLibrary(
    "OLE32",
    {systemExport("CoInitialize", CoInitialize), systemExport("CoInitializeEx", CoInitializeEx),
     systemExport("CoUninitialize", CoUninitialize),
     systemExport("CoCreateInstance", static_cast<CreateInstance>(CoCreateInstance)),
     systemExport("CoGetClassObject", CoGetClassObject),
     systemExport("CoRegisterClassObject", CoRegisterClassObject),
     systemExport("CoRevokeClassObject", CoRevokeClassObject),
     systemExport("CoResumeClassObjects", CoResumeClassObjects),
     systemExport("CoSuspendClassObjects", CoSuspendClassObjects),
     systemExport("CoFreeUnusedLibraries", CoFreeUnusedLibraries),
     systemExport("CoTaskMemAlloc", CoTaskMemAlloc), systemExport("CoTaskMemFree", CoTaskMemFree)});

}  // namespace
}  // namespace platform
