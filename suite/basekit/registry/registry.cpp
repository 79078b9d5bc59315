#include "suite/basekit/registry/registry.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/registry/registry_handle.h"
#include "suite/basekit/registry/registry_tree.h"

IMPLEMENT_DYNAMIC(CRegistry, CObject)

const HKEY CRegistry::keyLocalMachine = HKEY_LOCAL_MACHINE;
const HKEY CRegistry::keyClassesRoot = HKEY_CLASSES_ROOT;
const HKEY CRegistry::keyUsers = HKEY_USERS;
const HKEY CRegistry::keyCurrentUser = HKEY_CURRENT_USER;
const HKEY CRegistry::keyCurrentConfig = HKEY_CURRENT_CONFIG;
const HKEY CRegistry::keyDynamicData = HKEY_DYN_DATA;

namespace {

constexpr DWORD longestName = 2048;
constexpr DWORD usualText = 2048;  // longer ones are asked for again

// The roots that are open keys themselves; others only lead to sub keys.
CString rootName(HKEY root) {
  static constexpr struct {
    HKEY key;
    LPCSTR name;
  } roots[] = {{HKEY_LOCAL_MACHINE, "HKEY_LOCAL_MACHINE"},
               {HKEY_CLASSES_ROOT, "HKEY_CLASSES_ROOT"},
               {HKEY_USERS, "HKEY_USERS"},
               {HKEY_CURRENT_USER, "HKEY_CURRENT_USER"},
               {HKEY_DYN_DATA, "HKEY_DYN_DATA"}};
  for (const auto& known : roots) {
    if (known.key == root) return known.name;
  }
  return CString();
}

CString thisComputer() {
  char name[MAX_PATH] = "";
  DWORD size = sizeof name;
  return ::GetComputerName(name, &size) ? CString(name) : CString();
}

}  // namespace

CRegistry::CRegistry() : m_bWindows95(IsWin95()) {}

CRegistry::~CRegistry() {
  if (m_hkRootKey) CRegistry::Disconnect();
}

BOOL CRegistry::IsWin95() {
  OSVERSIONINFO version{};
  version.dwOSVersionInfoSize = sizeof version;
  return GetVersionEx(&version) && version.dwPlatformId == VER_PLATFORM_WIN32_WINDOWS;
}

bool CRegistry::Finish(LONG result) {
  m_lLastError = result;
  return result == ERROR_SUCCESS;
}

void CRegistry::Reset() {
  m_hkOpenKey = nullptr;
  m_hkRootKey = nullptr;
  m_lLastError = 0;
  m_strClassName.Empty();
  m_strComputerName.Empty();
  m_strKeyName.Empty();
  m_strRegistryName.Empty();
  m_dwSubkeys = m_dwValues = 0;
  m_dwLongestSubkeyName = m_dwLongestClassName = 0;
  m_dwLongestValueName = m_dwLongestValueData = 0;
  m_dwSecurityDescriptorSize = 0;
  m_ftLastWrite = {};
}

void CRegistry::CloseOpenKey() {
  if (m_hkOpenKey && m_hkOpenKey != m_hkRootKey) RegCloseKey(m_hkOpenKey);
  m_hkOpenKey = nullptr;
}

// --- Connection and keys ---

BOOL CRegistry::Connect(HKEY root, LPCSTR computer) {
  if (m_hkRootKey && !Disconnect()) return FALSE;
  if (computer && !*computer) computer = nullptr;
  const bool belongsToUser = root == HKEY_CLASSES_ROOT || root == HKEY_CURRENT_USER;
  if (belongsToUser && computer) return Refuse(ERROR_INVALID_HANDLE);
  if (belongsToUser) {
    m_hkRootKey = root;
  } else if (!Finish(RegConnectRegistry(computer, root, &m_hkRootKey))) {
    m_hkRootKey = nullptr;
    return FALSE;
  }
  m_strComputerName = computer ? CString(computer) : thisComputer();
  m_strRegistryName = rootName(root);
  if (m_strRegistryName.IsEmpty()) {
    m_strRegistryName = "Unknown";
  } else {
    m_hkOpenKey = m_hkRootKey;
  }
  return Finish(ERROR_SUCCESS);
}

