// Which module is at work, and where its resources are found. A library with windows of its own
// makes its state current at each export (AFX_MANAGE_STATE); an extension library joins the chain
// of the program that uses it (AfxInitExtensionModule and a CDynLinkLibrary), so that strings and
// dialogs are found there after the program's own.
#pragma once

#include <vector>

#include "platform/classlib/object.h"
#include "platform/classlib/string.h"
#include "platform/kernel/modules/modules.h"
#include "platform/kernel/types.h"

class CDynLinkLibrary;
class CWinApp;

struct AFX_EXTENSION_MODULE {
  BOOL bInitialized = FALSE;
  HMODULE hModule;
  HMODULE hResource;
};

class AFX_MODULE_STATE {
 public:
  explicit AFX_MODULE_STATE(HINSTANCE instance)
      : m_hCurrentInstanceHandle(instance), m_hCurrentResourceHandle(instance) {}

  HINSTANCE m_hCurrentInstanceHandle;
  HINSTANCE m_hCurrentResourceHandle;
  CWinApp* m_pCurrentWinApp = nullptr;
  CString m_strCurrentAppName;
  std::vector<CDynLinkLibrary*> libraries_;  // the last one that joined comes first
};

// TRUE when the library may go on. `module` is what the entry point was given.
BOOL AfxInitExtensionModule(AFX_EXTENSION_MODULE& state, HMODULE module);
// Takes the library's links out of every chain.
void AfxTermExtensionModule(AFX_EXTENSION_MODULE& state, BOOL all = FALSE);

// A library's link in the chain of the module whose state is current when it is made. Made with
// new and never deleted by its maker: it goes with AfxTermExtensionModule.
class CDynLinkLibrary {
 public:
  explicit CDynLinkLibrary(AFX_EXTENSION_MODULE& state, BOOL system = FALSE);
  CDynLinkLibrary(HINSTANCE module, HINSTANCE resources);
  ~CDynLinkLibrary();
  CDynLinkLibrary(const CDynLinkLibrary&) = delete;
  CDynLinkLibrary& operator=(const CDynLinkLibrary&) = delete;

  HMODULE m_hModule;
  HMODULE m_hResource;

 private:
  AFX_MODULE_STATE* owner_;
};

// The calling thread's current state; the program's own when none was set.
AFX_MODULE_STATE* AfxGetModuleState();
AFX_MODULE_STATE* AfxGetAppModuleState();
// Returns the state before.
AFX_MODULE_STATE* AfxSetModuleState(AFX_MODULE_STATE* state);

namespace platform {

// The one state of a module, until the module is unloaded.
AFX_MODULE_STATE* moduleState(HINSTANCE module);

}  // namespace platform

// The state of the module that this source file was linked into.
[[maybe_unused]] static AFX_MODULE_STATE* AfxGetStaticModuleState() {
  return platform::moduleState(platform::thisModule());
}

class AFX_MAINTAIN_STATE2 {
 public:
  explicit AFX_MAINTAIN_STATE2(AFX_MODULE_STATE* state) : previous_(AfxSetModuleState(state)) {}
  ~AFX_MAINTAIN_STATE2() { AfxSetModuleState(previous_); }
  AFX_MAINTAIN_STATE2(const AFX_MAINTAIN_STATE2&) = delete;
  AFX_MAINTAIN_STATE2& operator=(const AFX_MAINTAIN_STATE2&) = delete;

 private:
  AFX_MODULE_STATE* previous_;
};
#define AFX_MANAGE_STATE(state) const AFX_MAINTAIN_STATE2 managedState(state)

HINSTANCE AfxGetInstanceHandle();
HINSTANCE AfxGetResourceHandle();
LPCSTR AfxGetAppName();
// The first module of the chain that has the resource; the current resource module when none has.
HINSTANCE AfxFindResourceHandle(LPCSTR name, LPCSTR type);
// The same for a string.
HINSTANCE AfxFindStringResourceHandle(UINT id);

HINSTANCE AfxLoadLibrary(LPCSTR name);
BOOL AfxFreeLibrary(HINSTANCE module);
