// Profiles in the registry.
#include "platform/kernel/system.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/profilestore/profile.h"
#include "suite/profilestore/value_names.h"

using namespace profilestore;

namespace {

constexpr char profilesKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles";
constexpr LPCSTR globalSecretNames[] = {"Field1", "Field2"};
constexpr char versionName[] = "Version";
constexpr char defaultName[] = "Default";
constexpr char mailboxesName[] = "Mailboxes";

bool openKey(CRegistry& registry, const CString& path) {
  return basekit::openKey(registry, HKEY_LOCAL_MACHINE, path, CRegistry::permissionRead);
}

CString joined(const CString& path, const CString& part) {
  if (path.IsEmpty() || part.IsEmpty()) return path + part;
  return pathJoin(path, part);
}

// Opened without a count of what is below the key: that would be all profiles, for each value.
class GlobalValues : public CRegistry {
  BOOL QueryInfo() override { return TRUE; }
};

CString readGlobal(LPCSTR name) {
  GlobalValues registry;
  CString text;
  if (openKey(registry, CProfile::m_sRegistryKey)) registry.GetValue(name, text);
  return text;
}

bool writeGlobal(LPCSTR name, const CString& text) {
  return basekit::writeValue(HKEY_LOCAL_MACHINE, CProfile::m_sRegistryKey, name, text);
}

bool hasValue(CRegistry& registry, LPCSTR name) {
  CRegistry::KeyValueTypes type;
  DWORD size = 0;
  return registry.QueryValue(name, type, nullptr, size);
}

// A value is never taken away, only replaced.
template <class Values>
bool differs(const Values& values, const Values& stored, WORD id) {
  const auto value = values.find(id);
  const auto former = stored.find(id);
  return value != values.end() && (former == stored.end() || former->second != value->second);
}

void deleteDialUpEntry(const CString& profile) {
  using DeleteEntry = DWORD(LPCWSTR phoneBook, LPCWSTR entry);
  const CString entry = "Quorvanta " + profile;
  std::vector<WCHAR> wide(static_cast<std::size_t>(entry.GetLength()) + 1);
  MultiByteToWideChar(CP_ACP, 0, entry, -1, wide.data(), static_cast<int>(wide.size()));
  DeleteEntry* deleteEntry;
  if (const BoundLibrary library(LoadRasapi32Library());
      library.find("RasDeleteEntryW", deleteEntry)) {
    deleteEntry(nullptr, wide.data());
    return;
  }
  const BoundLibrary older("RNAPH.DLL");
  if (older.find("RasDeleteEntryW", deleteEntry)) deleteEntry(nullptr, wide.data());
}

}  // namespace

CString CProfile::m_sRegistryKey = profilesKey;

void CProfile::SetRegistryKey(const char* path) { m_sRegistryKey = path ? path : profilesKey; }

// --- One profile ---

LONG CProfile::Load(const char* name, const char* parent) {
  if (name) m_strName = name;
  m_numbers.clear();
  m_texts.clear();
  m_mailboxes.RemoveAll();
  m_stored = {};
  if (m_strName.IsEmpty()) return profileFailed;
  const CString path = joined(parent, m_strName);
  const CRegistryTransaction loading;
  CRegistry registry;
  if (!openKey(registry, joined(m_sRegistryKey, path))) return profileFailed;

  const auto readNumber = [&](auto id, LPCSTR valueName) {
    DWORD number = 0;
    if (registry.GetValue(valueName, number)) m_numbers[id] = number;
  };
  const auto readText = [&](auto id, LPCSTR valueName) {
    CString text;
    if (registry.GetValue(valueName, text)) m_texts[id] = text;
  };
  numbers.forEach(readNumber);
  switches.forEach(readNumber);
  secrets.forEach(readText);
  texts.forEach(readText);

  const CString mailboxes = joined(path, mailboxesName);
  if (openKey(registry, joined(m_sRegistryKey, mailboxes))) {
    for (const CString& mailboxName : basekit::subkeysOf(registry)) {
      auto mailbox = std::make_unique<CProfile>();
      if (mailbox->Load(mailboxName, mailboxes) == 0) m_mailboxes.AddTail(mailbox.release());
    }
  }
  NoteStored(joined(m_sRegistryKey, path));
  return 0;
}

LONG CProfile::Save(const char* name, const char* parent) {
  if (m_strName.IsEmpty() || (name && *name)) SetName(name);
  if (m_strName.IsEmpty()) return profileFailed;
  const CString key = joined(m_sRegistryKey, joined(parent, m_strName));
  CRegistryTransaction saving;
  if (!Store(key) || saving.commit() != ERROR_SUCCESS) return profileFailed;
  NoteStored(key);
  return 0;
}

