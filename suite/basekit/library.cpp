#include "suite/basekit/library.h"

#include "platform/kernel/kernel.h"

namespace {

AFX_EXTENSION_MODULE extensionModule;

}  // namespace

extern "C" BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_ATTACH) return AfxInitExtensionModule(extensionModule, module);
  if (reason == DLL_PROCESS_DETACH) AfxTermExtensionModule(extensionModule);
  return TRUE;
}

BOOL InitUtilsDLL() {
  new CDynLinkLibrary(extensionModule);  // goes with the extension module
  return TRUE;
}

CString LibraryString(UINT id) {
  std::string text;
  platform::loadResourceString(platform::thisModule(), id, text);
  return CString(std::move(text));
}