BOOL CRegistry::Disconnect() {
  if (!m_hkRootKey) return TRUE;
  if (m_hkOpenKey && m_hkOpenKey != m_hkRootKey) {
    if (!Finish(RegCloseKey(m_hkOpenKey))) return FALSE;
  }
  m_hkOpenKey = nullptr;
  if (!Finish(RegCloseKey(m_hkRootKey))) return FALSE;
  Reset();
  return TRUE;
}

BOOL CRegistry::OpenKey(LPCSTR subKey, CreatePermissions access) {
  CloseOpenKey();
  if (!subKey) return Refuse(ERROR_INVALID_PARAMETER);
  HKEY key;
  if (!Finish(RegOpenKeyEx(m_hkRootKey, subKey, 0, access, &key))) return FALSE;
  m_hkOpenKey = key;
  m_strKeyName = subKey;
  QueryInfo();
  return Finish(ERROR_SUCCESS);
}

BOOL CRegistry::CreateKey(LPCSTR subKey, LPCSTR className, CreateOptions options,
                          CreatePermissions access, SECURITY_ATTRIBUTES* security,
                          CreationDisposition* disposition) {
  if (!subKey) return Refuse(ERROR_INVALID_PARAMETER);
  CloseOpenKey();
  HKEY key;
  DWORD made = 0;
  if (!Finish(RegCreateKeyEx(m_hkRootKey, subKey, 0, className ? className : "", options, access,
                             security, &key, &made))) {
    return FALSE;
  }
  m_hkOpenKey = key;
  m_strKeyName = subKey;
  if (disposition) *disposition = static_cast<CreationDisposition>(made);
  return TRUE;
}

BOOL CRegistry::DeleteKey(LPCSTR subKey) {
  if (!subKey) return Refuse(ERROR_INVALID_PARAMETER);
  const CString path = subKey;
  const int lastSeparator = path.ReverseFind('\\');
  const CString name = path.Mid(lastSeparator + 1);
  // Without a name the parent itself would go.
  if (name.IsEmpty()) return Refuse(ERROR_INVALID_PARAMETER);
  if (lastSeparator >= 0) {
    const CString previousName = m_strKeyName;
    if (!OpenKey(path.Left(lastSeparator), permissionReadWrite)) {
      m_strKeyName = previousName;
      return FALSE;
    }
  }
  return Finish(SHDeleteKey(m_hkOpenKey, name));
}

BOOL CRegistry::EnumerateKeys(DWORD index, CString& name, CString& className) {
  char nameBuffer[longestName];
  char classBuffer[longestName];
  DWORD nameSize = sizeof nameBuffer;
  DWORD classSize = sizeof classBuffer;
  if (!Finish(RegEnumKeyEx(m_hkOpenKey, index, nameBuffer, &nameSize, nullptr, classBuffer,
                           &classSize, &m_ftLastWrite))) {
    return FALSE;
  }
  name = nameBuffer;
  className = classBuffer;
  return TRUE;
}

BOOL CRegistry::QueryInfo() {
  char classBuffer[longestName];
  DWORD classSize = sizeof classBuffer;
  if (!Finish(RegQueryInfoKey(m_hkOpenKey, classBuffer, &classSize, nullptr, &m_dwSubkeys,
                              &m_dwLongestSubkeyName, &m_dwLongestClassName, &m_dwValues,
                              &m_dwLongestValueName, &m_dwLongestValueData,
                              &m_dwSecurityDescriptorSize, &m_ftLastWrite))) {
    return FALSE;
  }
  m_strClassName = classBuffer;
  return TRUE;
}

bool CRegistry::IsWithinOpenKey(const CString& path) const {
  if (m_hkOpenKey == m_hkRootKey || m_strKeyName.IsEmpty()) return true;
  return (path + "\\").Left(m_strKeyName.GetLength() + 1).CompareNoCase(m_strKeyName + "\\") == 0;
}

