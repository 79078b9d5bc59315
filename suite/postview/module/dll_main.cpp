// The library's start and end.
#include "suite/pathkit/pathkit.h"
#include "suite/postview/module/mail_client.h"

static AFX_EXTENSION_MODULE extensionModule;
static HINSTANCE mailModule;

HINSTANCE getMailModule() { return mailModule; }

extern "C" BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_ATTACH) {
    if (!AfxInitExtensionModule(extensionModule, module)) return FALSE;
    new CDynLinkLibrary(extensionModule);  // goes with the extension module
    mailModule = module;
  }
  if (reason == DLL_PROCESS_DETACH) {
    CLogTrace::Trace(1, "postview::DllMain DLL_PROCESS_DETACH");
    AfxTermExtensionModule(extensionModule);
  }
  return TRUE;
}
