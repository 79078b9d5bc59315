#include "suite/skinframe/library.h"

#include "platform/kernel/kernel.h"

static AFX_EXTENSION_MODULE extensionModule;

extern "C" BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_ATTACH) return AfxInitExtensionModule(extensionModule, module);
  if (reason == DLL_PROCESS_DETACH) AfxTermExtensionModule(extensionModule);
  return TRUE;
}

BOOL InitGuiDLL() {
  new CDynLinkLibrary(extensionModule);  // goes with the extension module
  return TRUE;
}

BOOL InitGuiData(const char*, UINT, BOOL) { return FALSE; }

int GradientSubclassWnd(HWND, HICON) { return 0; }

BOOL VerifyGraphics() { return FALSE; }

CPalette* GetPalette() { return nullptr; }
