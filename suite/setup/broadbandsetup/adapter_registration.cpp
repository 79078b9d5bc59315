#include "suite/setup/broadbandsetup/adapter_registration.h"

#include "suite/basekit/registry/subkeys.h"

CString textOf(const char* key, const char* name) {
  return basekit::readText(HKEY_LOCAL_MACHINE, key, name, CRegistry::permissionRead);
}

static void removeSubkeys(const char* parent, const char* value, const char* text) {
  for (const CString& name : basekit::subkeysOf(HKEY_LOCAL_MACHINE, parent)) {
    const CString key = CString(parent) + "\\" + name;
    if (textOf(key, value).CompareNoCase(text) != 0) continue;
    CRegistry registry;
    registry.Connect(HKEY_LOCAL_MACHINE);
    registry.DeleteKey(key);
  }
}

void removeAdapterRegistration(const char* description, const char* compatibleId) {
  removeSubkeys("System\\CurrentControlSet\\Services\\Class\\Net", "DriverDesc", description);
  removeSubkeys("Enum\\Root\\Net", "CompatibleIDs", compatibleId);
}
