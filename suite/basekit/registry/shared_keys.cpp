#include "suite/basekit/registry/shared_keys.h"

#include "platform/com/guid.h"
#include "platform/registry/security.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/registry/registry_handle.h"
#include "suite/basekit/registry/subkeys.h"

namespace {

constexpr char componentsKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Browser\\Component";

// A descriptor that gives everyone full access to keys.
class EveryoneDescriptor {
 public:
  explicit EveryoneDescriptor(const BoundLibrary& library) {
    decltype(InitializeSecurityDescriptor)* initialize;
    decltype(SetSecurityDescriptorDacl)* setList;
    decltype(AllocateAndInitializeSid)* makeSid;
    decltype(SetEntriesInAcl)* makeList;
    if (!library.find("InitializeSecurityDescriptor", initialize) ||
        !library.find("SetSecurityDescriptorDacl", setList) ||
        !library.find("AllocateAndInitializeSid", makeSid) ||
        !library.find("SetEntriesInAclA", makeList)) {
      return;
    }
    const SID_IDENTIFIER_AUTHORITY world = SECURITY_WORLD_SID_AUTHORITY;
    if (!makeSid(&world, 1, SECURITY_WORLD_RID, 0, 0, 0, 0, 0, 0, 0, &m_everyone)) return;
    EXPLICIT_ACCESS access{};
    access.grfAccessPermissions = KEY_ALL_ACCESS;
    access.grfAccessMode = SET_ACCESS;
    access.grfInheritance = SUB_CONTAINERS_AND_OBJECTS_INHERIT;
    access.Trustee.TrusteeForm = TRUSTEE_IS_SID;
    access.Trustee.TrusteeType = TRUSTEE_IS_WELL_KNOWN_GROUP;
    access.Trustee.ptstrName = static_cast<LPSTR>(m_everyone);
    m_complete = makeList(1, &access, nullptr, &m_list) == ERROR_SUCCESS &&
                 initialize(&m_descriptor, SECURITY_DESCRIPTOR_REVISION) &&
                 setList(&m_descriptor, TRUE, m_list, FALSE);
  }
  ~EveryoneDescriptor() {
    if (m_list) LocalFree(m_list);
    if (m_everyone) FreeSid(m_everyone);
  }
  EveryoneDescriptor(const EveryoneDescriptor&) = delete;
  EveryoneDescriptor& operator=(const EveryoneDescriptor&) = delete;

  explicit operator bool() const { return m_complete; }
  void* get() { return &m_descriptor; }

 private:
  PSID m_everyone = nullptr;
  PACL m_list = nullptr;
  SECURITY_DESCRIPTOR m_descriptor{};
  bool m_complete = false;
};

}  // namespace

BOOL CreateCommonKey(const char* key, HKEY root, int subKeysToo) {
  const BoundLibrary library("Advapi32.dll");
  KeySecuritySetter setSecurity;
  EveryoneDescriptor descriptor(library);
  if (!descriptor || !library.find("RegSetKeySecurity", setSecurity)) return FALSE;

  SECURITY_ATTRIBUTES attributes{sizeof attributes, descriptor.get(), FALSE};
  RegistryHandle made;
  if (RegCreateKeyEx(root, key, 0, nullptr, REG_OPTION_NON_VOLATILE, KEY_READ | KEY_WRITE,
                     &attributes, made.receive(), nullptr) != ERROR_SUCCESS ||
      setSecurity(made.get(), DACL_SECURITY_INFORMATION, descriptor.get()) != ERROR_SUCCESS) {
    return FALSE;
  }
  return !subKeysToo || SetSubKeyPermissions(key, root, descriptor.get(), setSecurity);
}

BOOL SetSubKeyPermissions(const char* key, HKEY root, void* descriptor, KeySecuritySetter setter) {
  constexpr REGSAM writeList = 0x40000;
  RegistryHandle opened;
  if (RegOpenKeyEx(root, key, 0, KEY_ENUMERATE_SUB_KEYS | writeList, opened.receive()) !=
      ERROR_SUCCESS) {
    return FALSE;
  }
  bool going = setter(opened.get(), DACL_SECURITY_INFORMATION, descriptor) == ERROR_SUCCESS;
  char name[513] = "";
  for (DWORD i = 0; going && RegEnumKey(opened.get(), i, name, sizeof name) == ERROR_SUCCESS; ++i) {
    const CString subKey = CString(key) + "\\" + name;
    going = SetSubKeyPermissions(subKey, root, descriptor, setter);
  }
  return TRUE;
}

LONG QVARegDeleteKey(HKEY root, const char* key) {
  const BoundLibrary library("Shlwapi.dll");
  decltype(SHDeleteKey)* deleteTree;
  return library.find("SHDeleteKeyA", deleteTree) ? deleteTree(root, key) : RegDeleteKey(root, key);
}

CString FindModuleNameForComponentGUID(const GUID& guid) {
  CRegistry registry;
  CString module;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, componentsKey)) return module;
  for (const CString& name : basekit::subkeysOf(registry)) {
    GUID found{};
    if (!platform::parseGuid(name.view(), found) || found != guid) continue;
    CString key = componentsKey;
    QvaPathAppend(key, name);
    if (registry.OpenKey(key)) registry.GetValue("Component", module);
    break;
  }
  return module;
}
