/*
 * Finds the suite's browser module by its component GUID, loads it and calls its CreateNewBrowser
 * export with the address; if the module or export can't be had, nothing opens.
 */
#include "suite/sitedrop/window/open_page.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/browser/component.h"
#include "suite/webprefs/component_ids.h"

void openPage(const CString& address) {
  const CString name = FindModuleNameForComponentGUID(browserComponent);
  const HINSTANCE module = name.IsEmpty() ? HINSTANCE() : LoadLibrary(name);
  if (!module) return;
  if (const auto open =
          reinterpret_cast<shell::CreateNewBrowser*>(GetProcAddress(module, "CreateNewBrowser")))
    open(nullptr, address, 0);
  FreeLibrary(module);
}
