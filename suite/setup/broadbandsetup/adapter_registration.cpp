#include "suite/setup/broadbandsetup/adapter_registration.h"

#include "suite/basekit/registry/subkeys.h"

CString TextOf(const char* key, const char* name) {
  return basekit::readText(HKEY_LOCAL_MACHINE, key, name, CRegistry::permissionRead);
}

static void RemoveSubkeys(const char* parent, const char* value, const char* text) {
  for (const CString& name : basekit::subkeysOf(HKEY_LOCAL_MACHINE, parent)) {
    const CString key = CString(parent) + "\\" + name;
    if (TextOf(key, value).CompareNoCase(text) != 0) continue;
    CRegistry registry;
    registry.Connect(HKEY_LOCAL_MACHINE);
    registry.DeleteKey(key);
  }
}

void RemoveAdapterRegistration(const char* description, const char* compatibleId) {
  RemoveSubkeys("System\\CurrentControlSet\\Services\\Class\\Net", "DriverDesc", description);
  RemoveSubkeys("Enum\\Root\\Net", "CompatibleIDs", compatibleId);
}
