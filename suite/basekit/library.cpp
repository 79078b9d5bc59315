#include "suite/basekit/library.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/programs/auto_dial.h"

namespace {

AFX_EXTENSION_MODULE extensionModule;

}  // namespace

extern "C" BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_ATTACH) {
    return AfxInitExtensionModule(extensionModule, module) && basekit::openAutoDialMutex();
  }
  if (reason == DLL_PROCESS_DETACH) {
    basekit::closeAutoDialMutex();
    AfxTermExtensionModule(extensionModule);
  }
  return TRUE;
}

BOOL InitUtilsDLL() {
  new CDynLinkLibrary(extensionModule);  // goes with the extension module
  return TRUE;
}

CString libraryString(UINT id) {
  std::string text;
  platform::loadResourceString(platform::thisModule(), id, text);
  return CString(std::move(text));
}
