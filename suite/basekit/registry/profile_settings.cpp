#include "suite/basekit/registry/profile_settings.h"

#include "suite/basekit/registry/stored_value.h"

using namespace basekit;

namespace {

constexpr char profilesKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles";

// The default holds when there is no such key; a missing value is an empty text.
CString readText(const CString& path, const char* entry, const char* defaultValue) {
  CRegistry registry;
  CString value = defaultValue;
  if (openKey(registry, HKEY_LOCAL_MACHINE, path)) registry.GetValue(entry, value);
  return value;
}

template <class Value>
BOOL write(const CString& path, const char* entry, const Value& value) {
  return writeValue(HKEY_LOCAL_MACHINE, path, entry, value);
}

}  // namespace

// --- Profiles ---

CProfileReg::CProfileReg(const char* profile)
    : m_strProfile(profile ? CString(profile) : GetDefaultProfileName()) {}

CString CProfileReg::GetDefaultProfileName() {
  CRegistry registry;
  CString name;
  if (!openKey(registry, HKEY_LOCAL_MACHINE, profilesKey) || registry.GetValue("Default", name))
    return name;
  CString className;
  if (registry.EnumerateKeys(0, name, className)) registry.SetValue("Default", name);
  return name;
}

// Without a profile's name this is no valid path: nothing may land among the profiles.
CString CProfileReg::KeyPath(const char* section) const {
  const CString profile = CString(profilesKey) + "\\" + m_strProfile;
  return section && *section ? profile + "\\" + section : profile;
}

DWORD CProfileReg::GetProfileIntA(const char* section, const char* entry, DWORD defaultValue) {
  return readNumber(KeyPath(section), entry, defaultValue);
}

BOOL CProfileReg::WriteProfileInt(const char* section, const char* entry, DWORD value) {
  return write(KeyPath(section), entry, value);
}

CString CProfileReg::GetProfileStringA(const char* section, const char* entry,
                                       const char* defaultValue) {
  return readText(KeyPath(section), entry, defaultValue);
}

BOOL CProfileReg::WriteProfileStringA(const char* section, const char* entry, const char* value) {
  return write(KeyPath(section), entry, CString(value));
}

void CProfileReg::GetProfileBinary(const char* section, const char* entry, CByteArray& data) {
  CRegistry registry;
  if (openKey(registry, HKEY_LOCAL_MACHINE, KeyPath(section))) registry.GetValue(entry, data);
}

BOOL CProfileReg::WriteProfileBinary(const char* section, const char* entry,
                                     const CByteArray& data) {
  return write(KeyPath(section), entry, data);
}

// --- Applications ---

CAppReg::CAppReg(const char* application) : m_strApplication(application) {}

CString CAppReg::KeyPath(const char* section) const {
  CString path = versionKey;
  if (!m_strApplication.IsEmpty()) path += "\\" + m_strApplication;
  return section && *section ? path + "\\" + section : path;
}

DWORD CAppReg::GetProfileIntA(const char* section, const char* entry, DWORD defaultValue) {
  return readNumber(KeyPath(section), entry, defaultValue);
}

BOOL CAppReg::WriteProfileInt(const char* section, const char* entry, DWORD value) {
  return write(KeyPath(section), entry, value);
}

CString CAppReg::GetProfileStringA(const char* section, const char* entry,
                                   const char* defaultValue) {
  return readText(KeyPath(section), entry, defaultValue);
}

BOOL CAppReg::WriteProfileStringA(const char* section, const char* entry, const char* value) {
  return write(KeyPath(section), entry, CString(value));
}