BOOL CRegistry::CopyRegistryKey(LPCSTR newName, BOOL move) {
  if (!newName || !*newName) return Refuse(ERROR_INVALID_PARAMETER);
  if (!m_hkOpenKey) return Refuse(ERROR_INVALID_HANDLE);
  // A copy into itself would never end, and a move would then delete it.
  if (IsWithinOpenKey(newName)) return Refuse(ERROR_INVALID_PARAMETER);
  CRegistryTransaction copying;
  RegistryHandle target;
  if (!Finish(RegCreateKeyEx(m_hkRootKey, newName, 0, "", REG_OPTION_NON_VOLATILE,
                             permissionReadWrite, nullptr, target.receive(), nullptr))) {
    return FALSE;
  }
  if (!Finish(copyRegistryTree(m_hkOpenKey, target.get()))) return FALSE;
  if (move && !Finish(emptyRegistryKey(m_hkOpenKey))) return FALSE;
  return Finish(copying.commit());
}

BOOL CRegistry::RenameRegistryKey(LPCSTR newName) {
  const CString oldName = m_strKeyName;
  CRegistryTransaction renaming;
  if (!CopyRegistryKey(newName, TRUE)) return FALSE;
  CloseOpenKey();
  m_hkOpenKey = m_hkRootKey;
  return DeleteKey(oldName) && OpenKey(newName, permissionReadWrite) && Finish(renaming.commit());
}

// --- Raw values ---

BOOL CRegistry::EnumerateValues(DWORD index, CString& name, KeyValueTypes& type, BYTE* data,
                                DWORD& size) {
  char nameBuffer[longestName];
  DWORD nameSize = sizeof nameBuffer;
  DWORD rawType = 0;
  if (!Finish(RegEnumValue(m_hkOpenKey, index, nameBuffer, &nameSize, nullptr, &rawType, data,
                           &size))) {
    return FALSE;
  }
  name = nameBuffer;
  type = static_cast<KeyValueTypes>(rawType);
  return TRUE;
}

BOOL CRegistry::QueryValue(LPCSTR name, KeyValueTypes& type, BYTE* data, DWORD& size) {
  if (!name) return Refuse(ERROR_INVALID_PARAMETER);
  DWORD rawType = 0;
  const LONG result = RegQueryValueEx(m_hkOpenKey, name, nullptr, &rawType, data, &size);
  if (result == ERROR_SUCCESS || result == ERROR_MORE_DATA) {
    type = static_cast<KeyValueTypes>(rawType);
  }
  return Finish(result);
}

BOOL CRegistry::SetValue(LPCSTR name, KeyValueTypes type, const BYTE* data, DWORD size) {
  if (!name || !data) return Refuse(ERROR_INVALID_PARAMETER);
  return Finish(RegSetValueEx(m_hkOpenKey, name, 0, type, data, size));
}

BOOL CRegistry::DeleteValue(LPCSTR name) {
  if (!name) return Refuse(ERROR_INVALID_PARAMETER);
  return Finish(RegDeleteValue(m_hkOpenKey, name));
}

// --- Typed values ---

// `data` comes with the room that there is and leaves with what was read, or with what it takes.
bool CRegistry::ReadValue(LPCSTR name, KeyValueTypes expected, std::vector<BYTE>& data) {
  DWORD size = static_cast<DWORD>(data.size());
  // Without a place for the data the system would tell its size instead of refusing.
  data.resize(data.size() + 1);
  KeyValueTypes type = typeNone;
  const BOOL read = QueryValue(name, type, data.data(), size);
  data.resize(size);
  if (!read) return false;
  const bool fits = type == expected || (expected == typeString && type == typeExpandableString);
  return fits || Refuse(ERROR_INVALID_DATA);
}

BOOL CRegistry::GetStringValue(LPCSTR name, CString& value) {
  value.Empty();
  std::vector<BYTE> data(usualText);
  while (!ReadValue(name, typeString, data)) {
    if (m_lLastError != ERROR_MORE_DATA) return FALSE;
  }
  data.push_back(0);  // stored texts may lack theirs
  value = reinterpret_cast<LPCSTR>(data.data());
  return TRUE;
}

