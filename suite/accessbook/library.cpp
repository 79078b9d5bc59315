/*
 * Ties this library into the class library: DllMain sets up the extension module at process start,
 * and InitPhoneDLL then adds it for the caller.
 */
#include "suite/accessbook/library.h"

#include "platform/kernel/kernel.h"

static AFX_EXTENSION_MODULE extensionModule;

extern "C" BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_ATTACH) return AfxInitExtensionModule(extensionModule, module);
  if (reason == DLL_PROCESS_DETACH) AfxTermExtensionModule(extensionModule);
  return TRUE;
}

BOOL InitPhoneDLL() {
  new CDynLinkLibrary(extensionModule);  // goes with the extension module
  return TRUE;
}
