#include "suite/installdata/library.h"

#include "platform/kernel/kernel.h"

static AFX_EXTENSION_MODULE extensionModule;

extern "C" BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_ATTACH) return AfxInitExtensionModule(extensionModule, module);
  if (reason == DLL_PROCESS_DETACH) AfxTermExtensionModule(extensionModule);
  return TRUE;
}

BOOL InitSetDataDLL() {
  new CDynLinkLibrary(extensionModule);  // goes with the extension module
  return TRUE;
}

CString installdata::libraryString(UINT id) {
  std::string text;
  platform::loadResourceString(platform::thisModule(), id, text);
  return CString(std::move(text));
}
