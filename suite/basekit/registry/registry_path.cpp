// Keys that are named by one text path, root name included.
#include "suite/basekit/registry/registry.h"
#include "suite/basekit/registry/registry_handle.h"

namespace {

// Splits the path, connects to another computer when one is named, and lets `open` get the key.
LONG withRoot(LPCSTR path, LPCSTR computer, HKEY* result, auto open) {
  if (!path || !result) return ERROR_INVALID_PARAMETER;
  HKEY root;
  CString subKey;
  SeparateRootAndKey(path, &root, subKey);
  RegistryHandle remote;
  if (computer && *computer) {
    if (const LONG error = RegConnectRegistry(computer, root, remote.receive())) return error;
    root = remote.get();
  }
  if (subKey.IsEmpty()) {
    *result = root;
    remote.release();
    return root ? ERROR_SUCCESS : ERROR_INVALID_NAME;
  }
  return open(root, subKey);
}

}  // namespace

HKEY GetEntryKey(LPCSTR rootName) {
  static constexpr struct {
    LPCSTR name;
    HKEY key;
  } roots[] = {{"HKEY_DYN_DATA", HKEY_DYN_DATA},
               {"HKEY_LOCAL_MACHINE", HKEY_LOCAL_MACHINE},
               {"HKEY_USERS", HKEY_USERS},
               {"HKEY_CURRENT_USER", HKEY_CURRENT_USER},
               {"HKEY_CLASSES_ROOT", HKEY_CLASSES_ROOT},
               {"HKEY_CURRENT_CONFIG", HKEY_CURRENT_CONFIG}};
  for (const auto& root : roots) {
    if (CString(rootName).CompareNoCase(root.name) == 0) return root.key;
  }
  return nullptr;
}

void SeparateRootAndKey(LPCSTR path, HKEY* root, CString& subKey) {
  const CString whole = path;
  const int separator = whole.Find('\\');
  if (separator >= 0) subKey = whole.Mid(separator + 1);
  *root = GetEntryKey(separator >= 0 ? whole.Left(separator) : whole);
}

LONG _RegOpenKeyEx(LPCSTR path, DWORD access, HKEY* result, LPCSTR computer) {
  return withRoot(path, computer, result, [&](HKEY root, LPCSTR subKey) {
    return RegOpenKeyEx(root, subKey, 0, access, result);
  });
}

LONG _RegCreateKeyEx(LPCSTR path, LPSTR className, DWORD options, DWORD access,
                     SECURITY_ATTRIBUTES* security, HKEY* result, DWORD* disposition,
                     LPCSTR computer) {
  return withRoot(path, computer, result, [&](HKEY root, LPCSTR subKey) {
    return RegCreateKeyEx(root, subKey, 0, className, options, access, security, result,
                          disposition);
  });
}
