// How the suite's own components enter and leave the shell's list.
#pragma once

#include "platform/com/guid.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/browser/component.h"

namespace shell {

// For the module that this is compiled into. False when the key can't be made.
inline bool registerDocComponent(const GUID& component, const char* internalName, DWORD priority) {
  char path[MAX_PATH] = {};
  GetModuleFileName(platform::thisModule(), path, sizeof path);
  CRegistry registry;
  const CString key = CString(componentsKey) + "\\" + platform::guidText(component).c_str();
  if (!basekit::createKey(registry, HKEY_LOCAL_MACHINE, key)) return false;
  registry.SetValue("Component", path);
  registry.SetValue("Internal Name", internalName);
  registry.SetValue("Priority", priority);
  return true;
}

// False when there is no list.
inline bool unregisterDocComponent(const GUID& component) {
  CRegistry registry;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, componentsKey)) return false;
  registry.DeleteKey(platform::guidText(component).c_str());
  return true;
}

}  // namespace shell
