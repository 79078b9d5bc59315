#include "suite/webpane/system/system_settings.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/registry/stored_value.h"

namespace {

constexpr char savedKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Browser\\System";
constexpr char savedUser[] = "User";  // whose settings are saved: the key is the whole machine's
constexpr char foldersKey[] =
    "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders";
constexpr char userFoldersKey[] =
    "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders";
constexpr char browserKey[] = "Software\\Microsoft\\Internet Explorer\\Main";
constexpr char internetKey[] = "Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings";

constexpr DWORD nothingSaved = 0xFFF0;

struct Setting {
  const char* name;
  std::vector<const char*> keys;  // all get the value; the first that has one had the user's
};
const Setting cookieFolder{"Cookies", {foldersKey, userFoldersKey}};
const Setting favoritesFolder{"Favorites", {foldersKey, userFoldersKey}};
const Setting associationCheck{"Check_Associations", {browserKey}};
const Setting warnings[] = {{"WarnonZoneCrossing", {internetKey}},
                            {"WarnOnPostRedirect", {internetKey}}};

bool isSaved(const CString& text) { return !text.IsEmpty(); }
bool isSaved(DWORD number) { return number != nothingSaved; }

template <class Value>
Value savedValue(const Setting& setting, Value none) {
  basekit::readValue(HKEY_LOCAL_MACHINE, savedKey, setting.name, none, CRegistry::permissionRead);
  return none;
}

// Only where the key is there already: a browser that isn't installed gets no settings.
template <class Value>
void write(const Setting& setting, const Value& value) {
  for (const char* const key : setting.keys) {
    CRegistry registry;
    if (basekit::openKey(registry, HKEY_CURRENT_USER, key)) registry.SetValue(setting.name, value);
  }
}

template <class Value>
void swap(const Setting& setting, Value none, const Value& value) {
  Value user = savedValue(setting, none);
  if (!isSaved(user)) {
    for (const char* const key : setting.keys)
      if (!isSaved(user)) basekit::readValue(HKEY_CURRENT_USER, key, setting.name, user);
    if (isSaved(user)) basekit::noteValue(HKEY_LOCAL_MACHINE, savedKey, setting.name, user);
  }
  write(setting, value);
}

template <class Value>
void restore(const Setting& setting, Value none) {
  const Value user = savedValue(setting, none);
  if (isSaved(user)) write(setting, user);
  basekit::noteValue(HKEY_LOCAL_MACHINE, savedKey, setting.name, none);
}

// What another user's crashed run left is not this user's.
void forgetOtherUsers() {
  char name[256] = {};
  DWORD size = sizeof name;
  GetUserName(name, &size);
  const CString user = name, before = basekit::readText(HKEY_LOCAL_MACHINE, savedKey, savedUser);
  if (!before.IsEmpty() && before.CompareNoCase(user) != 0) {
    for (const Setting* const text : {&cookieFolder, &favoritesFolder, &associationCheck})
      basekit::noteValue(HKEY_LOCAL_MACHINE, savedKey, text->name, CString());
    for (const Setting& warning : warnings)
      basekit::noteValue(HKEY_LOCAL_MACHINE, savedKey, warning.name, nothingSaved);
  }
  basekit::noteValue(HKEY_LOCAL_MACHINE, savedKey, savedUser, user);
}

}  // namespace

void CSystemBrowserSettings::Swap(const CString& cookies, const CString& favorites) {
  CRegistryTransaction change;
  forgetOtherUsers();
  swap(cookieFolder, CString(), cookies);
  swap(favoritesFolder, CString(), favorites);
  swap(associationCheck, CString(), CString("no"));
  for (const Setting& warning : warnings) swap(warning, nothingSaved, DWORD{0});
  change.commitIfPossible();
  for (const CString& folder : {cookies, favorites}) CreateDirectory(folder, nullptr);
  m_bSwapped = true;
}

void CSystemBrowserSettings::Restore() {
  if (!std::exchange(m_bSwapped, false)) return;
  CRegistryTransaction change;
  for (const Setting* const text : {&cookieFolder, &favoritesFolder, &associationCheck})
    restore(*text, CString());
  for (const Setting& warning : warnings) restore(warning, nothingSaved);
  change.commitIfPossible();
}
