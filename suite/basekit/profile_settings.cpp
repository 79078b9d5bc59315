#include "suite/basekit/profile_settings.h"

#include "suite/basekit/registry.h"

namespace {

constexpr char suiteKey[] = "SOFTWARE\\Quorvanta Network\\5.0";
constexpr char profilesKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles";

BOOL openForReading(CRegistry& registry, const CString& path) {
  return registry.Connect(HKEY_LOCAL_MACHINE) && registry.OpenKey(path);
}

BOOL openForWriting(CRegistry& registry, const CString& path) {
  return openForReading(registry, path) || registry.CreateKey(path);
}

DWORD readNumber(const CString& path, const char* entry, DWORD value) {
  CRegistry registry;
  if (openForReading(registry, path)) registry.GetValue(entry, value);
  return value;
}

CString readText(const CString& path, const char* entry, const char* defaultValue) {
  CRegistry registry;
  CString value = defaultValue;
  if (openForReading(registry, path)) registry.GetValue(entry, value);
  return value;
}

template <class Value>
BOOL write(const CString& path, const char* entry, const Value& value) {
  CRegistry registry;
  return openForWriting(registry, path) && registry.SetValue(entry, value);
}

}  // namespace

// --- Profiles ---

CProfileReg::CProfileReg(const char* profile)
    : m_strProfile(profile ? CString(profile) : GetDefaultProfileName()) {}

CString CProfileReg::GetDefaultProfileName() {
  CRegistry registry;
  CString name;
  if (!openForReading(registry, profilesKey) || registry.GetValue("Default", name)) return name;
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
  if (openForReading(registry, KeyPath(section))) registry.GetValue(entry, data);
}

BOOL CProfileReg::WriteProfileBinary(const char* section, const char* entry,
                                     const CByteArray& data) {
  return write(KeyPath(section), entry, data);
}

// --- Applications ---

CAppReg::CAppReg(const char* application) : m_strApplication(application) {}

CString CAppReg::KeyPath(const char* section) const {
  CString path = suiteKey;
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
