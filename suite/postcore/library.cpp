/*
 * Registers this library as an extension module when a process loads it, and takes it out again at
 * the end.
 */
#include "platform/classlib/classlib.h"
#include "platform/kernel/kernel.h"

static AFX_EXTENSION_MODULE extensionModule;

extern "C" BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_ATTACH) {
    if (!AfxInitExtensionModule(extensionModule, module)) return FALSE;
    // Enters the library's resources in the chain that is searched.
    new CDynLinkLibrary(extensionModule);  // goes with the extension module
  }
  if (reason == DLL_PROCESS_DETACH) AfxTermExtensionModule(extensionModule);
  return TRUE;
}
