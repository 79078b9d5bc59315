#include "suite/setup/broadbandsetup/adapter_registration.h"

#include "suite/basekit/registry/stored_value.h"

CStringArray& SubkeysOf(const char* key, CStringArray& names) {
  names.RemoveAll();
  CRegistry registry;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, key, CRegistry::permissionRead)) return names;
  CString name, className;
  for (DWORD index = 0; registry.EnumerateKeys(index, name, className); ++index) names.Add(name);
  return names;
}

CString TextOf(const char* key, const char* name) {
  return basekit::readText(HKEY_LOCAL_MACHINE, key, name, CRegistry::permissionRead);
}

static void RemoveSubkeys(const char* parent, const char* value, const char* text) {
  CStringArray names;
  for (const CString& name : SubkeysOf(parent, names)) {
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