bool CProfile::Store(const CString& key) {
  CRegistry registry;
  const bool isKnown = m_stored.key.CompareNoCase(key) == 0 && openKey(registry, key);
  if (!basekit::createKey(registry, HKEY_LOCAL_MACHINE, key)) return false;
  bool written = true;
  const auto write = [&](LPCSTR name, const auto& values, const auto& stored, WORD id,
                         auto valueOf) {
    // What nobody has stored yet gets its default.
    if (!isKnown || differs(values, stored, id) || !hasValue(registry, name)) {
      written = registry.SetValue(name, valueOf()) && written;
    }
  };
  const auto writeNumber = [&](auto id, LPCSTR name, auto valueOf) {
    write(name, m_numbers, m_stored.numbers, id, valueOf);
  };
  const auto writeText = [&](auto id, LPCSTR name, auto valueOf) {
    write(name, m_texts, m_stored.texts, id, valueOf);
  };
  numbers.forEach(
      [&](auto id, LPCSTR name) { writeNumber(id, name, [&] { return GetDWORD(id); }); });
  switches.forEach(
      [&](auto id, LPCSTR name) { writeNumber(id, name, [&] { return GetBOOL(id); }); });
  secrets.forEach(
      [&](auto id, LPCSTR name) { writeText(id, name, [&] { return GetSTR(id, FALSE); }); });
  texts.forEach([&](auto id, LPCSTR name) { writeText(id, name, [&] { return GetSTR(id); }); });
  return written && StoreMailboxes(joined(key, mailboxesName), isKnown);
}

// Of mailboxes that were loaded, only those that this object has lost are deleted: others may have
// added some. One that others have deleted comes back only with changes.
bool CProfile::StoreMailboxes(const CString& key, bool areKnown) {
  CRegistry registry;
  if (!registry.Connect(HKEY_LOCAL_MACHINE)) return false;
  if (!areKnown) registry.DeleteKey(key);
  std::vector<CString> lost = areKnown ? m_stored.mailboxes : std::vector<CString>();
  for (POSITION place = m_mailboxes.GetHeadPosition(); place;) {
    CProfile& mailbox = *m_mailboxes.GetNext(place);
    const CString address = mailbox.GetSTR(EmailAddress);
    if (mailbox.m_strName.IsEmpty() || !address.IsEmpty()) mailbox.SetName(address);
    if (mailbox.m_strName.IsEmpty()) return false;
    std::erase_if(lost,
                  [&](const CString& name) { return name.CompareNoCase(mailbox.m_strName) == 0; });
    const CString mailboxKey = joined(key, mailbox.m_strName);
    const bool isDeleted = areKnown && mailbox.m_stored.key.CompareNoCase(mailboxKey) == 0 &&
                           !registry.OpenKey(mailboxKey, CRegistry::permissionRead);
    if ((!isDeleted || mailbox.IsChanged()) && !mailbox.Store(mailboxKey)) return false;
  }
  for (const CString& name : lost) registry.DeleteKey(joined(key, name));
  return true;
}

bool CProfile::IsChanged() const {
  return m_texts != m_stored.texts || m_numbers != m_stored.numbers;
}

void CProfile::NoteStored(const CString& key) {
  m_stored = {key, m_texts, m_numbers, {}};
  for (POSITION place = m_mailboxes.GetHeadPosition(); place;) {
    CProfile& mailbox = *m_mailboxes.GetNext(place);
    m_stored.mailboxes.push_back(mailbox.m_strName);
    mailbox.NoteStored(joined(joined(key, mailboxesName), mailbox.m_strName));
  }
}

LONG CProfile::Delete(const char* name) {
  const CString profile = name ? CString(name) : m_strName;
  if (profile.IsEmpty()) return profileFailed;
  CRegistry registry;
  const bool deleted =
      registry.Connect(HKEY_LOCAL_MACHINE) && registry.DeleteKey(joined(m_sRegistryKey, profile));
  deleteDialUpEntry(profile);
  return deleted ? 0 : profileFailed;
}

// --- All profiles ---

CString CProfile::GetDefault() {
  CRegistry registry;
  CString name;
  if (!basekit::createKey(registry, HKEY_LOCAL_MACHINE, m_sRegistryKey)) return name;
  if (registry.GetValue(defaultName, name) && CProfile().Load(name) == 0) return name;
  CString first, className;
  if (!registry.EnumerateKeys(0, first, className)) return name;
  registry.SetValue(defaultName, first);
  return first;
}

LONG CProfile::SetDefault(const char* name) {
  return writeGlobal(defaultName, name) ? 0 : profileFailed;
}

LONG CProfile::GetProfiles(CStringArray& names, const char* key) {
  names.RemoveAll();
  CRegistry registry;
  if (!openKey(registry, key ? key : profilesKey)) return profileFailed;
  for (const CString& name : basekit::subkeysOf(registry)) names.Add(name);
  return 0;
}

CString CProfile::GetGlobalSTR(ProfileStringEnum id) { return readGlobal(texts.nameOf(id)); }

CString CProfile::GetGlobalSTR(ProfileGlobalStringEnum) { return readGlobal(versionName); }

CString CProfile::GetGlobalSTR(ProfileGlobalStringEncodeEnum id, BOOL decrypt) {
  const CString text = readGlobal(globalSecretNames[id - Field1]);
  return decrypt ? Decipher(text) : text;
}

void CProfile::SetGlobalSTR(ProfileStringEnum id, const char* text) {
  writeGlobal(texts.nameOf(id), text);
}

void CProfile::SetGlobalSTR(ProfileGlobalStringEnum, const char* text) {
  writeGlobal(versionName, text);
}

void CProfile::SetGlobalSTR(ProfileGlobalStringEncodeEnum id, const char* text, BOOL encrypt) {
  writeGlobal(globalSecretNames[id - Field1], encrypt ? Encipher(text) : CString(text));
}
