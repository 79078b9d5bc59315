/*
 * Tells from the registry which networking parts Windows has, each test resting on the keys and
 * values that the part leaves there. The first three tests only look, while HasTcpIp may also
 * remove the registration of the dial-up adapter, so asking it can change the system and later
 * answers.
 */
#include "suite/setup/netsetup/windows_components.h"

#include "suite/basekit/registry/subkeys.h"
#include "suite/setup/broadbandsetup/adapter_registration.h"

static constexpr char adapterName[] = "Dial-Up Adapter";

static bool keyExists(const char* key) {
  CRegistry registry;
  return basekit::openKey(registry, HKEY_LOCAL_MACHINE, key, CRegistry::permissionRead);
}

bool hasRemoteAccess() {
  return textOf("Software\\Microsoft\\Windows\\CurrentVersion\\Setup\\OptionalComponents\\RNA",
                "Installed")
             .CompareNoCase("1") == 0;
}

bool hasDialUpAdapter() {
  static constexpr char classes[] = "System\\CurrentControlSet\\Services\\Class\\Net";
  for (const CString& name : basekit::subkeysOf(HKEY_LOCAL_MACHINE, classes))
    if (textOf(CString(classes) + "\\" + name, "DriverDesc").CompareNoCase(adapterName) == 0)
      return true;
  return false;
}

bool hasNetworkClient() {
  // The key has to exist, but its description may be missing; only a different description speaks
  // against the client.
  static constexpr char key[] = "Enum\\Network\\VREDIR\\0000";
  const CString description = textOf(key, "DeviceDesc");
  return keyExists(key) &&
         (description.IsEmpty() || description.CompareNoCase("Client for Microsoft Networks") == 0);
}

enum class Binding { unknown, bound, unbound };
// A key that can't be opened gives unknown and not unbound, because HasTcpIp removes the adapter's
// registration on unbound.
static Binding tcpIpBinding(const CString& adapter) {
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
  if (!keyExists("Enum\\Network\\MSTCP")) return false;
  // The search goes on after a removal, so a further dial-up adapter that is bound still gives
  // true.
  for (const CString& name : basekit::subkeysOf(HKEY_LOCAL_MACHINE, adapters)) {
    const CString key = CString(adapters) + "\\" + name;
    if (textOf(key, "DeviceDesc").CompareNoCase(adapterName) != 0) continue;
    switch (tcpIpBinding(key)) {
      case Binding::bound:
        return true;
      case Binding::unbound:
        removeAdapterRegistration(adapterName, "*PNP8387");
        break;
      case Binding::unknown:
        break;
    }
  }
  return false;
}
