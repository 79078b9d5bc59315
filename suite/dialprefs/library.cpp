// The library's start, and the windows that other programs open.
#include "suite/dialprefs/library.h"

#include "suite/basekit/basekit.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/installdata/installdata.h"
#include "suite/profilestore/profilestore.h"
#include "suite/skinframe/skinframe.h"

static AFX_EXTENSION_MODULE extensionModule;

extern "C" BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_ATTACH) {
    if (!AfxInitExtensionModule(extensionModule, module)) return FALSE;
    InitTraceTodialhubWindow();
  }
  if (reason == DLL_PROCESS_DETACH) {
    DestroyTraceTodialhubWindow();
    AfxTermExtensionModule(extensionModule);
  }
  return TRUE;
}

int InitdialprefsDLL() {
  SHOWS_WINDOWS();
  new CDynLinkLibrary(extensionModule);  // goes with the extension module
  AfxEnableControlContainer();
  InitUtilsDLL();
  InitGuiDLL();
  InitSetDataDLL();
  InitPhoneDLL();
  InitProfileDLL();
  return 1;
}

int ProfileSettings(HWND, const char*, int) { return 0; }
int ConnectSettings(const char*) { return 0; }
int AddPhoneNumber(const char*) { return 1; }
int LocationProperties(const char*) { return IDCANCEL; }
int LocationWizard(int, CLocation*, int*) {
  return HasAdminRights(FALSE) ? IDCANCEL : locationWizardBack;
}