BOOL CRegistry::GetDoubleWordValue(LPCSTR name, DWORD& value) {
  std::vector<BYTE> data(sizeof value);
  if (!ReadValue(name, typeDoubleWord, data)) return FALSE;
  if (data.size() != sizeof value) return Refuse(ERROR_INVALID_DATA);
  std::memcpy(&value, data.data(), sizeof value);
  return TRUE;
}

BOOL CRegistry::GetBinaryValue(LPCSTR name, CByteArray& value) {
  std::vector<BYTE> data(m_dwLongestValueData);
  if (!ReadValue(name, typeBinary, data)) return FALSE;
  value.SetSize(static_cast<int>(data.size()));
  if (!data.empty()) std::memcpy(value.GetData(), data.data(), data.size());
  return TRUE;
}

BOOL CRegistry::GetStringArrayValue(LPCSTR name, CStringArray& value) {
  std::vector<BYTE> data(m_dwLongestValueData);
  if (!ReadValue(name, typeMultipleString, data)) return FALSE;
  data.push_back(0);
  data.push_back(0);
  value.RemoveAll();
  for (auto text = reinterpret_cast<LPCSTR>(data.data()); *text; text += std::strlen(text) + 1) {
    value.Add(text);
  }
  return TRUE;
}

BOOL CRegistry::GetTimeValue(LPCSTR name, CTime& value) {
  DWORD seconds = 0;
  std::vector<BYTE> data(sizeof seconds);
  if (!ReadValue(name, typeBinary, data)) {
    return m_lLastError == ERROR_MORE_DATA ? Refuse(ERROR_INVALID_DATA) : FALSE;
  }
  if (data.size() != sizeof seconds) return Refuse(ERROR_INVALID_DATA);
  std::memcpy(&seconds, data.data(), sizeof seconds);
  value = CTime(static_cast<time_t>(seconds));
  return TRUE;
}

BOOL CRegistry::SetStringValue(LPCSTR name, const CString& value, BOOL expand) {
  return SetValue(name, expand ? typeExpandableString : typeString,
                  reinterpret_cast<const BYTE*>(static_cast<LPCSTR>(value)),
                  static_cast<DWORD>(value.GetLength()) + 1);
}

BOOL CRegistry::SetDoubleWordValue(LPCSTR name, DWORD value) {
  return SetValue(name, typeDoubleWord, reinterpret_cast<const BYTE*>(&value), sizeof value);
}

BOOL CRegistry::SetBinaryValue(LPCSTR name, const CByteArray& value) {
  static constexpr BYTE nothing = 0;
  const auto size = static_cast<DWORD>(value.GetSize());
  return SetValue(name, typeBinary, size ? value.GetData() : &nothing, size);
}

BOOL CRegistry::SetStringArrayValue(LPCSTR name, const CStringArray& value) {
  std::vector<BYTE> data;
  for (int i = 0; i < value.GetSize(); ++i) {
    const CString text = value.GetAt(i);
    const auto bytes = reinterpret_cast<const BYTE*>(static_cast<LPCSTR>(text));
    data.insert(data.end(), bytes, bytes + text.GetLength() + 1);
  }
  data.push_back(0);
  return SetValue(name, typeMultipleString, data.data(), static_cast<DWORD>(data.size()));
}

BOOL CRegistry::SetTimeValue(LPCSTR name, const CTime& value) {
  const auto seconds = static_cast<DWORD>(value.GetTime());
  return SetValue(name, typeBinary, reinterpret_cast<const BYTE*>(&seconds), sizeof seconds);
}

BOOL CRegistry::GetValue(LPCSTR name, CTime& value) {
  return name ? GetTimeValue(name, value) : Refuse(ERROR_INVALID_PARAMETER);
}

BOOL CRegistry::GetValue(LPCSTR name, CStringArray& value) {
  return name ? GetStringArrayValue(name, value) : Refuse(ERROR_INVALID_PARAMETER);
}

BOOL CRegistry::GetValue(LPCSTR name, CString& value) {
  return name ? GetStringValue(name, value) : Refuse(ERROR_INVALID_PARAMETER);
}

BOOL CRegistry::GetValue(LPCSTR name, int& value) {
  DWORD number = 0;
  if (!GetValue(name, number)) return FALSE;
  value = static_cast<int>(number);
  return TRUE;
}

