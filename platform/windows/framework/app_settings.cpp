// A program's settings: in the registry once it has a key there, else in its INI file.
#include "platform/kernel/profile.h"
#include "platform/registry/registry.h"
#include "platform/windows/framework/app.h"

namespace {

// Owns one registry key and closes it at the end of its scope; null is allowed and closes nothing.
// Copying is barred because two owners would close the same key twice.
class Key {
 public:
  explicit Key(HKEY key) : key_(key) {}
  ~Key() {
    if (key_) RegCloseKey(key_);
  }
  Key(const Key&) = delete;
  Key& operator=(const Key&) = delete;
  operator HKEY() const { return key_; }
  explicit operator bool() const { return static_cast<bool>(key_); }

 private:
  HKEY key_;
};

// Opens the key, creating it if missing, so even a read leaves an empty key behind. A null parent
// gives null, which lets calls be chained with one check at the end. The caller closes the result.
HKEY subKey(HKEY key, LPCSTR name) {
  HKEY opened;
  if (!key || RegCreateKeyEx(key, name, 0, nullptr, 0, KEY_READ | KEY_WRITE, nullptr, &opened,
                             nullptr) != ERROR_SUCCESS)
    return nullptr;
  return opened;
}

}  // namespace

void CWinApp::SetRegistryKey(LPCSTR key) {
  m_pszRegistryKey = key;
  // The profile name changes its meaning here, from a file such as "Edit.INI" to the key name
  // "Edit". Call this after InitModule, which fills in an empty program name.
  m_pszProfileName = m_pszAppName;
}

HKEY CWinApp::GetAppRegistryKey() {
  // The parent key closes on return; the key opened below it stays valid without it.
  const Key company(subKey(HKEY_CURRENT_USER, "Software\\" + m_pszRegistryKey));
  return subKey(company, m_pszProfileName);
}

HKEY CWinApp::GetSectionKey(LPCSTR section) {
  const Key app(GetAppRegistryKey());
  return subKey(app, section);
}

UINT CWinApp::GetProfileInt(LPCSTR section, LPCSTR entry, int otherwise) {
  if (m_pszRegistryKey.IsEmpty())
    return ::GetPrivateProfileInt(section, entry, otherwise, m_pszProfileName);
  const Key key(GetSectionKey(section));
  DWORD value = 0, type = 0, size = sizeof value;
  const LONG error =
      RegQueryValueEx(key, entry, nullptr, &type, reinterpret_cast<LPBYTE>(&value), &size);
  // A missing entry, another type or a value too big for four bytes gives the default. A stored -1
  // comes back as 0xFFFFFFFF, as the result is unsigned.
  return error == ERROR_SUCCESS && type == REG_DWORD ? value : static_cast<UINT>(otherwise);
}

BOOL CWinApp::WriteProfileInt(LPCSTR section, LPCSTR entry, int value) {
  if (m_pszRegistryKey.IsEmpty()) {
    CString text;
    text.Format("%d", value);
    return ::WritePrivateProfileString(section, entry, text, m_pszProfileName);
  }
  const Key key(GetSectionKey(section));
  return bool(key) && RegSetValueEx(key, entry, 0, REG_DWORD, reinterpret_cast<const BYTE*>(&value),
                                    sizeof value) == ERROR_SUCCESS;
}

CString CWinApp::GetProfileString(LPCSTR section, LPCSTR entry, LPCSTR otherwise) {
  if (m_pszRegistryKey.IsEmpty()) {
    // The limit includes the closing zero, so at most 4095 characters come back from an INI file.
    constexpr int longest = 4096;
    CString text;
    ::GetPrivateProfileString(section, entry, otherwise ? otherwise : "", text.GetBuffer(longest),
                              longest, m_pszProfileName);
    text.ReleaseBuffer();
    return text;
  }
  const Key key(GetSectionKey(section));
  DWORD type = 0, size = 0;
  // The first query asks just for type and size; the second fills a buffer of that size.
  if (!key || RegQueryValueEx(key, entry, nullptr, &type, nullptr, &size) != ERROR_SUCCESS ||
      type != REG_SZ)
    return otherwise;
  CString text;
  RegQueryValueEx(key, entry, nullptr, &type,
                  reinterpret_cast<LPBYTE>(text.GetBuffer(static_cast<int>(size))), &size);
  text.ReleaseBuffer();
  return text;
}

BOOL CWinApp::WriteProfileString(LPCSTR section, LPCSTR entry, LPCSTR value) {
  if (m_pszRegistryKey.IsEmpty())
    return ::WritePrivateProfileString(section, entry, value, m_pszProfileName);
  if (!entry) {
    // Opens the program's key, not the section's: GetSectionKey would create the section that is
    // to be deleted.
    const Key app(GetAppRegistryKey());
    const LONG error = app ? SHDeleteKey(app, section) : ERROR_ACCESS_DENIED;
    // An entry or section that was not there is as good as deleted.
    return error == ERROR_SUCCESS || error == ERROR_FILE_NOT_FOUND;
  }
  const Key key(GetSectionKey(section));
  if (!key) return FALSE;
  if (!value) {
    const LONG error = RegDeleteValue(key, entry);
    return error == ERROR_SUCCESS || error == ERROR_FILE_NOT_FOUND;
  }
  // The closing zero is stored too, as REG_SZ expects.
  return RegSetValueEx(key, entry, 0, REG_SZ, reinterpret_cast<const BYTE*>(value),
                       static_cast<DWORD>(std::strlen(value)) + 1) == ERROR_SUCCESS;
}

// In an INI file each byte is two letters, "A" for 0 to "P" for 15, the low half first.
BOOL CWinApp::GetProfileBinary(LPCSTR section, LPCSTR entry, LPBYTE* data, UINT* size) {
  *data = nullptr;
  *size = 0;
  if (m_pszRegistryKey.IsEmpty()) {
    const CString text = GetProfileString(section, entry);
    // A missing entry and one of no bytes look alike here; both give FALSE.
    if (text.IsEmpty()) return FALSE;
    *size = static_cast<UINT>(text.GetLength() / 2);
    *data = new BYTE[*size];
    // "LE" gives 0x4B: 'E' is 4 and becomes the high half, 'L' is 11 and the low one.
    for (UINT i = 0; i < *size; ++i)
      (*data)[i] =
          static_cast<BYTE>(((text[2 * i + 1] - 'A') & 15) << 4 | ((text[2 * i] - 'A') & 15));
    return TRUE;
  }
  const Key key(GetSectionKey(section));
  DWORD type = 0, length = 0;
  if (!key || RegQueryValueEx(key, entry, nullptr, &type, nullptr, &length) != ERROR_SUCCESS ||
      type != REG_BINARY)
    return FALSE;
  *data = new BYTE[length];
  *size = length;
  // On success the caller owns the array.
  return RegQueryValueEx(key, entry, nullptr, &type, *data, &length) == ERROR_SUCCESS;
}

BOOL CWinApp::WriteProfileBinary(LPCSTR section, LPCSTR entry, LPBYTE data, UINT size) {
  if (m_pszRegistryKey.IsEmpty()) {
    CString text;
    for (UINT i = 0; i < size; ++i) {
      // The reader above relies on this order: 0x4B is written as "L" for 11, then "E" for 4.
      text += static_cast<char>('A' + (data[i] & 15));
      text += static_cast<char>('A' + (data[i] >> 4));
    }
    return WriteProfileString(section, entry, text);
  }
  const Key key(GetSectionKey(section));
  return bool(key) && RegSetValueEx(key, entry, 0, REG_BINARY, data, size) == ERROR_SUCCESS;
}
