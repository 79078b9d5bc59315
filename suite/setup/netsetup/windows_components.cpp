#include "suite/setup/netsetup/windows_components.h"

#include "suite/basekit/registry/subkeys.h"
#include "suite/setup/broadbandsetup/adapter_registration.h"

static constexpr char adapterName[] = "Dial-Up Adapter";

static bool KeyExists(const char* key) {
  CRegistry registry;
  return basekit::openKey(registry, HKEY_LOCAL_MACHINE, key, CRegistry::permissionRead);
}

bool HasRemoteAccess() {
  return TextOf("Software\\Microsoft\\Windows\\CurrentVersion\\Setup\\OptionalComponents\\RNA",
                "Installed")
             .CompareNoCase("1") == 0;
}

bool HasDialUpAdapter() {
  static constexpr char classes[] = "System\\CurrentControlSet\\Services\\Class\\Net";
  for (const CString& name : basekit::subkeysOf(HKEY_LOCAL_MACHINE, classes))
    if (TextOf(CString(classes) + "\\" + name, "DriverDesc").CompareNoCase(adapterName) == 0)
      return true;
  return false;
}

bool HasNetworkClient() {
  static constexpr char key[] = "Enum\\Network\\VREDIR\\0000";
  const CString description = TextOf(key, "DeviceDesc");
  return KeyExists(key) &&
         (description.IsEmpty() || description.CompareNoCase("Client for Microsoft Networks") == 0);
}

enum class Binding { unknown, bound, unbound };
static Binding TcpIpBinding(const CString& adapter) {
  CRegistry bindings;
  if (!basekit::openKey(bindings, HKEY_LOCAL_MACHINE, adapter + "\\Bindings",
                        CRegistry::permissionRead))
    return Binding::unknown;
  CString name;
  CRegistry::KeyValueTypes type{};
  DWORD size = 0;
  for (DWORD index = 0; bindings.EnumerateValues(index, name, type, nullptr, size); ++index)
    if (name.Find("TCP") >= 0) return Binding::bound;
  return Binding::unbound;
}

bool HasTcpIp() {
  static constexpr char adapters[] = "Enum\\Root\\Net";
  if (!KeyExists("Enum\\Network\\MSTCP")) return false;
  for (const CString& name : basekit::subkeysOf(HKEY_LOCAL_MACHINE, adapters)) {
    const CString key = CString(adapters) + "\\" + name;
    if (TextOf(key, "DeviceDesc").CompareNoCase(adapterName) != 0) continue;
    switch (TcpIpBinding(key)) {
      case Binding::bound:
        return true;
      case Binding::unbound:
        RemoveAdapterRegistration(adapterName, "*PNP8387");
        break;
      case Binding::unknown:
        break;
    }
  }
  return false;
}