BOOL CRegistry::GetValue(LPCSTR name, DWORD& value) {
  return name ? GetDoubleWordValue(name, value) : Refuse(ERROR_INVALID_PARAMETER);
}

BOOL CRegistry::GetValue(LPCSTR name, CByteArray& value) {
  return name ? GetBinaryValue(name, value) : Refuse(ERROR_INVALID_PARAMETER);
}

BOOL CRegistry::SetValue(LPCSTR name, const CTime& value) { return SetTimeValue(name, value); }

BOOL CRegistry::SetValue(LPCSTR name, const CStringArray& value) {
  return SetStringArrayValue(name, value);
}

BOOL CRegistry::SetValue(LPCSTR name, const CString& value, BOOL expand) {
  return SetStringValue(name, value, expand);
}

BOOL CRegistry::SetValue(LPCSTR name, int value) {
  return SetValue(name, static_cast<DWORD>(value));
}

BOOL CRegistry::SetValue(LPCSTR name, DWORD value) { return SetDoubleWordValue(name, value); }

BOOL CRegistry::SetValue(LPCSTR name, const CByteArray& value) {
  return SetBinaryValue(name, value);
}

// --- What the object knows ---

LONG CRegistry::GetErrorCode() const { return m_lLastError; }
CString CRegistry::GetClassName() const { return m_strClassName; }
CString CRegistry::GetComputerName() const { return m_strComputerName; }
CString CRegistry::GetKeyName() const { return m_strKeyName; }
CString CRegistry::GetRegistryName() const { return m_strRegistryName; }
DWORD CRegistry::GetNumberOfSubkeys() const { return m_dwSubkeys; }
DWORD CRegistry::GetNumberOfValues() const { return m_dwValues; }

// --- System calls of the same role ---

BOOL CRegistry::FlushRegistry() { return Finish(RegFlushKey(m_hkOpenKey)); }

BOOL CRegistry::GetSecurity(SECURITY_INFORMATION information, void* descriptor, DWORD& size) {
  if (!descriptor) return Refuse(ERROR_INVALID_PARAMETER);
  return Finish(RegGetKeySecurity(m_hkOpenKey, information, descriptor, &size));
}

BOOL CRegistry::SetSecurity(const SECURITY_INFORMATION& information, void* descriptor) {
  if (!descriptor) return Refuse(ERROR_INVALID_PARAMETER);
  return Finish(RegSetKeySecurity(m_hkOpenKey, information, descriptor));
}

BOOL CRegistry::NotifyChange(HANDLE event, NotifyChangeFilter filter, BOOL watchSubtree,
                             BOOL asynchronous) {
  return Finish(RegNotifyChangeKeyValue(m_hkOpenKey, watchSubtree, filter, event, asynchronous));
}

BOOL CRegistry::LoadFromFile(LPCSTR subKey, LPCSTR file) {
  if (!subKey || !file) return Refuse(ERROR_INVALID_PARAMETER);
  return Finish(RegLoadKey(m_hkRootKey, subKey, file));
}

BOOL CRegistry::UnLoadKey(LPCSTR subKey) {
  if (!subKey) return Refuse(ERROR_INVALID_PARAMETER);
  return Finish(RegUnLoadKey(m_hkRootKey, subKey));
}

BOOL CRegistry::SaveToFile(LPCSTR file, SECURITY_ATTRIBUTES* security) {
  if (!file) return Refuse(ERROR_INVALID_PARAMETER);
  return Finish(RegSaveKey(m_hkOpenKey, file, security));
}

BOOL CRegistry::RestoreFromFile(LPCSTR file, DWORD flags) {
  if (!file) return Refuse(ERROR_INVALID_PARAMETER);
  return Finish(RegRestoreKey(m_hkOpenKey, file, flags));
}

BOOL CRegistry::ReplaceFile(LPCSTR subKey, LPCSTR newFile, LPCSTR oldFile) {
  if (!subKey || !newFile || !oldFile) return Refuse(ERROR_INVALID_PARAMETER);
  return Finish(RegReplaceKey(m_hkOpenKey, subKey, newFile, oldFile));
}
